// What belongs to the menu beside its forms: what it has to say, and the way into a world.
import { on } from './line.js'
import { me } from './me.js'

const panel = document.createElement('div')
const words = document.createElement('p')
const go = document.createElement('button')
panel.className = 'panel'
panel.hidden = true
panel.style.zIndex = 50
words.id = 'words'
go.textContent = 'Go on'
panel.append(words, go)
document.body.append(panel)
go.addEventListener('click', () => (panel.hidden = true))

// Nothing of the last world lies over it.
on('form', form => {
  if (form?.ends && me.pos) location.reload()
})

// Browsers open another page only after a click, so an address is a link to press.
on('words', text => {
  words.replaceChildren(
    ...text
      .trim()
      .split(/(https:\/\/[^\s"<>]+)/)
      .map((part, i) => {
        if (i % 2 === 0) return part
        const link = document.createElement('a')
        link.href = link.textContent = part
        link.target = '_blank'
        link.rel = 'noopener noreferrer'
        return link
      }),
  )
  panel.hidden = false
  go.focus()
})
