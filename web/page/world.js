// Draws what the game sends: quads, in blocks and on bodies.
import { onPacket, Packet } from './line.js'
import { Pictures } from './pictures.js'

const QUAD = 32
const vertex = `#version 300 es
precision highp float;
layout(location=0) in vec3 at; layout(location=1) in vec3 right; layout(location=2) in vec3 up;
layout(location=3) in uint picture; layout(location=4) in vec4 part; layout(location=5) in uvec4 light; layout(location=6) in uvec4 look;
uniform mat4 eye; uniform vec3 origin; uniform float day, now;
out vec2 uv; flat out vec3 tile; flat out vec3 tint; out vec2 lit; out float far;
void main() {
  int corner = gl_VertexID;
  float r = float(corner & 1), u = float(corner >> 1);
  vec3 pos = origin + (at + right * r + up * u) / 512.0;
  uint number = picture, moves = look.z;
  if ((moves & 4u) != 0u) number += uint(now * 3.0) % 8u;
  if ((moves & 8u) != 0u) number += uint(now * 12.0) % 8u;
  uv = vec2(mix(part.x, part.z, r), mix(part.y, part.w, u)) / 128.0;
  tile = vec3(float(number & 15u), float(number >> 4 & 15u), float(number >> 8));
  uint c = look.x | look.y << 8;
  tint = vec3(float(c >> 11) / 31.0, float(c >> 5 & 63u) / 63.0, float(c & 31u) / 31.0);
  uint l = light[corner];
  vec3 n = normalize(abs(cross(right, up)));
  float side = (1.0 - 0.18 * n.x - 0.3 * n.z) * (1.0 - 0.22 * float(look.w >> (corner * 2) & 3u));
  lit = vec2(float(l & 15u) / 15.0 * day, float(l >> 4) / 15.0) * side;
  if ((moves & 16u) != 0u) lit = vec2(0, 1);
  gl_Position = eye * vec4(pos, 1);
  far = length(pos);
}`
const fragment = `#version 300 es
precision highp float; precision highp sampler2DArray;
in vec2 uv; flat in vec3 tile; flat in vec3 tint; in vec2 lit; in float far; out vec4 colour;
uniform sampler2DArray pictures; uniform vec3 sky; uniform float fog;
void main() {
  vec4 c = texture(pictures, vec3((tile.xy + clamp(uv, 0.002, 0.998)) / 16.0, tile.z));
  if (c.a < 0.4) discard;
  vec3 light = 0.04 + pow(lit.x, 1.5) * vec3(1) + pow(lit.y, 1.5) * vec3(1.0, 0.85, 0.6);
  colour = vec4(mix(c.rgb * tint * min(light, 1.1), sky, smoothstep(fog * 0.6, fog, far)), c.a);
}`

export class World {
  constructor(canvas) {
    this.canvas = canvas
    const gl = this.gl = canvas.getContext('webgl2', { antialias: true, preserveDrawingBuffer: true })
    this.program = gl.createProgram()
    for (const [type, text] of [[gl.VERTEX_SHADER, vertex], [gl.FRAGMENT_SHADER, fragment]]) {
      const shader = gl.createShader(type)
      gl.shaderSource(shader, text), gl.compileShader(shader)
      if (!gl.getShaderParameter(shader, gl.COMPILE_STATUS)) throw new Error(gl.getShaderInfoLog(shader))
      gl.attachShader(this.program, shader)
    }
    gl.linkProgram(this.program)
    this.at = name => gl.getUniformLocation(this.program, name)
    this.pictures = new Pictures(gl)
    this.blocks = new Map()
    onPacket(Packet.land, data => this.setBlock(data))
  }
  array(bytes) {
    const gl = this.gl
    const vao = gl.createVertexArray(), buffer = gl.createBuffer()
    gl.bindVertexArray(vao)
    gl.bindBuffer(gl.ARRAY_BUFFER, buffer)
    gl.bufferData(gl.ARRAY_BUFFER, bytes, gl.STATIC_DRAW)
    for (let i = 0; i < 7; i++) gl.enableVertexAttribArray(i), gl.vertexAttribDivisor(i, 1)
    for (let i = 0; i < 3; i++) gl.vertexAttribPointer(i, 3, gl.SHORT, false, QUAD, i * 6)
    gl.vertexAttribIPointer(3, 1, gl.UNSIGNED_SHORT, QUAD, 18)
    gl.vertexAttribPointer(4, 4, gl.UNSIGNED_BYTE, false, QUAD, 20)
    gl.vertexAttribIPointer(5, 4, gl.UNSIGNED_BYTE, QUAD, 24)
    gl.vertexAttribIPointer(6, 4, gl.UNSIGNED_BYTE, QUAD, 28)
    return { vao, buffer, count: bytes.byteLength / QUAD }
  }
  setBlock(data) {
    const [, x, y, z, ...counts] = new Int32Array(data, 0, 7)
    const key = `${x},${y},${z}`, old = this.blocks.get(key)
    for (const part of old?.parts ?? []) this.gl.deleteVertexArray(part.vao), this.gl.deleteBuffer(part.buffer)
    let from = 28
    const parts = counts.map(count => this.array(new Uint8Array(data, (from += count * QUAD) - count * QUAD, count * QUAD)))
    this.blocks.set(key, { min: [x * 16, y * 16, z * 16], parts })
  }
  draw({ shown, eye: height, yaw, pitch, time }, now) {
    const gl = this.gl, { canvas } = this
    const eye = [shown[0], shown[1] + height, shown[2]]
    const wide = canvas.clientWidth * devicePixelRatio | 0, high = canvas.clientHeight * devicePixelRatio | 0
    if (canvas.width !== wide || canvas.height !== high) canvas.width = wide, canvas.height = high
    const day = Math.max(0.06, Math.min(1, 3.2 * Math.sin(Math.PI * (time - 0.2) / 0.6)))
    const sky = [0.56 * day, 0.72 * day, 0.88 * day + 0.03], fog = 96
    gl.viewport(0, 0, wide, high)
    gl.clearColor(...sky, 1)
    gl.clear(gl.COLOR_BUFFER_BIT | gl.DEPTH_BUFFER_BIT)
    gl.enable(gl.DEPTH_TEST)
    gl.useProgram(this.program)
    gl.uniformMatrix4fv(this.at('eye'), false, look(yaw, pitch, wide / high))
    gl.uniform1f(this.at('day'), day)
    gl.uniform1f(this.at('now'), now % 3600)
    gl.uniform1f(this.at('fog'), fog)
    gl.uniform3fv(this.at('sky'), sky)
    const origin = this.at('origin')
    gl.bindTexture(gl.TEXTURE_2D_ARRAY, this.pictures.texture)
    const near = [...this.blocks.values()].map(block => ({ block, far: Math.hypot(...block.min.map((v, i) => v + 8 - eye[i])) })).sort((a, b) => a.far - b.far)
    for (const part of [0, 1, 2]) {
      part === 2 ? (gl.enable(gl.BLEND), gl.blendFunc(gl.SRC_ALPHA, gl.ONE_MINUS_SRC_ALPHA), near.reverse()) : gl.disable(gl.BLEND)
      for (const { block } of near) {
        const { vao, count } = block.parts[part]
        if (!count) continue
        gl.uniform3fv(origin, block.min.map((v, i) => v - eye[i]))
        gl.bindVertexArray(vao)
        gl.drawArraysInstanced(gl.TRIANGLE_STRIP, 0, 4, count)
      }
    }
  }
}

/// East is x, up is y, north is z; at yaw 0 one looks north.
const look = (yaw, pitch, aspect) => {
  const s = Math.sin(yaw), c = Math.cos(yaw), sp = Math.sin(pitch), cp = Math.cos(pitch)
  const ahead = [-s * cp, sp, c * cp], right = [c, 0, s], up = [s * sp, cp, -c * sp]
  const f = 1 / Math.tan(72 * Math.PI / 360), n = 0.08, z = 400
  const a = (z + n) / (z - n), b = -2 * z * n / (z - n)
  const rows = [right.map(v => v * f / aspect), up.map(v => v * f), ahead.map(v => v * a), ahead]
  const m = new Float32Array(16)
  for (let r = 0; r < 4; r++) for (let col = 0; col < 3; col++) m[col * 4 + r] = rows[r][col]
  m[14] = b
  return m
}
