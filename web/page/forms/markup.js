// Texts with marks in them, as forms write them: <b>, <style color=#fff>, <action name=...> and so on.
import { points } from './layout.js'
import { itemPicture, texture } from '../text.js'

const plain = {
  b: 'b',
  i: 'i',
  u: 'u',
  mono: 'code',
  center: 'center',
  left: 'left',
  right: 'right',
  justify: 'justify',
  big: 'big',
  bigger: 'bigger',
  normal: 'normal',
}
const sized = size =>
  size &&
  (size.startsWith('+') || size.startsWith('-') ? `${1 + size / 16}em` : `max(9px, ${points(size)} * var(--tight, 1))`)
const dress = (run, options) => {
  if (options.color) run.style.color = options.color
  if (options.size) run.style.fontSize = sized(options.size)
  if (options.font === 'mono') run.style.fontFamily = 'ui-monospace, monospace'
  if (options.halign) run.style.textAlign = options.halign
  if (options.background && options.background !== 'none') run.style.background = options.background
}
const length = value => points(+value || 16)

/// What just doesn't fit takes smaller letters, alike in all texts: nobody looks for words below the edge.
export const tighten = paper => {
  const texts = [...paper.querySelectorAll('.markup')]
  const fits = () => texts.every(box => box.scrollHeight <= box.clientHeight + 1)
  for (const size of [1, 0.95, 0.9, 0.85, 0.8, 0.75, 1]) {
    paper.style.setProperty('--tight', size)
    if (fits()) return
  }
}

export const fillMarkup = (box, text, act) => {
  const open = [box]
  const tags = ['']
  const add = node => open[open.length - 1].append(node)
  for (const [, word, tag] of text.matchAll(/((?:\\[^]|[^<\\])+)|<([^>]*)>/g)) {
    if (word) {
      add(word.replace(/\\([^])/g, '$1'))
      continue
    }
    if (!tag) continue
    const [name, ...rest] = tag.trim().split(/\s+/)
    const options = {}
    for (const [, key, a, b] of rest.join(' ').matchAll(/(\w+)=(?:"([^"]*)"|(\S+))/g)) options[key] = a ?? b
    if (name.startsWith('/')) {
      const at = tags.lastIndexOf(name.slice(1))
      if (at > 0) {
        open.splice(at)
        tags.splice(at)
      }
      continue
    }
    if (name === 'global') {
      dress(box, options)
      if (options.margin) box.style.padding = length(options.margin)
      box.dataset.valign = options.valign ?? ''
      continue
    }
    if (name === 'item' || name === 'img') {
      const picture = name === 'item' ? itemPicture(options.name ?? '') : new Image()
      if (name === 'img') {
        picture.src = texture(options.name ?? '')
        picture.alt = ''
      }
      picture.style.width = length(options.width ?? 32)
      picture.style.height = length(options.height ?? options.width ?? 32)
      if (options.float) picture.style.float = options.float
      add(picture)
      continue
    }
    const run = document.createElement(name === 'action' ? 'a' : 'span')
    if (plain[name]) run.className = plain[name]
    if (name === 'action') {
      run.addEventListener('click', () => act(options.name))
      run.style.setProperty('--hover', options.hovercolor ?? '#fff')
    }
    dress(run, options)
    add(run)
    open.push(run)
    tags.push(name)
  }
}
