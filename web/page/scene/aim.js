// The outline of what one points at, and its cracks while one digs.
import { frame, Frame, program } from './frame.js'
import { on } from '../line.js'

// A box from the eye, without buffers: twelve edges as thin strips of two triangles, or six faces.
const box = `
uniform vec3 low, high;
const vec2 corners[6] = vec2[](vec2(0, 0), vec2(1, 0), vec2(0, 1), vec2(0, 1), vec2(1, 0), vec2(1, 1));`
const edges =
  box +
  `
void main() {
  int edge = gl_VertexID / 6, axis = edge >> 2;
  vec2 c = corners[gl_VertexID % 6], side = vec2(edge & 1, edge >> 1 & 1);
  vec3 from = axis == 0 ? vec3(0, side) : axis == 1 ? vec3(side.x, 0, side.y) : vec3(side, 0), to = from;
  to[axis] = 1.0;
  vec4 a = eye * vec4(mix(low, high, from), 1), b = eye * vec4(mix(low, high, to), 1);
  if (a.w < 0.05 && b.w < 0.05) { gl_Position = vec4(2, 2, 2, 1); return; }
  if (a.w < 0.05) a = mix(a, b, (0.05 - a.w) / (b.w - a.w));
  if (b.w < 0.05) b = mix(b, a, (0.05 - b.w) / (a.w - b.w));
  vec2 half_ = fog.zw / 2.0, way = normalize((b.xy / b.w - a.xy / a.w) * half_ + 1e-5);
  vec4 at = c.x > 0.5 ? b : a;
  at.xy += vec2(-way.y, way.x) * (c.y - 0.5) * max(1.6, fog.w / 450.0) / half_ * at.w;
  at.z -= 0.0006 * at.w;
  gl_Position = at;
}`
const faces =
  box +
  `
out vec2 uv;
void main() {
  int face = gl_VertexID / 6, axis = face >> 1;
  vec2 c = corners[gl_VertexID % 6];
  vec3 at = vec3(face & 1);
  at[(axis + 1) % 3] = c.x, at[(axis + 2) % 3] = c.y;
  vec3 pos = mix(low, high, at), size = high - low;
  uv = axis == 0 ? vec2(c.y * size.z, c.x * size.y) : axis == 1 ? vec2(c.x * size.z, c.y * size.x) : c * size.xy;
  gl_Position = eye * vec4(pos, 1);
  gl_Position.z -= 0.0005 * gl_Position.w;
}`
const line =
  'out vec4 colour; uniform float night; void main() { colour = mix(vec4(0.02, 0.02, 0.03, 0.55), vec4(0.7, 0.74, 0.8, 0.3), night); }'
const cracked = `
in vec2 uv; out vec4 colour; uniform sampler2D cracks; uniform float done;
void main() {
  if (texture(cracks, uv).r > done) discard;
  colour = vec4(0.03, 0.025, 0.02, 0.62);
}`

/// 16 x 16 points, each with how far the digging is when the crack gets there.
const cracks = () => {
  const points = new Uint8Array(256).fill(255)
  let seed = 23
  const random = () => (seed = (seed * 16807) % 2147483647) / 2147483647
  for (let arm = 0; arm < 9; arm++) {
    let x = 8
    let y = 8
    let turn = arm * 0.7 + random()
    const begins = arm < 5 ? 10 : 120
    const ends = begins + 110 + random() * 30
    if (arm >= 5) {
      x += Math.cos(turn) * 4
      y += Math.sin(turn) * 4
      turn += 1
    }
    for (let i = 0; i < 10; i++) {
      const at = (y & 15) * 16 + (x & 15)
      points[at] = Math.min(points[at], begins + ((ends - begins) * i) / 10)
      turn += (random() - 0.5) * 1.3
      x += Math.cos(turn)
      y += Math.sin(turn)
      if (x < 0 || y < 0 || x > 15.9 || y > 15.9) break
    }
  }
  return points
}

export class Aim {
  constructor(gl) {
    this.gl = gl
    this.edges = program(gl, edges, line, 'low', 'high', 'night')
    this.faces = program(gl, faces, cracked, 'low', 'high', 'cracks', 'done')
    this.none = gl.createVertexArray()
    gl.activeTexture(gl.TEXTURE3)
    gl.bindTexture(gl.TEXTURE_2D, gl.createTexture())
    gl.texStorage2D(gl.TEXTURE_2D, 1, gl.R8, 16, 16)
    gl.texSubImage2D(gl.TEXTURE_2D, 0, 0, 0, 16, 16, gl.RED, gl.UNSIGNED_BYTE, cracks())
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.NEAREST)
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, gl.NEAREST)
    gl.activeTexture(gl.TEXTURE0)
    gl.useProgram(this.faces.program)
    gl.uniform1i(this.faces.cracks, 3)
    on('holds', ({ light }) => (this.light = light))
    on('me', ({ at, digs }) => {
      const what = digs && at && at.join()
      if (what !== this.digs) {
        this.digs = what
        this.since = performance.now()
      }
    })
  }
  since = 0
  light = 15 // around one's eye, as quads have it

  draw({ at, boxes, digs }, eye) {
    if (!at || !boxes) return
    const { gl } = this
    gl.bindVertexArray(this.none)
    if (digs) {
      gl.useProgram(this.faces.program)
      gl.uniform1f(this.faces.done, Math.min(0.97, 0.08 + (0.9 * (performance.now() - this.since)) / 1000 / digs))
      for (let i = 0; i < boxes.length; i++) this.box(this.faces, at, boxes[i], eye, 36)
    }
    // A black line is none in the dark.
    const bright = Math.max(((this.light & 15) / 15) ** 1.5 * frame[Frame.light + 1], (this.light >> 4) / 15)
    gl.useProgram(this.edges.program)
    gl.uniform1f(this.edges.night, bright < 0.35 ? 1 : 0)
    for (let i = 0; i < boxes.length; i++) this.box(this.edges, at, boxes[i], eye, 72)
  }
  box(shader, at, b, eye, count) {
    const { gl } = this
    const x = at[0] - eye[0]
    const y = at[1] - eye[1]
    const z = at[2] - eye[2]
    gl.uniform3f(shader.low, x + b[0] - 0.002, y + b[1] - 0.002, z + b[2] - 0.002)
    gl.uniform3f(shader.high, x + b[3] + 0.002, y + b[4] + 0.002, z + b[5] + 0.002)
    gl.drawArrays(gl.TRIANGLES, 0, count)
  }
}
