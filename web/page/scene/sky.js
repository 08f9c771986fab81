// The sky by the hour and the weather, and the light that it gives.
import { frame, Frame, program } from './frame.js'
import { on } from '../line.js'

const ISLANDS = 600 // above this height only islands are left, and clouds below them

/// By the hours from midnight, as a part of the day: zenith, horizon, the glow around a low sun and how much of it
/// there is, light. Evenings are mornings backwards.
const hours = [
  [0.17, [0.03, 0.045, 0.12], [0.07, 0.1, 0.19], [0.1, 0.12, 0.2, 0.0], [0.23, 0.275, 0.43]],
  [0.2, [0.1, 0.125, 0.3], [0.36, 0.29, 0.43], [0.9, 0.42, 0.32, 0.6], [0.33, 0.32, 0.47]],
  [0.232, [0.25, 0.36, 0.64], [0.8, 0.62, 0.6], [1.0, 0.6, 0.32, 0.9], [0.68, 0.58, 0.58]],
  [0.27, [0.29, 0.5, 0.82], [0.79, 0.82, 0.84], [1.0, 0.84, 0.58, 0.6], [0.96, 0.89, 0.79]],
  [0.34, [0.25, 0.49, 0.86], [0.68, 0.83, 0.95], [1.0, 0.96, 0.86, 0.15], [1.0, 0.985, 0.95]],
].map(([at, ...colours]) => [at, new Float32Array(colours.flat())])

const vertex = `
out vec3 dir;
void main() {
  vec2 at = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 4.0 - 1.0;
  vec3 right = vec3(eye[0][0], eye[1][0], eye[2][0]), up = vec3(eye[0][1], eye[1][1], eye[2][1]), ahead = vec3(eye[0][3], eye[1][3], eye[2][3]);
  dir = ahead + right * at.x / dot(right, right) + up * at.y / dot(up, up);
  gl_Position = vec4(at, 1, 1);
}`
/// For whatever may be above clouds, or below: their colour where one looks, and how much they hide.
export const cloudy = `
uniform sampler2D cover; uniform vec4 clouds;  // where they have drifted to, how dense, how thick
uniform vec3 above;                            // how high they are over the eye; how many stars one sees; their turn
vec4 cloudAt(vec3 d) {
  if (d.y * above.x <= 0.0 || clouds.z <= 0.0) return vec4(0);
  float far = above.x / d.y, fades = smoothstep(1900.0, 500.0, far);
  if (fades <= 0.0) return vec4(0);
  // From cell to cell, from their lower side upwards: whoever looks past an edge sees the side of a cloud.
  vec2 from = (d.xz * far + place.xz + clouds.xy) / 14.0, way = d.xz * clouds.w / abs(d.y) / 14.0, next;
  float at = 0.0, shade = above.x < 0.0 ? 0.98 : 0.84 - 0.004 * clouds.w;
  for (int i = 0; i < 9 && at < 1.0; i++) {
    vec2 cell = floor(from + way * (at + 1e-4));
    if (texelFetch(cover, ivec2(cell) & 127, 0).r < clouds.z) return vec4(mix(light.rgb, horizon.rgb, 0.35) * shade + glow.rgb * glow.w * 0.12, fades * 0.94);
    next = (cell + step(0.0, way) - from) / way;
    at = min(next.x, next.y), shade = next.x < next.y ? 0.98 : 0.93;
  }
  return vec4(0);
}`
const fragment =
  cloudy +
  `
in vec3 dir; out vec4 colour;
/// Points of a square picture in the sky, from -1 to 1; far outside of it elsewhere.
vec2 square(vec3 d, vec3 at, float size) {
  vec3 side = vec3(0, 0, 1), over = cross(at, side);
  return dot(d, at) > 0.0 ? vec2(dot(d, side) - at.z, dot(d, over)) / size : vec2(9);
}
void main() {
  vec3 d = normalize(dir), c = air(d);
  if (murk.w > 0.0) { colour = vec4(c, 1); return; }
  if (above.y > 0.0) {
    float s = sin(above.z), k = cos(above.z);
    vec3 at = vec3(d.x * k + d.y * s, d.y * k - d.x * s, d.z) * 80.0, cell = floor(at);
    float chance = fract(sin(dot(cell, vec3(12.99, 78.23, 37.72))) * 43758.55);
    vec3 off = at - cell - 0.5;
    if (chance > 0.985) c += above.y * (chance - 0.98) * 46.0 * step(max(max(abs(off.x), abs(off.y)), abs(off.z)), 0.2) * vec3(0.85, 0.92, 1) * smoothstep(0.0, 0.3, d.y);
  }
  vec2 at = square(d, sun.xyz, 0.055);
  float away = max(abs(at.x), abs(at.y));
  float towards = max(0.0, dot(d, sun.xyz)), high = smoothstep(-0.12, 0.05, sun.y);
  c += glow.rgb * high * (0.28 * pow(towards, 60.0) + 0.12 * pow(towards, 9.0));
  if (away < 1.0) c = mix(c, vec3(1.0, 0.97, 0.82), high);
  at = square(d, -sun.xyz, 0.045);
  if (max(abs(at.x), abs(at.y)) < 1.0 && sun.y < 0.05) {
    vec2 spot = floor(at * 4.0);
    float dark = fract(sin(dot(spot, vec2(3.7, 9.1))) * 91.7) > 0.72 ? 0.82 : 1.0;
    c = mix(c, vec3(0.86, 0.9, 0.98) * dark, smoothstep(0.05, -0.35, sun.y));  // pale in the evening's red
  }
  c += vec3(0.10, 0.13, 0.2) * smoothstep(0.0, -0.2, sun.y) * pow(max(0.0, dot(d, -sun.xyz)), 40.0);
  vec4 cloud = cloudAt(d);
  colour = vec4(mix(c, cloud.rgb, cloud.a), 1);
}`

/// Soft heaps on a field that has no edges: how much of it lies below a value is that value.
const cover = () => {
  const size = 128
  const heights = new Float32Array(size * size)
  let seed = 7
  const random = () => (seed = (seed * 16807) % 2147483647) / 2147483647
  for (const [cells, weight] of [
    [12, 1],
    [24, 0.55],
    [48, 0.3],
  ]) {
    const points = Float32Array.from({ length: cells * cells }, random)
    for (let y = 0; y < size; y++)
      for (let x = 0; x < size; x++) {
        const u = (x * cells) / size
        const v = (y * cells) / size
        const i = Math.floor(u)
        const j = Math.floor(v)
        const fu = (u - i) ** 2 * (3 - 2 * (u - i))
        const fv = (v - j) ** 2 * (3 - 2 * (v - j))
        const at = (a, b) => points[(b % cells) * cells + (a % cells)]
        heights[y * size + x] +=
          weight *
          ((at(i, j) * (1 - fu) + at(i + 1, j) * fu) * (1 - fv) +
            (at(i, j + 1) * (1 - fu) + at(i + 1, j + 1) * fu) * fv)
      }
  }
  const order = [...heights.keys()].sort((a, b) => heights[a] - heights[b])
  const ranks = new Uint8Array(size * size)
  order.forEach((at, rank) => (ranks[at] = (rank * 256) / order.length))
  return ranks
}

const set = (at, from, first, grey = 0, greyed = 1) => {
  const mean = ((from[first] + from[first + 1] + from[first + 2]) / 3) * greyed
  // slate, not mud
  for (let i = 0; i < 3; i++) frame[at + i] = from[first + i] * (1 - grey) + mean * (0.94 + 0.07 * i) * grey
}

export class Sky {
  constructor(gl) {
    this.gl = gl
    this.shader = program(gl, vertex, fragment, 'cover', 'clouds', 'above')
    this.none = gl.createVertexArray()
    this.texture = gl.createTexture()
    gl.activeTexture(gl.TEXTURE1)
    gl.bindTexture(gl.TEXTURE_2D, this.texture)
    gl.texStorage2D(gl.TEXTURE_2D, 1, gl.R8, 128, 128)
    gl.texSubImage2D(gl.TEXTURE_2D, 0, 0, 0, 128, 128, gl.RED, gl.UNSIGNED_BYTE, cover())
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.NEAREST)
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, gl.NEAREST)
    gl.activeTexture(gl.TEXTURE0)
    on('sky', told => Object.assign(this.told, told))
  }
  /// As the game says: clouds that drift, how dense and how thick; how strong shadows are; what liquid is around the eye.
  // murk: red, green, blue, how thick
  told = { density: 0.4, thickness: 12, speed: [0, -2], shadows: 0.33, murk: null, deep: false }
  now = new Float32Array(13)
  drift = new Float64Array(2)
  deep = 0
  rain = 0
  closed = 0
  density = 0.4
  time = -1

  /// The game tells the time now and then; in between it goes on evenly. Answers how far it is from midnight, and fills in
  /// the colours of that hour.
  pass(time, seconds) {
    let behind = time - this.time
    behind -= Math.round(behind)
    this.time = Math.abs(behind) > 0.02 || this.time < 0 ? time : (this.time + behind * Math.min(1, seconds) + 1) % 1
    const from = this.time < 0.5 ? this.time : 1 - this.time
    let next = 1
    while (next < hours.length - 1 && from > hours[next][0]) next++
    const [start, before] = hours[next - 1]
    const [end, after] = hours[next]
    const part = Math.max(0, Math.min(1, (from - start) / (end - start)))
    for (let i = 0; i < 13; i++) this.now[i] = before[i] + (after[i] - before[i]) * part
    return from
  }
  /// Clouds, rain and caves come and go softly.
  change(seconds) {
    const { told } = this
    this.density += (told.density - this.density) * Math.min(1, seconds * 0.3)
    for (let i = 0; i < 2; i++) this.drift[i] = (this.drift[i] - told.speed[i] * seconds) % 1792
    this.rain += ((told.rain ?? 0) - this.rain) * Math.min(1, seconds * 0.5)
    this.closed = Math.min(1, this.rain * 5)
    this.deep += ((told.deep ? 1 : 0) - this.deep) * Math.min(1, seconds * 3)
  }
  /// Fills in what the frame tells of the sky. `high`: the eye's height.
  look(time, seconds, high) {
    const from = this.pass(time, seconds)
    this.change(seconds)
    const { told, now, closed } = this
    // Under a closed cover colours are pale, and when it rains it is darker.
    const grey = Math.max(0, (this.density - 0.45) * 1.3, closed * 0.88)
    frame[Frame.place + 3] = told.snow ? 0 : closed
    for (let i = 0; i < 6; i++) now[i] *= 1 - 0.97 * this.deep // far away in a cave it is dark
    set(Frame.zenith, now, 0, grey, 1.1 - 0.25 * closed)
    set(Frame.horizon, now, 3, grey, 0.92 - 0.1 * closed)
    set(Frame.glow, now, 6)
    frame[Frame.glow + 3] = now[9] * (1 - grey) * (1 - this.deep)
    set(Frame.light, now, 10, grey * 0.5, 0.86)
    for (let i = 0; i < 3; i++) frame[Frame.light + i] *= 1 - (told.snow ? 0.05 : 0.2) * closed
    // A closed cover reaches down to the edge of the land, by night too.
    for (let i = 0; i < 3; i++)
      frame[Frame.horizon + i] += 0.8 * closed * (0.55 * frame[Frame.light + i] - 0.71 * frame[Frame.horizon + i])
    const angle = (this.time - 0.25) * 2 * Math.PI
    const tilt = 0.35
    frame[Frame.sun] = Math.cos(angle)
    frame[Frame.sun + 1] = Math.sin(angle) * Math.cos(tilt)
    frame[Frame.sun + 2] = -Math.sin(angle) * Math.sin(tilt)
    frame[Frame.sun + 3] = from > 0.2 ? 0.05 + 0.12 * told.shadows : 0.03
    frame[Frame.lamps] = 1.32
    frame[Frame.lamps + 1] = 1.19
    frame[Frame.lamps + 2] = 1.02
    // Around islands in the sky all is bright, below as above.
    frame[Frame.lamps + 3] = 0.085 + (high > ISLANDS ? 0.27 * frame[Frame.light + 1] : 0)
    this.dive(told.murk)
    this.stars = Math.max(0, Math.min(1, (0.215 - from) / 0.04)) * (1 - grey)
  }
  /// Into a liquid, or out of it.
  dive(murk) {
    frame[Frame.murk + 3] = murk ? 60 * (1 - murk[3] / 255) ** 2 : 0
    if (!murk) return
    const glows = murk[0] > 200 ? 1 : 0 // lava
    const day = murk[4]
    for (let i = 0; i < 3; i++)
      frame[Frame.murk + i] = (murk[i] / 255) * (glows || 0.15 + 1.2 * day * frame[Frame.light + i])
    frame[Frame.lamps + 3] += 0.42 * day * frame[Frame.light + 1] // water spreads what light there is
  }
  /// From a cave one sees no land but what is near.
  hidesLand() {
    return this.told.deep
  }
  /// To a shader that knows `cloudy`.
  tellClouds({ cover, clouds, above }, high) {
    this.gl.uniform1i(cover, 1)
    this.gl.uniform4f(clouds, this.drift[0], this.drift[1], this.density + 0.5 * this.closed, this.told.thickness)
    this.gl.uniform3f(above, (high > ISLANDS ? 960 : 130) - high, this.stars, this.time * 2 * Math.PI)
  }
  /// Where nothing else is.
  draw(high) {
    const { gl, shader } = this
    gl.useProgram(shader.program)
    gl.bindVertexArray(this.none)
    this.tellClouds(shader, high)
    gl.drawArrays(gl.TRIANGLES, 0, 3)
  }
}
