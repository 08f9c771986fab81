// A square of far land: what horizon.cpp tells of it, and the quads that one sees.

export const SIDE = 80
export const PARTS = 5
export const PART = 16 // nodes along the edge of a square; parts along it, and nodes along theirs
export const CORNER = 12 // bytes of a quad's corner
const BELOW = 2 // blocks that a square reaches down below its place
const SKIRT = 3
const CLIFF = 40 // nodes that a side goes down where other land may lie lower than is told here
const EAST = [1, 0, 0, -1, 0, 0]
const NORTH = [0, 1, 0, 0, -1, 0] // where the six sides look: east, north, up, west, south, down

/// Its surface in cells: how high each is, which of `kinds` it is, and how much of its height is a tree. Of each kind there
/// are three colours of 4 bytes: from above, from the side and below. `levels`: the lowest and the highest block of each part.
export const unpack = data => {
  const [told] = new Int32Array(data, 16, 1)
  const cells = told & 255
  const all = cells * cells
  let at = 20
  const take = size => new Uint8Array(data, (at += size) - size, size)
  const kinds = take(((told >> 8) & 255) * 12)
  const heights = take(all)
  const numbers = take(all)
  const trees = told >> 16 ? take(all) : new Uint8Array(all)
  const hanging = []
  const levels = new Uint8Array(PARTS * PARTS * 2)
  let high = Math.max(0, ...heights)
  for (at = (at + 3) & ~3; at < data.byteLength;) {
    const [head] = new Int32Array(data, at, 1)
    const count = head >>> 16
    const level = ((head >> 8) & 255) - BELOW
    hanging.push({
      x: (head & 15) * PART,
      y: level * PART,
      z: ((head >> 4) & 15) * PART,
      faces: new Int32Array(data, at + 4, count),
      hidden: false,
    })
    at += 4 + count * 4
    high = Math.max(high, (level + 1) * PART)
  }
  for (let part = 0, across = cells / PARTS; part < PARTS * PARTS; part++) {
    let low = 255
    let high = 1
    for (let i = 0; i < across * across; i++) {
      const height =
        heights[(((part / PARTS) | 0) * across + ((i / across) | 0)) * cells + (part % PARTS) * across + (i % across)]
      if (height) {
        low = Math.min(low, height)
        high = Math.max(high, height)
      }
    }
    levels[part * 2] = (low - 1) >> 4
    levels[part * 2 + 1] = (high - 1) >> 4
  }
  return { cells, kinds, heights, numbers, trees, hanging, high, levels }
}

let room = new Int16Array(1 << 18)
let bytes = new Uint8Array(room.buffer)
/// The corners of a square's quads as the card takes them, side by side. `ends` tells how many quads there are up to the end
/// of each. None but the sea's is longer than a part: their corners tell how hazy it is.
export const build = ({ cells, kinds, heights, trees, numbers, hidden, hanging }) => {
  const step = SIDE / cells
  const across = cells / PARTS
  const shown = new Uint8Array(cells * cells)
  for (let z = 0; z < cells; z++)
    for (let x = 0; x < cells; x++)
      if (!hidden[((z / across) | 0) * PARTS + ((x / across) | 0)]) shown[z * cells + x] = heights[z * cells + x]
  let count = 0
  /// `lower` and `upper` are places of colours in `kinds`.
  const quad = (x, y, z, rightX, rightZ, upY, upZ, way, lower, upper, shade) => {
    let at = count++ * CORNER * 2
    if (at + CORNER * 2 > room.length) {
      const few = room
      room = new Int16Array(few.length * 2)
      bytes = new Uint8Array(room.buffer)
      room.set(few)
    }
    for (let corner = 0; corner < 4; corner++, at += CORNER / 2) {
      const right = corner & 1
      const up = corner >> 1
      const from = up ? upper : lower
      room[at] = (x + right * rightX) * 2 - 1
      room[at + 1] = (y + up * upY) * 2 - 1
      room[at + 2] = (z + right * rightZ + up * upZ) * 2 - 1
      room[at + 3] = way
      for (let i = 0; i < 4; i++) bytes[at * 2 + 8 + i] = up ? kinds[from + i] : kinds[from + i] * shade
    }
  }

  /// What one sees of a cell from there, as one number: its height, how far down that side goes, its kind and its tree.
  const sideOf = (x, z, dx, dz) => {
    const at = z * cells + x
    const high = shown[at]
    if (!high) return 0
    const toX = x + dx
    const toZ = z + dz
    const beside = toZ * cells + toX
    const flows = kinds[numbers[at] * 12 + 3]
    let low = flows ? high : high - CLIFF
    if (toX >= 0 && toZ >= 0 && toX < cells && toZ < cells)
      // one sees below trees that are near
      low = shown[beside] || flows ? heights[beside] : Math.min(heights[beside] - trees[beside], high) - SKIRT
    return low < high ? high | (Math.max(0, low) << 8) | (numbers[at] << 16) | (trees[at] << 24) : 0
  }
  /// Such a side of all cells from one to another in a line.
  const side = (seen, way, line, from, to) => {
    const top = seen & 255
    const low = (seen >> 8) & 255
    const kind = ((seen >> 16) & 255) * 12
    const tree = seen >>> 24
    const foot = tree ? Math.max(low, top - tree) : low
    if (way & 1) [from, to] = [to, from] // seen from outside, `right` leads west or south
    const byZ = way % 3 === 0
    const wide = (to - from) * step
    const x = (byZ ? line + (way === 0) : from) * step
    const z = (byZ ? from : line + (way === 1)) * step
    const piece = (low, top, ...colours) =>
      quad(x, low, z, byZ ? 0 : wide, byZ ? wide : 0, top - low, 0, way, ...colours)
    // In nooks it is darker, and most of all below leaves.
    if (tree) piece(foot, top, kind + 4, kind + 4, 0.5)
    if (!tree || foot > low)
      piece(low, tree ? foot : top, kind + (tree || top - low > 4 ? 8 : 4), kind + (tree ? 8 : 4), 0.7)
  }
  /// Those that are alike in a line are one.
  const sides = way => {
    const dx = EAST[way]
    const dz = NORTH[way]
    for (let line = 0; line < cells; line++)
      for (let i = 0, from = 0, last = 0; i <= cells; i++) {
        const now = i === cells ? 0 : dx ? sideOf(line, i, dx, dz) : sideOf(i, line, dx, dz)
        if (now === last && (now === 0 || i - from < across)) continue
        if (last) side(last, way, line, from, i)
        from = i
        last = now
      }
  }
  const tops = () => {
    const done = new Uint8Array(cells * cells)
    for (let at = 0; at < done.length; at++) {
      const high = shown[at]
      const kind = numbers[at]
      const x = at % cells
      const z = (at / cells) | 0
      if (!high || done[at]) continue
      const alike = i => shown[i] === high && numbers[i] === kind && !done[i]
      const flows = kinds[kind * 12 + 3]
      const right = flows ? cells : Math.min(cells, x + across)
      const far = flows ? cells : Math.min(cells, z + across)
      let wide = 1
      let deep = 1
      while (x + wide < right && alike(at + wide)) wide++
      more: for (; z + deep < far; deep++) for (let i = 0; i < wide; i++) if (!alike(at + deep * cells + i)) break more
      for (let i = 0; i < deep; i++) done.fill(1, at + i * cells, at + i * cells + wide)
      quad(x * step, high, z * step, wide * step, 0, 0, deep * step, 2, kind * 12, kind * 12, 1)
    }
  }
  /// What hangs in the air and looks there.
  const inTheAir = way => {
    const isLevel = way % 3 === 2
    const byZ = way % 3 === 0
    const back = way & 1 // as above, `right` leads west or south
    for (const { x, y, z, faces, hidden } of hanging)
      if (!hidden)
        for (const face of faces)
          if (((face >> 20) & 7) === way) {
            const wide = ((face >> 12) & 15) + 1
            const high = ((face >> 16) & 15) + 1
            const right = back ? -wide : wide
            const start = back ? wide : 0
            const colours = (face >>> 24) * 12 + (way === 2 ? 0 : isLevel ? 8 : 4)
            quad(
              x + (face & 15) + (way === 0) + (byZ ? 0 : start),
              y + ((face >> 4) & 15) + (way === 2),
              z + ((face >> 8) & 15) + (way === 1) + (byZ ? start : 0),
              byZ ? 0 : right,
              byZ ? right : 0,
              isLevel ? 0 : high,
              isLevel ? high : 0,
              (face >> 23) & 1 ? way + 6 : way,
              colours,
              colours,
              isLevel || high > 2 ? 1 : 0.7,
            )
          }
  }
  const ends = EAST.map((_, way) => {
    if (way === 2) tops()
    else if (way < 5) sides(way)
    inTheAir(way)
    return count
  })
  return { corners: bytes.subarray(0, count * 4 * CORNER), ends }
}
