// Far land, as one sees it from hills: its surface in steps of a few nodes, and what hangs in the air. Where the land itself
// is, it is hidden.
import { program } from './frame.js'
import { byTouch } from '../hands/hands.js'
import { cloudy } from './sky.js'
import { on, onPacket, Packet, say } from '../line.js'

const SIDE = 80, PARTS = 5, PART = 16  // nodes along the edge of a square; parts along it, and nodes along theirs
const SIZE = 12                        // bytes of a corner
const BELOW = 2                        // blocks that a square reaches down below its place
const SKIRT = 3, CLIFF = 40            // nodes that a side goes down where other land may lie lower than is told here
const [NEAR, FARTHEST] = byTouch ? [4, 240] : [20, 480]  // blocks that are seen as they are, and nodes; phones have less to spare
const LOADED = 400, CLOSE = 64         // nodes; beyond and within which nobody need look whether land is there
const PATIENCE = 0.15                  // of a frame's time, to build squares

const shared = `
/// Upwards the air is thin, and one sees farther.
float away(vec3 seen) { return length(vec3(seen.x, seen.y > 0.0 ? seen.y / 3.0 : seen.y, seen.z)); }`
const vertex = shared + `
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
const fragment = cloudy + shared + `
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

let room = new Int16Array(1 << 18), bytes = new Uint8Array(room.buffer)
/// The corners of a square's quads as the card takes them: those that look east, north, up, west, south and down. `ends` tells
/// how many quads there are up to each of these. None but the sea's is longer than a part: their corners tell how hazy it is.
const build = ({ cells, kinds, heights, trees, numbers, hidden, hanging }) => {
  const step = SIDE / cells, across = cells / PARTS, ends = [], shown = new Uint8Array(cells * cells)
  for (let z = 0; z < cells; z++) for (let x = 0; x < cells; x++) if (!hidden[(z / across | 0) * PARTS + (x / across | 0)]) shown[z * cells + x] = heights[z * cells + x]
  let count = 0
  const quad = (x, y, z, rightX, rightZ, upY, upZ, way, lower, upper, shade) => {
    let at = count++ * SIZE * 2
    if (at + SIZE * 2 > room.length) {
      const few = room
      room = new Int16Array(few.length * 2), bytes = new Uint8Array(room.buffer)
      room.set(few)
    }
    for (let corner = 0; corner < 4; corner++, at += SIZE / 2) {
      const right = corner & 1, up = corner >> 1, from = up ? upper : lower
      room[at] = (x + right * rightX) * 2 - 1, room[at + 1] = (y + up * upY) * 2 - 1, room[at + 2] = (z + right * rightZ + up * upZ) * 2 - 1, room[at + 3] = way
      for (let i = 0; i < 4; i++) bytes[at * 2 + 8 + i] = up ? kinds[from + i] : kinds[from + i] * shade
    }
  }
  /// The sides that look there, those that are alike in a row as one.
  const sides = (way, dx, dz) => {
    const back = dx < 0 || dz > 0  // seen from outside, `right` leads west or south
    for (let line = 0; line < cells; line++) for (let i = 0, from = 0, last = 0; i <= cells; i++) {
      const x = dx ? line : i, z = dx ? i : line, at = z * cells + x, high = i < cells ? shown[at] : 0
      let now = 0
      if (high) {
        const toX = x + dx, toZ = z + dz, beside = toZ * cells + toX, flows = kinds[numbers[at] * 12 + 3]
        let low = flows ? high : high - CLIFF
        if (toX >= 0 && toZ >= 0 && toX < cells && toZ < cells) low = shown[beside] || flows ? heights[beside] : Math.min(heights[beside] - trees[beside], high) - SKIRT  // one sees below trees that are near
        if (low < high) now = high | Math.max(0, low) << 8 | numbers[at] << 16 | trees[at] << 24
      }
      if (now === last && (now === 0 || i - from < across)) continue
      if (last) {
        const top = last & 255, low = last >> 8 & 255, kind = (last >> 16 & 255) * 12, tree = last >>> 24, foot = tree ? Math.max(low, top - tree) : low
        const start = back ? i : from, wide = back ? from - i : i - from
        const piece = (low, top, ...colours) => quad((dx ? line + (dx > 0) : start) * step, low, (dx ? start : line + (dz > 0)) * step, dx ? 0 : wide * step, dx ? wide * step : 0, top - low, 0, way, ...colours)
        // In nooks it is darker, and most of all below leaves.
        if (tree) piece(foot, top, kind + 4, kind + 4, 0.5)
        if (!tree || foot > low) piece(low, tree ? foot : top, kind + (tree || top - low > 4 ? 8 : 4), kind + (tree ? 8 : 4), 0.7)
      }
      from = i, last = now
    }
  }
  const tops = () => {
    const done = new Uint8Array(cells * cells)
    for (let at = 0; at < done.length; at++) {
      const high = shown[at], kind = numbers[at], x = at % cells, z = at / cells | 0
      if (!high || done[at]) continue
      const alike = i => shown[i] === high && numbers[i] === kind && !done[i]
      const flows = kinds[kind * 12 + 3], right = flows ? cells : Math.min(cells, x + across), far = flows ? cells : Math.min(cells, z + across)
      let wide = 1, deep = 1
      while (x + wide < right && alike(at + wide)) wide++
      more: for (; z + deep < far; deep++) for (let i = 0; i < wide; i++) if (!alike(at + deep * cells + i)) break more
      for (let i = 0; i < deep; i++) done.fill(1, at + i * cells, at + i * cells + wide)
      quad(x * step, high, z * step, wide * step, 0, 0, deep * step, 2, kind * 12, kind * 12, 1)
    }
  }
  /// What hangs in the air and looks there.
  const inTheAir = way => {
    const isLevel = way % 3 === 2, byZ = way % 3 === 0, back = way & 1  // as above, `right` leads west or south
    for (const { x, y, z, faces, hidden } of hanging) if (!hidden) for (const face of faces) if ((face >> 20 & 7) === way) {
      const wide = (face >> 12 & 15) + 1, high = (face >> 16 & 15) + 1, right = back ? -wide : wide, start = back ? wide : 0
      const colours = (face >>> 24) * 12 + (way === 2 ? 0 : isLevel ? 8 : 4)
      quad(x + (face & 15) + (way === 0) + (byZ ? 0 : start), y + (face >> 4 & 15) + (way === 2), z + (face >> 8 & 15) + (way === 1) + (byZ ? start : 0),
        byZ ? 0 : right, byZ ? right : 0, isLevel ? 0 : high, isLevel ? high : 0, face >> 23 & 1 ? way + 6 : way, colours, colours, isLevel || high > 2 ? 1 : 0.7)
    }
    ends.push(count)
  }
  sides(0, 1, 0), inTheAir(0), sides(1, 0, 1), inTheAir(1), tops(), inTheAir(2), sides(3, -1, 0), inTheAir(3), sides(4, 0, -1), inTheAir(4), inTheAir(5)
  return { corners: bytes.subarray(0, count * 4 * SIZE), ends }
}

export class Horizon {
  constructor(gl, quads) {
    this.gl = gl, this.quads = quads
    this.shader = program(gl, vertex, fragment, 'origin', 'below', 'cover', 'clouds', 'above')
    on('welcome', () => {
      for (const key of this.squares.keys()) this.drop(key)
      this.reach = 0
      say({ near: NEAR, far: FARTHEST })
    })
    on('reach', reach => this.reach = reach)
    onPacket(Packet.horizon, data => this.set(data))
  }
  squares = new Map()
  near = []            // the same, nearest first
  changed = new Set()  // squares to be built
  stale = false        // others have come or gone since `sort`
  reach = 0            // how far one sees in all directions
  at = new Float32Array(3)

  set(data) {
    const [, x, y, z, told] = new Int32Array(data, 0, 5), cells = told & 255, all = cells * cells, key = `${x},${y},${z}`
    if (!told) return this.drop(key)
    let at = 20
    const take = size => new Uint8Array(data, (at += size) - size, size)
    const kinds = take((told >> 8 & 255) * 12), heights = take(all), numbers = take(all), trees = told >> 16 ? take(all) : new Uint8Array(all), hanging = []
    let high = Math.max(0, ...heights)
    for (at = at + 3 & ~3; at < data.byteLength;) {
      const [head] = new Int32Array(data, at, 1), count = head >>> 16, level = (head >> 8 & 255) - BELOW
      hanging.push({ x: (head & 15) * PART, y: level * PART, z: (head >> 4 & 15) * PART, faces: new Int32Array(data, at + 4, count), hidden: false })
      at += 4 + count * 4, high = Math.max(high, (level + 1) * PART)
    }
    const square = this.squares.get(key) ?? { x, y, z, hidden: new Uint8Array(PARTS * PARTS), levels: new Uint8Array(PARTS * PARTS * 2), ends: null }
    Object.assign(square, { cells, kinds, heights, trees, numbers, hanging, high })
    for (let part = 0, across = cells / PARTS; part < PARTS * PARTS; part++) {
      let low = 255, high = 1
      for (let i = 0; i < across * across; i++) {
        const height = heights[((part / PARTS | 0) * across + (i / across | 0)) * cells + part % PARTS * across + i % across]
        if (height) low = Math.min(low, height), high = Math.max(high, height)
      }
      square.levels[part * 2] = low - 1 >> 4, square.levels[part * 2 + 1] = high - 1 >> 4
    }
    this.squares.set(key, square), this.changed.add(square)
    this.stale = true
  }
  drop(key) {
    const { gl, squares, changed } = this, square = squares.get(key)
    if (!square) return
    if (square.ends) gl.deleteVertexArray(square.vao), gl.deleteBuffer(square.buffer)
    squares.delete(key), changed.delete(square), this.stale = true
  }

  /// Looks what is there when something has come or gone, or the eye is in another block. `blocks` are those of the land
  /// itself, by name: they hide the parts in which all of it is there, until all of that has gone.
  sort(blocks, eye) {
    this.stale = false
    const away = (x, z, side) => Math.hypot(x + side / 2 - eye[0], z + side / 2 - eye[2])
    this.near = [...this.squares.values()].sort((a, b) => away(a.x, a.z, SIDE) - away(b.x, b.z, SIDE))
    for (const square of this.near) {
      const { levels, hidden, hanging } = square
      for (const piece of hanging) {
        const now = blocks.has(`${(square.x + piece.x) / PART},${(square.y + piece.y) / PART},${(square.z + piece.z) / PART}`)
        if (piece.hidden !== now) piece.hidden = now, this.changed.add(square)
      }
      if (!square.cells || away(square.x, square.z, SIDE) > LOADED && !hidden.includes(1)) continue
      for (let part = 0; part < PARTS * PARTS; part++) {
        const x = square.x + part % PARTS * PART, z = square.z + (part / PARTS | 0) * PART, low = levels[part * 2], high = levels[part * 2 + 1]
        let there = 0
        for (let level = low; level <= high; level++) there += blocks.has(`${x / PART},${level},${z / PART}`)
        const now = there > high - low || there && away(x, z, PART) < CLOSE ? 1 : there ? hidden[part] : 0
        if (hidden[part] !== now) hidden[part] = now, this.changed.add(square)
      }
    }
  }

  build(square) {
    const { gl } = this, { corners, ends } = build(square)
    if (!square.ends) {
      square.buffer = gl.createBuffer(), square.vao = gl.createVertexArray()
      gl.bindVertexArray(square.vao)
      gl.bindBuffer(gl.ARRAY_BUFFER, square.buffer)
      gl.bindBuffer(gl.ELEMENT_ARRAY_BUFFER, this.quads.order)
      gl.enableVertexAttribArray(0), gl.vertexAttribPointer(0, 4, gl.SHORT, false, SIZE, 0)
      gl.enableVertexAttribArray(1), gl.vertexAttribPointer(1, 4, gl.UNSIGNED_BYTE, true, SIZE, 8)
    }
    this.quads.makeOrder(ends[5])
    gl.bindBuffer(gl.ARRAY_BUFFER, square.buffer)
    gl.bufferData(gl.ARRAY_BUFFER, corners, gl.STATIC_DRAW)
    square.ends = ends
  }
  draw(eye, seconds, sky, isSeen) {
    const { gl, shader, at, changed } = this, until = performance.now() + PATIENCE * seconds * 1000
    for (const square of changed) {
      changed.delete(square), this.build(square)
      if (performance.now() > until) break
    }
    gl.useProgram(shader.program)
    sky.tellClouds(shader, eye[1])
    for (const { x, y, z, vao, ends, high } of this.near) {
      at[0] = x - eye[0], at[1] = y - eye[1] - 0.2, at[2] = z - eye[2]  // a little lower than the land itself
      if (!ends || !ends[5] || !isSeen(at[0] + SIDE / 2, at[1] + high / 2, at[2] + SIDE / 2, SIDE / 2, high / 2)) continue
      // From the first side that may look at the eye to the last one.
      const from = at[0] < 0 ? 0 : ends[at[2] < 0 ? 0 : 1], to = ends[ends[5] > ends[4] && at[1] + high > 0 ? 5 : at[2] > -SIDE ? 4 : at[0] > -SIDE ? 3 : 2]
      gl.uniform3fv(shader.origin, at)
      gl.uniform1f(shader.below, y ? 0.35 : 0.75)  // islands are wide
      gl.bindVertexArray(vao)
      gl.drawElements(gl.TRIANGLES, (to - from) * 6, gl.UNSIGNED_INT, from * 24)
    }
  }
}
