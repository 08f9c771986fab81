// Draws the world: land, what is in it, and the sky above.
import { Aim } from './aim.js'
import { Bodies } from './bodies.js'
import { Figures } from '../forms/figure.js'
import { frame, Frame, lookFrom, makeFrame, tellFrame } from './frame.js'
import { Hand } from './hand.js'
import { Horizon, keyOf } from './horizon.js'
import { on, onPacket, Packet } from '../line.js'
import { Particles } from './particles.js'
import { Pictures } from './pictures.js'
import { Quads } from './quads.js'
import { Rain } from './rain.js'
import { Shine } from './shine.js'
import { Sky } from './sky.js'

const HEAD = 44 // bytes before a block's quads
const FORGET = 18 // blocks; the game sends anew what has been farther away than 14
const FINE = 4 ** 2 // blocks, squared, up to which one looks through the holes of leaves

/// A block's quads as the card takes them, out of what land.cpp packed. `ends` tells for each side to which whole ones may
/// look how many quads there are up to it.
const unpack = (data, kinds, lights, counts, count) => {
  const kind = new Int32Array(data, HEAD, kinds * 8)
  const light = new Int32Array(data, HEAD + kinds * 32, lights)
  const each = new Uint8Array(data, HEAD + kinds * 32 + lights * 4)
  const quads = new Int32Array(count * 8)
  const halves = new Int16Array(quads.buffer)
  const ends = new Int32Array(7)
  let at = lights
  let q = 0
  for (let k = 0; k < kind.length; k += 8) {
    let cell = 0
    for (let left = kind[k + 6]; left; left--, q += 8) {
      const far = each[at++]
      cell += far < 255 ? far : (each[at++] << 8) | each[at++]
      let lit = each[at++]
      if (lit === 255) lit = (each[at++] << 8) | each[at++]
      for (let i = 0; i < 6; i++) quads[q + i] = kind[k + i]
      quads[q + 6] = light[lit]
      quads[q + 7] = (kind[k + 7] & 0xffffff) | (each[lit] << 24)
      for (let axis = 0; axis < 3; axis++) halves[q * 2 + axis] += ((cell >> (axis * 5)) & 31) * 512
    }
    if (q <= counts[0] * 8) ends.fill(q / 8, kind[k + 7] >>> 24)
  }
  return { quads: new Uint8Array(quads.buffer), ends }
}

export class World {
  constructor(canvas) {
    this.canvas = canvas
    const gl = (this.gl = canvas.getContext('webgl2', {
      alpha: false,
      antialias: true,
      powerPreference: 'high-performance',
    }))
    if (!gl)
      throw new Error(
        'This browser has no WebGL 2, which the game draws with. A newer one will do, or another graphics driver.',
      )
    // All that the card held is gone; a fresh page is told it again, and one stands where one stood.
    canvas.addEventListener('webglcontextlost', e => e.preventDefault())
    canvas.addEventListener('webglcontextrestored', () => location.reload())
    makeFrame(gl)
    this.pictures = new Pictures(gl)
    this.quads = new Quads(gl, this.pictures)
    this.shine = new Shine(gl)
    this.sky = new Sky(gl)
    this.horizon = new Horizon(gl, this.quads)
    this.bodies = new Bodies(this.quads, document.getElementById('names'))
    this.figures = new Figures(gl, this.quads, this.bodies)
    this.particles = new Particles(gl, this.pictures, this.bodies)
    this.rain = new Rain(gl)
    this.aim = new Aim(gl)
    this.hand = new Hand(gl, this.quads, this.bodies)
    onPacket(Packet.land, data => this.setBlock(data))
    on('welcome', () => {
      // what stood here may be another world
      for (const { parts } of this.blocks.values()) this.quads.free(parts)
      this.blocks.clear()
      this.stale = true
    })
  }
  blocks = new Map()
  near = [] // the same blocks, nearest first
  middle = [NaN, 0, 0] // the eye's block when they were sorted
  stale = false
  reach = 40 // how far the land goes that has come
  far = 40 // the same, gliding
  eye = new Float64Array(3)
  seat = new Float64Array(4) // me.seat; it glides there
  angle = 72 // from the picture's lower edge to the upper

  setBlock(data) {
    const [, x, y, z, kinds, lights, ...counts] = new Int32Array(data, 0, HEAD / 4)
    const count = counts.reduce((a, b) => a + b)
    const key = keyOf(x, y, z)
    const old = this.blocks.get(key)
    if (old) this.quads.free(old.parts)
    this.stale = true
    if (!count) return this.blocks.delete(key)
    const { quads, ends } = unpack(data, kinds, lights, counts, count)
    this.blocks.set(key, {
      key,
      x: x * 16,
      y: y * 16,
      z: z * 16,
      away: 0,
      seen: false,
      ends,
      parts: this.quads.arrays(quads, counts),
    })
  }
  /// When the eye is in another block or others have come.
  sort(x, y, z) {
    const { middle, near } = this
    if (!this.stale && !this.horizon.stale && middle[0] === x && middle[1] === y && middle[2] === z) return
    middle[0] = x
    middle[1] = y
    middle[2] = z
    this.stale = false
    near.length = 0
    const reaches = new Float64Array(8)
    for (const block of this.blocks.values()) {
      const dx = block.x / 16 - x
      const dy = block.y / 16 - y
      const dz = block.z / 16 - z
      block.away = dx * dx + dy * dy + dz * dz
      if (block.away > FORGET * FORGET) {
        this.quads.free(block.parts)
        this.blocks.delete(block.key)
        continue
      }
      near.push(block)
      const side = (((Math.atan2(dz, dx) / Math.PI) * 4 + 8.5) | 0) % 8
      reaches[side] = Math.max(reaches[side], Math.hypot(dx, dz))
    }
    near.sort((a, b) => a.away - b.away)
    reaches.sort()
    this.reach = Math.max(24, reaches[3] * 16 - 4)
    this.horizon.sort(this.blocks, this.eye)
  }

  draw(me, now) {
    const seconds = Math.min(0.1, now - (this.last ?? now))
    const isOpen = !this.sky.hidesLand()
    this.last = now
    this.figures.draw()
    this.follow(me, seconds)
    this.far += (Math.max(this.reach, isOpen ? this.horizon.reach : 0) - this.far) * Math.min(1, seconds * 2)
    this.fillFrame(me, now, seconds)
    this.cull()
    this.paint(me, seconds, isOpen && !frame[Frame.murk + 3])
  }
  /// The eye goes where one is.
  follow({ shown, yaw, seat: told, eye: high }, seconds) {
    const { eye, seat } = this
    const east = Math.cos(yaw)
    const north = Math.sin(yaw)
    for (let i = 0; i < 4; i++) seat[i] += (told[i] - seat[i]) * Math.min(1, seconds * 7)
    eye[0] = shown[0] + seat[0] * east - seat[2] * north
    eye[1] = shown[1] + high + seat[1]
    eye[2] = shown[2] + seat[0] * north + seat[2] * east
    this.sort(Math.floor((eye[0] + 0.5) / 16), Math.floor((eye[1] + 0.5) / 16), Math.floor((eye[2] + 0.5) / 16))
  }
  /// What all shaders shall know.
  fillFrame({ yaw, pitch, zoom, fov, time }, now, seconds) {
    const { canvas, eye } = this
    const sharp = Math.min(2, devicePixelRatio) // nobody sees finer points
    const wide = (canvas.clientWidth * sharp) | 0
    const high = (canvas.clientHeight * sharp) | 0
    if (canvas.width !== wide || canvas.height !== high) {
      canvas.width = wide
      canvas.height = high
    }
    this.angle += ((zoom ?? fov) - this.angle) * Math.min(1, seconds * 14)
    lookFrom(yaw, pitch, wide / high, this.angle)
    this.sky.look(time, seconds, eye[1])
    frame[Frame.light + 3] = now % 3600
    for (let i = 0; i < 3; i++) frame[Frame.place + i] = eye[i] % 1000
    const murk = frame[Frame.murk + 3]
    const { closed } = this.sky
    const far = murk || this.far * (1 - 0.25 * closed)
    frame[Frame.fog] = murk ? -0.4 * far : Math.min(120, far / 2) * (1 - 0.6 * closed)
    frame[Frame.fog + 1] = far
    frame[Frame.fog + 2] = wide
    frame[Frame.fog + 3] = high
    tellFrame(this.gl)
  }
  paint(me, seconds, showsHorizon) {
    const { gl, canvas, quads, near, eye } = this
    gl.viewport(0, 0, canvas.width, canvas.height)
    gl.clear(gl.DEPTH_BUFFER_BIT)
    gl.enable(gl.DEPTH_TEST)
    gl.depthFunc(gl.LEQUAL)
    gl.disable(gl.BLEND)
    quads.begin(quads.solid)
    gl.enable(gl.CULL_FACE)
    for (let i = 0; i < near.length; i++) this.drawPart(quads.solid, near[i], 0)
    for (let i = 0; i < near.length && near[i].away <= FINE; i++) this.drawPart(quads.solid, near[i], 4)
    gl.disable(gl.CULL_FACE)
    for (let i = 0; i < near.length; i++) this.drawPart(quads.solid, near[i], 1)
    this.bodies.draw(quads.solid, me, eye, this.seat[3])
    gl.enable(gl.CULL_FACE)
    if (showsHorizon) this.horizon.draw(eye, seconds, this.sky, this.isSeen)
    gl.disable(gl.CULL_FACE)
    this.sky.draw(eye[1])
    gl.enable(gl.BLEND)
    gl.blendFunc(gl.SRC_ALPHA, gl.ONE_MINUS_SRC_ALPHA)
    quads.begin(quads.clear)
    for (let i = near.length; i--;) this.drawPart(quads.clear, near[i], 2)
    gl.depthMask(false)
    this.shine.begin()
    for (let i = 0; i < near.length; i++) this.drawPart(this.shine.shader, near[i], 3)
    gl.blendFunc(gl.SRC_ALPHA, gl.ONE_MINUS_SRC_ALPHA)
    this.particles.draw(eye, seconds)
    this.rain.draw(eye, seconds)
    this.aim.draw(me, eye)
    gl.depthMask(true)
    gl.disable(gl.BLEND)
    this.hand.draw(me, seconds)
  }
  /// Which blocks are in the picture.
  cull() {
    const { near, eye } = this
    for (let i = 0; i < near.length; i++) {
      const block = near[i]
      block.seen = this.isSeen(block.x + 7.5 - eye[0], block.y + 7.5 - eye[1], block.z + 7.5 - eye[2], 8.6, 8.6)
    }
  }
  /// Whether some part of a box is on the inner side of all four edges of the picture. It reaches so far from its middle,
  /// which is told from the eye.
  isSeen(x, y, z, beside, above) {
    const m = frame
    for (let side = 0; side < 4; side++) {
      const row = side >> 1
      const sign = side & 1 ? 1 : -1
      const a = m[3] + sign * m[row]
      const b = m[7] + sign * m[4 + row]
      const c = m[11] + sign * m[8 + row]
      if (a * x + b * y + c * z < -beside * (Math.abs(a) + Math.abs(c)) - above * Math.abs(b)) return false
    }
    return true
  }
  drawPart(shader, block, part) {
    const array = block.parts[part]
    const { quads } = this
    if (!array || !block.seen) return
    const x = this.eye[0] - block.x
    const y = this.eye[1] - block.y
    const z = this.eye[2] - block.z
    const { ends } = block
    quads.at[0] = -x
    quads.at[1] = -y
    quads.at[2] = -z
    if (part || ends[6] > ends[5]) return quads.draw(shader, array, 0, array.count)
    // From the first side that may look at the eye to the last one.
    const first = x > -1 ? 0 : z > -1 ? 1 : y > -1 ? 2 : x < 16 ? 3 : z < 16 ? 4 : 5
    const last = y < 16 ? 5 : z < 16 ? 4 : x < 16 ? 3 : y > -1 ? 2 : z > -1 ? 1 : 0
    const from = first ? ends[first - 1] : 0
    if (ends[last] > from) quads.draw(shader, array, from, ends[last] - from)
  }
}
