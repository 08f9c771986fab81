// The pictures on all that is drawn: 16 by 16 points each, 256 of them on a layer, with smaller ones for what is far.
import { onPacket, Packet } from '../line.js'

export class Pictures {
  constructor(gl) {
    this.gl = gl
    this.texture = gl.createTexture()
    gl.bindTexture(gl.TEXTURE_2D_ARRAY, this.texture)
    gl.texStorage3D(gl.TEXTURE_2D_ARRAY, 5, gl.RGBA8, 256, 256, 32)
    gl.texParameteri(gl.TEXTURE_2D_ARRAY, gl.TEXTURE_MAG_FILTER, gl.NEAREST)
    gl.texParameteri(gl.TEXTURE_2D_ARRAY, gl.TEXTURE_MIN_FILTER, gl.NEAREST_MIPMAP_LINEAR)
    onPacket(Packet.pictures, data => {
      const [, first, count] = new Int32Array(data, 0, 3)
      for (let i = 0; i < count; i++) this.set(first + i, new Uint8Array(data, 12 + i * 1024, 1024))
    })
  }
  set(number, points) {
    const gl = this.gl
    gl.bindTexture(gl.TEXTURE_2D_ARRAY, this.texture)
    const layer = number >> 8
    const x = number & 15
    const y = (number >> 4) & 15
    for (let level = 0, size = 16; size; level++, size >>= 1) {
      gl.texSubImage3D(
        gl.TEXTURE_2D_ARRAY,
        level,
        x * size,
        y * size,
        layer,
        size,
        size,
        1,
        gl.RGBA,
        gl.UNSIGNED_BYTE,
        points,
      )
      points = halved(points, size)
    }
  }
}

/// Each point of four; clear ones don't lend their colour.
const halved = (from, size) => {
  const half = size >> 1
  const to = new Uint8Array(Math.max(1, half * half) * 4)
  for (let y = 0; y < half; y++)
    for (let x = 0; x < half; x++) {
      let r = 0
      let g = 0
      let b = 0
      let a = 0
      let most = 0
      for (const i of [0, 1, size, size + 1]) {
        const p = (y * 2 * size + x * 2 + i) * 4
        const w = from[p + 3]
        r += from[p] * w
        g += from[p + 1] * w
        b += from[p + 2] * w
        a += w
        most = Math.max(most, w)
      }
      const p = (y * half + x) * 4
      to[p] = r / (a || 1)
      to[p + 1] = g / (a || 1)
      to[p + 2] = b / (a || 1)
      to[p + 3] = (a / 4 + most) / 2
    }
  return to
}
