// Texts of the game: coloured by its marks, and never anything but text. And the addresses of its pictures.
import { on } from './line.js'

/// Nobody reads that on dark paper without a halo.
const isDark = colour => {
  const [r, g, b] = (colour.match(colour.length < 7 ? /[\da-f]/gi : /[\da-f]{2}/gi) ?? []).map(part =>
    parseInt(part.padEnd(2, part), 16),
  )
  return colour[0] === '#' && 0.3 * r + 0.6 * g + 0.1 * b < 75
}

/// Fills an element with a text as packages write it: ESC colour RS begins a colour, and ends it without one.
export const fill = (element, text) => {
  const colours = []
  const parts = text.split('\x1b')
  element.replaceChildren(
    ...parts
      .map((part, i) => {
        const end = i ? part.indexOf('\x1e') : -1
        if (end > 0) colours.push(part.slice(0, end))
        else if (end === 0) colours.pop()
        const run = document.createElement('span')
        run.textContent = part.slice(end + 1)
        if (colours.length) {
          run.style.color = colours[colours.length - 1]
          run.classList.toggle('dark', isDark(colours[colours.length - 1]))
        }
        return run
      })
      .filter(run => run.textContent),
  )
  return element
}

/// Each world that is opened paints anew, and what the browser has kept is of an earlier one.
export let world = ''
on('welcome', welcome => (world = welcome.world))
const address = (kind, name) => `/${kind}/${encodeURIComponent(name)}.png?${world}`
export const texture = name => address('texture', name)

/// An item's picture; its name where there is none.
export const itemPicture = name => {
  const picture = new Image()
  picture.src = address('item', name)
  picture.alt = name.replace(/^.*:/, '').replaceAll('_', ' ')
  picture.draggable = false
  return picture
}
/// A stack, or so many of it, in an element that has a place for the number and one for the wear. Answers what it is.
export const showStack = (slot, stack, count = stack?.[1]) => {
  const [name, , wear = 0, label = '', shows] = count > 0 ? stack : []
  const picture = slot.querySelector('img')
  if (picture?.getAttribute('src') !== (name && address('item', name))) {
    picture?.remove()
    if (name) slot.prepend(itemPicture(name))
  }
  const [number, worn] = [slot.querySelector('span'), slot.querySelector('i')]
  number.textContent = shows ?? (count > 1 ? count : '')
  worn.hidden = !wear
  worn.style.setProperty('--left', 1 - wear / 65536)
  return label
}
