// The land from above: small in the corner, then large, then gone.
import { bind } from '../hands/hands.js'
import { on, onPacket, Packet, say } from '../line.js'
import { me } from '../me.js'
import { tell } from './news.js'

const map = document.getElementById('map')
const pen = map.getContext('2d')
const FORGET = 21 // blocks from one that comes: the game sends such anew
const squares = new Map()
let size = 0
let people = []
let allowed = true

onPacket(Packet.map, data => {
  const [, x, z] = new Int32Array(data, 0, 3)
  const square = document.createElement('canvas')
  square.width = square.height = 16
  square.getContext('2d').putImageData(new ImageData(new Uint8ClampedArray(data, 12), 16, 16), 0, 0)
  squares.set(x + ',' + z, { x, z, square })
  for (const [key, old] of squares) if (Math.hypot(old.x - x, old.z - z) > FORGET) squares.delete(key)
})
on('welcome', () => {
  squares.clear()
  if (size) say({ map: true })
})
on('people', now => (people = now))
on('flags', flags => {
  allowed = flags?.minimap !== false
  if (!allowed) show(0)
})

const show = now => {
  if (size > 0 !== now > 0) say({ map: now > 0 })
  if (!size && now) requestAnimationFrame(draw)
  size = now
  map.hidden = !size
  map.classList.toggle('large', size === 2)
}
bind('KeyM', 'map', () => (allowed ? show((size + 1) % 3) : tell('A mapping kit shows the map')))

const dot = (x, y, colour, name) => {
  pen.beginPath()
  pen.arc(x, y, 4, 0, 7)
  pen.fillStyle = colour
  pen.fill()
  pen.lineWidth = 1.5
  pen.strokeStyle = '#0009'
  pen.stroke()
  if (name) {
    pen.fillStyle = '#fff'
    pen.textAlign = 'center'
    pen.fillText(name, x, y - 8)
  }
}
const draw = () => {
  if (!size) return
  const wide = map.clientWidth
  const high = map.clientHeight
  const sharp = devicePixelRatio
  const zoom = size === 2 ? 3 : 2
  if (map.width !== wide * sharp) {
    map.width = wide * sharp
    map.height = high * sharp
  }
  pen.setTransform(sharp, 0, 0, sharp, 0, 0)
  pen.clearRect(0, 0, wide, high)
  pen.imageSmoothingEnabled = false
  pen.font = '600 12px system-ui, sans-serif'
  const [x, , z] = me.shown
  const at = (px, pz) => [Math.round(wide / 2 + (px - x) * zoom), Math.round(high / 2 - (pz - z) * zoom)]
  for (const { x, z, square } of squares.values()) {
    const [left, top] = at(x * 16 - 0.5, z * 16 + 15.5)
    if (left < wide && top < high && left > -16 * zoom && top > -16 * zoom)
      pen.drawImage(square, left, top, 16 * zoom, 16 * zoom)
  }
  for (const [px, pz, name] of people) dot(...at(px, pz), name ? '#7fd0ff' : '#ffd479', size === 2 ? name : '')
  pen.save()
  pen.translate(wide / 2, high / 2)
  pen.rotate(-me.yaw)
  pen.beginPath()
  pen.moveTo(0, -9)
  pen.lineTo(6, 7)
  pen.lineTo(0, 3)
  pen.lineTo(-6, 7)
  pen.closePath()
  pen.fillStyle = '#fff'
  pen.strokeStyle = '#000a'
  pen.lineWidth = 2
  pen.stroke()
  pen.fill()
  pen.restore()
  requestAnimationFrame(draw)
}
