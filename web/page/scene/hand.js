// What one holds, at the edge of the picture: it swings while one digs or hits.
import { frame } from './frame.js'
import { byTouch } from '../hands/hands.js'
import { on } from '../line.js'
import { tell } from '../glass/news.js'

const turn = new Float32Array(9)
const own = new Float32Array(9)
/// How a thing is turned in the hand: about up, then to the side, then ahead.
const turned = (yaw, roll, pitch, size) => {
  const sy = Math.sin(yaw)
  const cy = Math.cos(yaw)
  const sr = Math.sin(roll)
  const cr = Math.cos(roll)
  const sp = Math.sin(pitch)
  const cp = Math.cos(pitch)
  own[0] = cr * cy
  own[1] = sr * cy
  own[2] = -sy
  own[3] = -sr
  own[4] = cr
  own[5] = 0
  own[6] = cr * sy
  own[7] = sr * sy
  own[8] = cy
  for (let c = 0; c < 9; c += 3) {
    const y = own[c + 1]
    const z = own[c + 2]
    own[c] *= size
    own[c + 1] = (y * cp - z * sp) * size
    own[c + 2] = (y * sp + z * cp) * size
  }
}

export class Hand {
  constructor(gl, quads, bodies) {
    this.gl = gl
    this.quads = quads
    this.bodies = bodies
    let isNew = true // to guns
    on('holds', ({ thing, light, item, aims, loads, bare }) => {
      if (item !== this.item) this.raised = 0
      this.thing = thing
      this.light = light
      this.item = item
      this.aims = aims
      this.loads = loads
      this.bare = bare
      if (loads !== undefined && isNew) {
        isNew = false
        byTouch ? tell('A tap loads, a held finger shoots.') : tell('The right button loads, the left one shoots.')
      }
    })
    on('kick', () => (this.kick = 1))
    addEventListener('pointerdown', e => {
      if (document.pointerLockElement || e.pointerType === 'touch') this.swing = 1
    })
  }
  thing = -1
  light = 15
  aims = false // ahead, like a gun
  loads = false // and hangs down meanwhile
  bare = false // nothing but one's arm
  raised = 0 // a new one comes up from below
  swing = 0 // from 1 to 0
  kick = 0 // of a gun, the same
  step = 0
  speed = 0
  last = [0, 0]

  draw({ shown, digs, zoom, wields }, seconds) {
    const { array: thing, flat } = this.bodies.models?.[this.thing]?.parts[0] ?? {}
    const { gl, quads, last } = this
    const speed = Math.hypot(shown[0] - last[0], shown[2] - last[1]) / (seconds || 1)
    last[0] = shown[0]
    last[1] = shown[2]
    this.speed += (Math.min(5, speed) - this.speed) * Math.min(1, seconds * 8)
    this.step += this.speed * seconds * 1.7
    this.swing = Math.max(0, this.swing - seconds * 3.2)
    if (digs && !this.swing) this.swing = 1
    this.kick *= Math.exp(-seconds * 14)
    this.raised += ((this.loads ? 0.55 : 1) - this.raised) * Math.min(1, seconds * 9)
    if (!thing || zoom || wields === false) return
    gl.clear(gl.DEPTH_BUFFER_BIT)
    quads.begin(quads.solid)
    quads.light(quads.solid, this.light, 0)
    const hit = this.aims ? 0 : Math.sin(this.swing * Math.PI)
    const narrow = Math.min(1, gl.canvas.width / gl.canvas.height)
    const bob = (0.012 * this.speed) / 4
    if (this.bare) turned(-0.3 - hit * 0.4, 0.1, -0.75 + hit * 0.6, 0.85 * (0.4 + 0.6 * narrow))
    else
      turned(
        this.aims ? 1.4 : flat ? 2.9 : 0.75,
        flat ? 0.1 : 0,
        flat ? 0.2 - hit * 0.9 + this.kick * 0.3 : -hit * 0.5,
        (flat ? 0.62 : 0.34) * (0.4 + 0.6 * narrow),
      )
    // The eye's own directions, out of the frame's matrix. The wider it sees, the farther out the hand is.
    const m = frame
    const fx = Math.hypot(m[0], m[4], m[8])
    const fy = Math.hypot(m[1], m[5], m[9])
    const out = 1.376 / fy
    const x = 0.62 * narrow * out - hit * 0.2 + Math.cos(this.step) * bob
    const z = 0.85 + hit * 0.12 - this.kick * 0.12
    const y = -0.5 * out - (1 - this.raised) * 0.6 + hit * 0.12 + Math.abs(Math.sin(this.step)) * bob * 1.5
    for (let c = 0; c < 9; c += 3)
      for (let r = 0; r < 3; r++)
        turn[c + r] = (own[c] * m[r * 4]) / fx + (own[c + 1] * m[r * 4 + 1]) / fy + own[c + 2] * m[r * 4 + 3]
    quads.piece(
      quads.solid,
      thing,
      (m[0] / fx) * x + (m[1] / fy) * y + m[3] * z,
      (m[4] / fx) * x + (m[5] / fy) * y + m[7] * z,
      (m[8] / fx) * x + (m[9] / fy) * y + m[11] * z,
      turn,
    )
  }
}
