// Bodies in forms: who or what a form is about, turning.
import { frame, Frame, tellFrame } from '../scene/frame.js'

const PAUSE = 33
const LARGEST = 480
const LEAN = 0.15 // milliseconds, points, radians that one looks down

/// An element that shows the body of that number.
export const figure = number => {
  const canvas = document.createElement('canvas')
  canvas.number = number
  canvas.turn = 2.6
  canvas.addEventListener('pointerdown', e => canvas.setPointerCapture(e.pointerId))
  canvas.addEventListener('pointermove', e => {
    if (e.buttons) canvas.turn += e.movementX * 0.02
  })
  return canvas
}

export class Figures {
  constructor(gl, quads, bodies) {
    Object.assign(this, { gl, quads, bodies, last: 0, kept: new Float32Array(Frame.size) })
  }
  /// Before the world, which draws over it.
  draw() {
    const now = performance.now()
    const passed = now - this.last
    if (passed < PAUSE) return
    this.last = now
    for (const canvas of document.querySelectorAll('#back:not([hidden]) .model canvas')) {
      canvas.turn += Math.min(passed, 100) * 0.0005
      const body = (canvas.body ??= this.bodies.stander(canvas.number))
      if (body && canvas.clientWidth) this.paint(canvas, body)
    }
  }
  paint(canvas, body) {
    const { gl, quads, bodies } = this
    const { wide: radius, low, high } = body
    const fine = Math.min(2, LARGEST / Math.max(canvas.clientWidth, canvas.clientHeight))
    const wide = (canvas.clientWidth * fine) | 0
    const tall = (canvas.clientHeight * fine) | 0
    if (canvas.width !== wide || canvas.height !== tall) {
      canvas.width = wide
      canvas.height = tall
      canvas.image = null
    }
    this.room(wide, tall)

    this.kept.set(frame)
    // Seen from afar, and upside down: the card's first row is the lowest.
    const size = 1.9 / Math.max(high - low + radius * 2 * LEAN, (radius * 2 * tall) / wide)
    const c = Math.cos(LEAN)
    const s = Math.sin(LEAN)
    frame.fill(0)
    frame[0] = (size * tall) / wide
    frame[5] = -size * c
    frame[9] = -size * s
    frame[13] = (size * c * (low + high)) / 2
    frame[6] = -s / 64
    frame[10] = c / 64
    frame[15] = 1
    frame.set([0.35, 0.75, -0.56, 0.3], Frame.sun)
    frame.fill(1, Frame.light, Frame.light + 3)
    frame[Frame.fog] = 1e4
    frame[Frame.fog + 1] = 2e4
    tellFrame(gl)

    gl.viewport(0, 0, wide, tall)
    gl.clearColor(0, 0, 0, 0)
    gl.clear(gl.COLOR_BUFFER_BIT | gl.DEPTH_BUFFER_BIT)
    gl.enable(gl.DEPTH_TEST)
    gl.depthFunc(gl.LEQUAL)
    gl.disable(gl.BLEND)
    gl.disable(gl.CULL_FACE)
    quads.begin(quads.solid)
    body.yaw = body.to_yaw = canvas.turn
    bodies.show(quads.solid, body)
    const image = (canvas.image ??= new ImageData(wide, tall))
    gl.readPixels(0, 0, wide, tall, gl.RGBA, gl.UNSIGNED_BYTE, image.data)
    gl.bindFramebuffer(gl.FRAMEBUFFER, null)
    canvas.getContext('2d').putImageData(image, 0, 0)
    frame.set(this.kept)
  }
  /// Where it is drawn, since the world's own picture has no clear points.
  room(wide, tall) {
    const { gl } = this
    if (!this.buffer) {
      this.buffer = gl.createFramebuffer()
      gl.bindFramebuffer(gl.FRAMEBUFFER, this.buffer)
      for (const [format, at] of [
        [gl.RGBA8, gl.COLOR_ATTACHMENT0],
        [gl.DEPTH_COMPONENT16, gl.DEPTH_ATTACHMENT],
      ]) {
        const points = gl.createRenderbuffer()
        gl.bindRenderbuffer(gl.RENDERBUFFER, points)
        gl.renderbufferStorage(gl.RENDERBUFFER, format, LARGEST, LARGEST)
        gl.framebufferRenderbuffer(gl.FRAMEBUFFER, at, gl.RENDERBUFFER, points)
      }
    }
    gl.bindFramebuffer(gl.FRAMEBUFFER, this.buffer)
  }
}
