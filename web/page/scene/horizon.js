// Far land, as one sees it from hills: its surface alone, in steps of a few nodes. Where the land itself is, it is hidden.
import { program } from './frame.js'
import { byTouch } from '../hands/hands.js'
import { on, onPacket, Packet, say } from '../line.js'

const SIDE = 80, PARTS = 5, PART = 16  // nodes along the edge of a square; parts along it, and nodes along theirs
const SIZE = 12                        // bytes of a corner
const SKIRT = 3, CLIFF = 40            // nodes that a side goes down where other land may lie lower than is told here
const [NEAR, FARTHEST] = byTouch ? [4, 240] : [20, 480]  // blocks that are seen as they are, and nodes; phones have less to spare
const LOADED = 400, CLOSE = 64         // nodes; beyond and within which nobody need look whether land is there
const PATIENCE = 0.15                  // of a frame's time, to build squares

const vertex = `
layout(location=0) in vec4 at; layout(location=1) in vec4 colour;
uniform vec3 origin;
out vec3 tint, lit, seen; out vec4 haze; flat out float wet;
const vec3 ways[5] = vec3[](vec3(1, 0, 0), vec3(0, 0, 1), vec3(0, 1, 0), vec3(-1, 0, 0), vec3(0, 0, -1));
void main() {
  vec3 n = ways[int(at.w)];
  float side = facing(n);
  seen = origin + at.xyz * 0.5;
  lit = min(light.rgb * (side + sun.w * dot(n, sun.xyz)), 1.0) + lamps.w * side;
  tint = colour.rgb * lit * patches(seen.xz + place.xz) * (1.0 - 0.24 * place.w * n.y), wet = colour.a;
  float far = length(seen);
  haze = vec4(air(seen / far), hazeAt(far));
  gl_Position = eye * vec4(seen, 1);
}`
const fragment = `
in vec3 tint, lit, seen; in vec4 haze; flat in float wet; out vec4 colour;
void main() {
  if (length(seen) > fog.y) discard;  // a hill that is lost in the haze hides no clouds
  colour = vec4(mix(tint, haze.rgb, haze.a), 1);
  if (wet == 0.0) return;
  // The sea goes on for so long that its corners don't tell of it.
  float far = length(seen);
  vec3 dir = seen / far, back = vec3(dir.x, abs(dir.y), dir.z);
  vec3 c = mix(tint, air(back) * max(max(lit.r, lit.g), lit.b), 0.75 * pow(1.0 - back.y, 3.0));
  c += glow.rgb * light.rgb * 0.4 * pow(max(0.0, dot(back, sun.xyz)), 120.0);
  colour.rgb = mix(c, air(dir), hazeAt(far));
}`

let room = new Int16Array(1 << 18), bytes = new Uint8Array(room.buffer)
/// The corners of a square's quads as the card takes them: those that look east, north, up, west and south. `ends` tells
/// how many quads there are up to each of these. None but the sea's is longer than a part: their corners tell how hazy it is.
const build = ({ cells, kinds, heights, trees, numbers, hidden }) => {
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
      room[at] = (x + right * rightX) * step * 2 - 1, room[at + 1] = (y + up * upY) * 2 - 1, room[at + 2] = (z + right * rightZ + up * upZ) * step * 2 - 1, room[at + 3] = way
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
        const piece = (low, top, ...colours) => quad(dx ? line + (dx > 0) : start, low, dx ? start : line + (dz > 0), dx ? 0 : wide, dx ? wide : 0, top - low, 0, way, ...colours)
        // In nooks it is darker, and most of all below leaves.
        if (tree) piece(foot, top, kind + 4, kind + 4, 0.5)
        if (!tree || foot > low) piece(low, tree ? foot : top, kind + (tree || top - low > 4 ? 8 : 4), kind + (tree ? 8 : 4), 0.7)
      }
      from = i, last = now
    }
    ends.push(count)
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
      quad(x, high, z, wide, 0, 0, deep, 2, kind * 12, kind * 12, 1)
    }
    ends.push(count)
  }
  sides(0, 1, 0), sides(1, 0, 1), tops(), sides(3, -1, 0), sides(4, 0, -1)
  return { corners: bytes.subarray(0, count * 4 * SIZE), ends }
}

export class Horizon {
  constructor(gl, quads) {
    this.gl = gl, this.quads = quads
    this.shader = program(gl, vertex, fragment, 'origin')
    on('welcome', () => {
      for (const key of this.squares.keys()) this.drop(key)
      say({ near: NEAR, far: FARTHEST })
    })
    onPacket(Packet.horizon, data => this.set(data))
  }
  squares = new Map()
  near = []            // the same, nearest first
  changed = new Set()  // squares to be built
  stale = false        // others have come or gone since `sort`
  reach = 0            // how far one sees in all directions
  at = new Float32Array(3)

  set(data) {
    const [, x, z, cells, count] = new Int32Array(data, 0, 5), key = `${x},${z}`
    if (!cells) return this.drop(key)
    const kinds = new Uint8Array(data, 20, count * 12), heights = new Uint8Array(data, 20 + count * 12, cells * cells), trees = new Uint8Array(data, 20 + count * 12 + cells * cells, cells * cells), numbers = new Uint8Array(data, 20 + count * 12 + 2 * cells * cells)
    const square = this.squares.get(key) ?? { x, z, hidden: new Uint8Array(PARTS * PARTS), levels: new Uint8Array(PARTS * PARTS * 2), ends: null }
    Object.assign(square, { cells, kinds, heights, trees, numbers, high: Math.max(...heights) })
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
    const away = (x, z, side) => Math.hypot(x + side / 2 - eye[0], z + side / 2 - eye[2]), reaches = new Float64Array(8)
    this.near = [...this.squares.values()].sort((a, b) => away(a.x, a.z, SIDE) - away(b.x, b.z, SIDE))
    for (const square of this.near) {
      const { levels, hidden } = square, far = away(square.x, square.z, SIDE)
      reaches[(Math.atan2(square.z + SIDE / 2 - eye[2], square.x + SIDE / 2 - eye[0]) / Math.PI * 4 + 8.5 | 0) % 8] = far
      if (far > LOADED && !hidden.includes(1)) continue
      for (let part = 0; part < PARTS * PARTS; part++) {
        const x = square.x + part % PARTS * PART, z = square.z + (part / PARTS | 0) * PART, low = levels[part * 2], high = levels[part * 2 + 1]
        let there = 0
        for (let level = low; level <= high; level++) there += blocks.has(`${x / PART},${level},${z / PART}`)
        const now = there > high - low || there && away(x, z, PART) < CLOSE ? 1 : there ? hidden[part] : 0
        if (hidden[part] !== now) hidden[part] = now, this.changed.add(square)
      }
    }
    this.reach = Math.min(FARTHEST, ...reaches)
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
    this.quads.makeOrder(ends[4])
    gl.bindBuffer(gl.ARRAY_BUFFER, square.buffer)
    gl.bufferData(gl.ARRAY_BUFFER, corners, gl.STATIC_DRAW)
    square.ends = ends
  }
  draw(eye, seconds, isSeen) {
    const { gl, shader, at, changed } = this, until = performance.now() + PATIENCE * seconds * 1000
    for (const square of changed) {
      changed.delete(square), this.build(square)
      if (performance.now() > until) break
    }
    gl.useProgram(shader.program)
    for (const { x, z, vao, ends, high } of this.near) {
      at[0] = x - eye[0], at[1] = -eye[1] - 0.2, at[2] = z - eye[2]  // a little lower than the land itself
      if (!ends || !ends[4] || !isSeen(at[0] + SIDE / 2, at[1] + high / 2, at[2] + SIDE / 2, SIDE / 2, high / 2)) continue
      // From the first side that may look at the eye to the last one.
      const from = at[0] < 0 ? 0 : ends[at[2] < 0 ? 0 : 1], to = ends[at[2] > -SIDE ? 4 : at[0] > -SIDE ? 3 : 2]
      gl.uniform3fv(shader.origin, at)
      gl.bindVertexArray(vao)
      gl.drawElements(gl.TRIANGLES, (to - from) * 6, gl.UNSIGNED_INT, from * 24)
    }
  }
}
