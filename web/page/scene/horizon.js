// Far land, as one sees it from hills: its surface in steps of a few nodes, and what hangs in the air. Where the land itself
// is, it is hidden.
import { program } from './frame.js'
import { byTouch } from '../hands/hands.js'
import { cloudy } from './sky.js'
import { build, CORNER, PART, PARTS, SIDE, unpack } from './squares.js'
import { on, onPacket, Packet, say } from '../line.js'

// blocks that are seen as they are, and nodes; phones have less to spare
const [NEAR, FARTHEST] = byTouch ? [4, 240] : [20, 480]
const LOADED = 400
const CLOSE = 64 // nodes; beyond and within which nobody need look whether land is there
const PATIENCE = 0.15 // of a frame's time, to build squares

const shared = `
/// Upwards the air is thin, and one sees farther.
float away(vec3 seen) { return length(vec3(seen.x, seen.y > 0.0 ? seen.y / 3.0 : seen.y, seen.z)); }`
const vertex =
  shared +
  `
layout(location=0) in vec4 at; layout(location=1) in vec4 colour;
uniform vec3 origin; uniform float below;  // how bright it is there
out vec3 tint, lit, seen; out vec4 haze; flat out float wet;
const vec3 ways[6] = vec3[](vec3(1, 0, 0), vec3(0, 0, 1), vec3(0, 1, 0), vec3(-1, 0, 0), vec3(0, 0, -1), vec3(0, -1, 0));
void main() {
  vec3 n = ways[int(at.w) % 6];
  float side = facing(n);
  seen = origin + at.xyz * 0.5;
  lit = min(light.rgb * (side + sun.w * dot(n, sun.xyz)), 1.0) + lamps.w * side;
  if (at.w > 4.5) lit *= below;
  tint = colour.rgb * lit * patches(seen.xz + place.xz) * (1.0 - 0.24 * place.w * max(0.0, n.y)), wet = colour.a;
  haze = vec4(air(normalize(seen)), hazeAt(away(seen)));
  gl_Position = eye * vec4(seen, 1);
}`
const fragment =
  cloudy +
  shared +
  `
in vec3 tint, lit, seen; in vec4 haze; flat in float wet; out vec4 colour;
void main() {
  if (away(seen) > fog.y) discard;  // a hill that is lost in the haze hides no clouds
  colour = vec4(mix(tint, haze.rgb, haze.a), 1);
  if (above.x > 0.0 && seen.y > above.x) {
    vec4 cloud = cloudAt(normalize(seen));
    colour.rgb = mix(colour.rgb, cloud.rgb, cloud.a * smoothstep(110.0, 300.0, length(seen)));  // none hides land that is near
  }
  if (wet == 0.0) return;
  // The sea goes on for so long that its corners don't tell of it.
  float far = length(seen);
  vec3 dir = seen / far, back = vec3(dir.x, abs(dir.y), dir.z);
  vec3 c = mix(tint, air(back) * max(max(lit.r, lit.g), lit.b), 0.75 * pow(1.0 - back.y, 3.0));
  c += glow.rgb * light.rgb * 0.4 * pow(max(0.0, dot(back, sun.xyz)), 120.0);
  colour.rgb = mix(c, air(dir), hazeAt(far));
}`

/// Of a block of the land itself. Small numbers leave no garbage, as texts would; no two so far apart as to share one are
/// ever here together.
export const keyOf = (x, y, z) => (x & 1023) | ((y & 1023) << 10) | ((z & 1023) << 20)

export class Horizon {
  constructor(gl, quads) {
    this.gl = gl
    this.quads = quads
    this.shader = program(gl, vertex, fragment, 'origin', 'below', 'cover', 'clouds', 'above')
    on('welcome', () => {
      for (const key of this.squares.keys()) this.drop(key)
      this.reach = 0
      say({ near: NEAR, far: FARTHEST })
    })
    on('reach', reach => (this.reach = reach))
    onPacket(Packet.horizon, data => this.set(data))
  }
  squares = new Map()
  near = [] // the same, nearest first
  changed = new Set() // squares to be built
  stale = false // others have come or gone since `sort`
  reach = 0 // how far one sees in all directions
  at = new Float32Array(3)

  set(data) {
    const [, x, y, z, told] = new Int32Array(data, 0, 5)
    const key = `${x},${y},${z}`
    if (!told) return this.drop(key)
    const square = this.squares.get(key) ?? { x, y, z, hidden: new Uint8Array(PARTS * PARTS), ends: null }
    Object.assign(square, unpack(data))
    this.squares.set(key, square)
    this.changed.add(square)
    this.stale = true
  }
  drop(key) {
    const { gl, squares, changed } = this
    const square = squares.get(key)
    if (!square) return
    if (square.ends) {
      gl.deleteVertexArray(square.vao)
      gl.deleteBuffer(square.buffer)
    }
    squares.delete(key)
    changed.delete(square)
    this.stale = true
  }

  /// Looks what is there when something has come or gone, or the eye is in another block. `blocks` are those of the land
  /// itself, by `keyOf`: they hide the parts in which all of it is there, until all of that has gone.
  sort(blocks, eye) {
    this.stale = false
    const away = (x, z, side) => Math.hypot(x + side / 2 - eye[0], z + side / 2 - eye[2])
    this.near = [...this.squares.values()]
    for (const square of this.near) square.away = away(square.x, square.z, SIDE)
    this.near.sort((a, b) => a.away - b.away)
    for (const square of this.near) {
      const { levels, hidden, hanging } = square
      for (const piece of hanging) {
        const now = blocks.has(
          keyOf((square.x + piece.x) / PART, (square.y + piece.y) / PART, (square.z + piece.z) / PART),
        )
        if (piece.hidden !== now) {
          piece.hidden = now
          this.changed.add(square)
        }
      }
      if (!square.cells || (square.away > LOADED && !hidden.includes(1))) continue
      for (let part = 0; part < PARTS * PARTS; part++) {
        const x = square.x + (part % PARTS) * PART
        const z = square.z + ((part / PARTS) | 0) * PART
        const low = levels[part * 2]
        const high = levels[part * 2 + 1]
        let there = 0
        for (let level = low; level <= high; level++) there += blocks.has(keyOf(x / PART, level, z / PART))
        const now = there > high - low || (there && away(x, z, PART) < CLOSE) ? 1 : there ? hidden[part] : 0
        if (hidden[part] !== now) {
          hidden[part] = now
          this.changed.add(square)
        }
      }
    }
  }

  build(square) {
    const { gl } = this
    const { corners, ends } = build(square)
    if (!square.ends) {
      square.buffer = gl.createBuffer()
      square.vao = gl.createVertexArray()
      gl.bindVertexArray(square.vao)
      gl.bindBuffer(gl.ARRAY_BUFFER, square.buffer)
      gl.bindBuffer(gl.ELEMENT_ARRAY_BUFFER, this.quads.order)
      gl.enableVertexAttribArray(0)
      gl.vertexAttribPointer(0, 4, gl.SHORT, false, CORNER, 0)
      gl.enableVertexAttribArray(1)
      gl.vertexAttribPointer(1, 4, gl.UNSIGNED_BYTE, true, CORNER, 8)
    }
    this.quads.makeOrder(ends[5])
    gl.bindBuffer(gl.ARRAY_BUFFER, square.buffer)
    gl.bufferData(gl.ARRAY_BUFFER, corners, gl.STATIC_DRAW)
    square.ends = ends
  }
  draw(eye, seconds, sky, isSeen) {
    const { gl, shader, at, changed } = this
    const until = performance.now() + PATIENCE * seconds * 1000
    for (const square of changed) {
      changed.delete(square)
      this.build(square)
      if (performance.now() > until) break
    }
    gl.useProgram(shader.program)
    sky.tellClouds(shader, eye[1])
    for (const { x, y, z, vao, ends, high } of this.near) {
      at[0] = x - eye[0]
      at[1] = y - eye[1] - 0.2
      at[2] = z - eye[2] // a little lower than the land itself
      if (!ends || !ends[5] || !isSeen(at[0] + SIDE / 2, at[1] + high / 2, at[2] + SIDE / 2, SIDE / 2, high / 2))
        continue
      // From the first side that may look at the eye to the last one.
      const from = at[0] < 0 ? 0 : ends[at[2] < 0 ? 0 : 1]
      const to = ends[ends[5] > ends[4] && at[1] + high > 0 ? 5 : at[2] > -SIDE ? 4 : at[0] > -SIDE ? 3 : 2]
      gl.uniform3fv(shader.origin, at)
      gl.uniform1f(shader.below, y ? 0.35 : 0.75) // islands are wide
      gl.bindVertexArray(vao)
      gl.drawElements(gl.TRIANGLES, (to - from) * 6, gl.UNSIGNED_INT, from * 24)
    }
  }
}
