// Chat: lines fade, and come back with T.
import { bind, occupy, release } from '../hands/hands.js'
import { on, say } from '../line.js'
import { fill } from '../text.js'
import { tell } from './news.js'

const MOST = 100
const FADES = 12000
const chat = document.getElementById('chat')
const lines = chat.firstElementChild
const input = chat.querySelector('input')
const said = []
let at = 0
let unsent = '' // when a finger went astray

on('chat', texts => {
  for (const text of texts) {
    const line = fill(document.createElement('div'), text)
    lines.append(line)
    if (lines.childElementCount > MOST) lines.firstChild.remove()
    setTimeout(() => line.classList.add('old'), FADES)
    if (document.body.classList.contains('reads')) tell(text) // a form hides the lines
  }
  lines.scrollTop = lines.scrollHeight
})

const open = begin => {
  occupy('chat', close)
  chat.classList.add('open')
  input.hidden = false
  input.value = begin || unsent
  at = said.length
  input.focus()
  lines.scrollTop = lines.scrollHeight
}
const close = () => {
  if (input.hidden) return
  unsent = input.value
  input.hidden = true
  chat.classList.remove('open')
  release('chat')
}
input.addEventListener('keydown', e => {
  e.stopPropagation()
  const { key } = e
  const step = { ArrowUp: -1, ArrowDown: 1 }[key]
  if (step) {
    e.preventDefault()
    at = Math.max(0, Math.min(said.length, at + step))
    input.value = said[at] ?? ''
  } else if (key === 'Enter') {
    e.preventDefault() // it isn't for what opens now
    const line = input.value.trim()
    if (line) {
      say({ chat: line })
      said.push(line)
    }
    input.value = ''
    close()
  } else if (key === 'Escape') {
    input.value = ''
    close()
  }
})
input.addEventListener('blur', close)
bind('KeyT', 'chat', () => open(''))
bind('Slash', '', () => open('/'))
