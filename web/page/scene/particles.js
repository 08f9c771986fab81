// Smoke, sparks, drops and pieces, as the game asks for them.
import { program } from './frame.js'
import { on } from '../line.js'

const MOST = 1200
const NUMBERS = 8 // of each in the buffer: place, size, picture, part of it, light, how much one sees of it
const vertex = `
layout(location=0) in vec4 at; layout(location=1) in vec4 look;
out vec2 uv; flat out vec3 tile; flat out vec4 lit;
void main() {
  vec2 corner = vec2(gl_VertexID & 1, gl_VertexID >> 1);
  vec3 right = normalize(vec3(eye[0][0], eye[1][0], eye[2][0])), up = normalize(vec3(eye[0][1], eye[1][1], eye[2][1]));
  vec2 off = (corner - 0.5) * at.w * min(1.0, length(at.xyz) / 1.5);  // none hides the view, however near it is
  uint number = uint(look.x), part = uint(look.y), l = uint(look.z);
  uv = vec2(corner.x, 1.0 - corner.y);
  if (part > 0u) uv = (vec2(float(part - 1u & 3u), float(part - 1u >> 2)) + uv) / 4.0;
  tile = vec3(float(number & 15u), float(number >> 4 & 15u), float(number >> 8));
  vec2 level = vec2(float(l & 15u), float(l >> 4)) / 15.0;
  vec3 fromSky = pow(level.x, 1.5) * light.rgb, fromLamps = byLamps(level.y);
  lit = vec4(l == 255u ? vec3(1) : 1.0 - (1.0 - fromSky) * (1.0 - min(fromLamps, 1.0)) + lamps.w, look.w);
  vec3 place = at.xyz + right * off.x + up * off.y;
  gl_Position = eye * vec4(place * max(0.5, 1.0 - 0.1 / length(at.xyz)), 1);  // a little nearer, so that no wall cuts it
}`
const fragment = `
in vec2 uv; flat in vec3 tile; flat in vec4 lit; out vec4 colour;
uniform sampler2DArray pictures;
void main() {
  vec4 c = textureLod(pictures, vec3((tile.xy + clamp(uv, 0.002, 0.998)) / 16.0, tile.z), 0.0);
  if (c.a < 0.05) discard;
  colour = c * lit;
}`

const between = (low, high) => low + (high - low) * Math.random()

export class Particles {
  constructor(gl, pictures, bodies) {
    this.gl = gl
    this.pictures = pictures
    this.bodies = bodies
    this.shader = program(gl, vertex, fragment)
    this.vao = gl.createVertexArray()
    this.buffer = gl.createBuffer()
    gl.bindVertexArray(this.vao)
    gl.bindBuffer(gl.ARRAY_BUFFER, this.buffer)
    gl.bufferData(gl.ARRAY_BUFFER, this.shown.byteLength, gl.DYNAMIC_DRAW)
    for (let i = 0; i < 2; i++) {
      gl.enableVertexAttribArray(i)
      gl.vertexAttribPointer(i, 4, gl.FLOAT, false, 32, i * 16)
      gl.vertexAttribDivisor(i, 1)
    }
    on('welcome', () => (this.spawners = []))
    on('particles', told => this.begin(told))
    on('particles_stop', id => (this.spawners = this.spawners.filter(spawner => spawner.id !== id)))
  }
  spawners = []
  all = Array.from({ length: MOST }, () => ({
    x: 0,
    y: 0,
    z: 0,
    vx: 0,
    vy: 0,
    vz: 0,
    ax: 0,
    ay: 0,
    az: 0,
    age: 0,
    life: 1,
    size: 0,
    part: 0,
    from: null,
  }))
  count = 0
  shown = new Float32Array(MOST * NUMBERS)

  begin(told) {
    const isEndless = told.id && !told.time
    if (document.hidden && !isEndless) return // it would all come at once when somebody looks again
    told.left = told.amount
    told.age = 0
    if (told.time || told.id) return this.spawners.push(told)
    for (let i = 0; i < told.amount; i++) this.add(told)
  }
  add(from) {
    if (this.count === MOST) return
    const p = this.all[this.count++]
    const { pos, velocity: v, acceleration: a, life, size } = from
    const body = from.on && this.bodies.all?.get(from.on)
    const on = body?.at
    p.x = between(pos[0], pos[3]) + (on ? on[0] : 0)
    p.y = between(pos[1], pos[4]) + (on ? on[1] : 0)
    p.z = between(pos[2], pos[5]) + (on ? on[2] : 0)
    if (from.mouth && body?.mouth) [p.x, p.y, p.z] = body.mouth
    p.vx = between(v[0], v[3])
    p.vy = between(v[1], v[4])
    p.vz = between(v[2], v[5])
    p.ax = between(a[0], a[3])
    p.ay = between(a[1], a[4])
    p.az = between(a[2], a[5])
    p.age = 0
    p.life = between(life[0], life[1])
    p.size = between(size[0], size[1]) / 10 || between(0.07, 0.15)
    p.part = from.piece ? 1 + Math.floor(Math.random() * 16) : 0
    p.from = from
  }
  /// Each spawner makes its amount within its time; an endless one makes it every second.
  spawn(seconds) {
    for (let i = this.spawners.length; i--;) {
      const spawner = this.spawners[i]
      const time = spawner.time || 1
      spawner.age += seconds
      const due = Math.min(spawner.amount, (spawner.amount * spawner.age) / time)
      for (; spawner.amount - spawner.left < Math.floor(due); spawner.left--) this.add(spawner)
      if (spawner.age < time) continue
      if (spawner.time) this.spawners.splice(i, 1)
      else {
        spawner.age -= time
        spawner.left = spawner.amount
      }
    }
  }
  draw(eye, seconds) {
    this.spawn(seconds)
    if (!this.count) return
    const { gl, all, shown } = this
    for (let i = 0; i < this.count; i++) {
      const p = all[i]
      const { from } = p
      p.age += seconds
      if (p.age > p.life || (from.ends && p.y < from.ground)) {
        all[i--] = all[--this.count]
        all[this.count] = p
        continue
      }
      p.vx += p.ax * seconds
      p.vy += p.ay * seconds
      p.vz += p.az * seconds
      p.x += p.vx * seconds
      p.y += p.vy * seconds
      p.z += p.vz * seconds
      if (from.ground !== undefined && !from.ends && p.y < from.ground + p.size / 2 && p.vy < 0) {
        p.y = from.ground + p.size / 2
        p.vx = p.vy = p.vz = 0
      }
      const at = i * NUMBERS
      const age = p.age / p.life
      shown[at] = p.x - eye[0]
      shown[at + 1] = p.y - eye[1]
      shown[at + 2] = p.z - eye[2]
      shown[at + 3] = p.size * (from.ages ? 0.3 + 1.3 * age : 1)
      shown[at + 4] = from.ages
        ? from.ages[Math.floor(age * from.ages.length)]
        : from.picture + (from.turn ? Math.floor((p.age / from.turn) * 8) % 8 : 0)
      shown[at + 5] = p.part
      shown[at + 6] = from.light
      shown[at + 7] = Math.min(1, (1 - age) * 3)
    }
    if (!this.count) return
    gl.useProgram(this.shader.program)
    gl.bindTexture(gl.TEXTURE_2D_ARRAY, this.pictures.texture)
    gl.bindVertexArray(this.vao)
    gl.bindBuffer(gl.ARRAY_BUFFER, this.buffer)
    gl.bufferSubData(gl.ARRAY_BUFFER, 0, shown, 0, this.count * NUMBERS)
    gl.drawArraysInstanced(gl.TRIANGLE_STRIP, 0, 4, this.count)
  }
}
