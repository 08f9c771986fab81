// What packages put on the glass: texts, pictures, and names over far places.
import { byTouch } from '../hands/hands.js'
import { on } from '../line.js'
import { me, ways } from '../me.js'
import { fill, texture } from '../text.js'

const glass = document.getElementById('huds')
const gauges = document.getElementById('gauges')
const shown = new Map()
const far = new Set()
let follows = 0

/// Pictures that the page draws itself: they fill the screen, or have a size of their own.
const drawn = {
  'gunvale_empty_icon.png': 'none',
  'gunvale_scopehud.png': 'scope',
  'gunvale_hit.png': 'hit',
  'gunvale_crithit.png': 'hit deadly',
  'tabrix_bg_notif.png': 'plate',
}

const picture = (element, { text, scale: [x, y] }) => {
  element.className = 'picture ' + (drawn[text] ?? '')
  if (drawn[text] || !text) return element.replaceChildren()
  const image = element.firstChild ?? element.appendChild(new Image())
  image.onload = () => {
    image.style.width = x < 0 ? -x + 'vw' : image.naturalWidth * (x || 1) + 'px'
    image.style.height = y < 0 ? -y + 'vh' : image.naturalHeight * (y || 1) + 'px'
  }
  const from = texture(text)
  if (image.getAttribute('src') !== from) image.src = from
  else image.onload()
}
const words = (element, { text, colour, style }) => {
  element.className = 'words'
  element.style.color = '#' + colour.toString(16).padStart(6, '0')
  element.style.fontWeight = style & 1 ? 600 : ''
  element.style.fontStyle = style & 2 ? 'italic' : ''
  fill(element, text)
}

const set = (id, hud) => {
  far.delete(shown.get(id))
  if (!hud) {
    shown.get(id)?.element.remove()
    return shown.delete(id)
  }
  const isGauge = hud.text.startsWith('wyrmhold_forms_') // a dragon's, read beside one's own hearts
  const element = shown.get(id)?.element ?? (isGauge ? gauges : glass).appendChild(document.createElement('div'))
  shown.set(id, { element, hud })
  element.style.zIndex = hud.z
  if (hud.pos) {
    element.className = 'far'
    far.add(shown.get(id))
    follows ||= requestAnimationFrame(follow)
    return
  }
  hud.type === 'image' ? picture(element, hud) : words(element, hud)
  if (isGauge) return
  element.classList.toggle('low', hud.type === 'text' && hud.at.join() === '0.5,1') // names what is in hand, too
  let [x, y] = hud.at
  if (byTouch && !x) y *= 0.6 // the thumb is below
  const [right, down] = hud.shift
  const align = hud.align.map(v => (v - 1) * 50 + '%')
  element.style.left = `calc(${x * 100}% + ${right}px)`
  element.style.top = `calc(${y * 100}% + ${down}px)`
  element.style.transform = `translate(${align})`
}
on('welcome', () => {
  for (const id of [...shown.keys()]) set(id, null)
})
on('huds', huds => huds.forEach(([id, hud]) => set(id, hud)))

/// Far places are named where one sees them, with how far it is.
const follow = () => {
  follows = far.size && requestAnimationFrame(follow)
  const way = ways()
  const size = innerHeight / 2 / Math.tan(((me.zoom ?? me.fov) * Math.PI) / 360)
  for (const { element, hud } of far) {
    const [x, y, z] = hud.pos.map((v, i) => v - me.shown[i] - (i === 1 ? me.eye : 0))
    const [right, up, ahead] = [0, 3, 6].map(i => way[i] * x + way[i + 1] * y + way[i + 2] * z)
    element.hidden = ahead < 0.1
    if (element.hidden) continue
    element.style.transform = `translate(${innerWidth / 2 + (right / ahead) * size}px, ${innerHeight / 2 - (up / ahead) * size}px) translate(-50%, -50%)`
    const text = `${hud.name}\n${Math.round(Math.hypot(x, y, z))} m`
    // A waypoint has any colour, black as well.
    if (element.textContent !== text) {
      element.textContent = text
      element.style.color = `color-mix(in srgb, #${hud.colour.toString(16).padStart(6, '0')} 60%, white)`
    }
  }
}
