// Where the elements of a form stand, in slots from its corner. There are two ways to count: newer forms count slots
// alone, older ones slots with the gaps between them, and each kind of element fills these in a way of its own.

/// Lengths that forms tell in points: a slot has as many on the screens that they were made for.
export const points = n => `calc(var(--u) * ${+(n / 60).toFixed(4)})`
/// The same for letters, which stay readable.
export const letters = n => `max(9px, ${points(n)})`

const GAP = [5 / 4, 15 / 13]
const PAD = 3 / 8
const HALF = GAP[1] * 0.35 // half of an old button's height

const old = {
  picture: (x, y, w, h) => [PAD + x, PAD + y, w, h],
  area: (x, y, w, h) => [PAD + x, PAD + y, w * GAP[0], h * GAP[1]],
  ground: (x, y, w, h) => [PAD + x - (GAP[0] - 1) / 2, PAD + y - (GAP[1] - 1) / 2, w * GAP[0], h * GAP[1]],
  tile: (x, y, w, h) => [PAD + x, PAD + y, w * GAP[0] - GAP[0] + 1, h * GAP[1] - GAP[1] + 1],
  button: (x, y, w, h) => [PAD + x, PAD + y + h / 2 - HALF, w * GAP[0] - GAP[0] + 1, HALF * 2],
  field: (x, y, w, h) => [x, y + h / 2 - HALF, w * GAP[0] - GAP[0] + 1, HALF * 2],
  text: (x, y, w, h) => [x, y + HALF, w * GAP[0] - GAP[0] + 1, h - GAP[1] + 1],
  choice: (x, y, w) => [PAD + x, PAD + y, w * GAP[0], HALF * 2],
  line: (x, y) => [PAD + x, PAD + y + (GAP[1] * 7) / 30, 0, 0],
  check: (x, y) => [PAD + x, PAD + y + 0.5, 0, 0],
  tabs: (x, y, w, h) => [x, y, w * GAP[0], h * GAP[1]],
}

export const place = (isReal, way, [x, y], [w, h]) => (isReal ? [x, y, w, h] : old[way](x * GAP[0], y * GAP[1], w, h))
export const formSize = (isReal, [w, h]) =>
  isReal ? [w, h] : [PAD * 2 + GAP[0] * (w - 1) + 1, PAD * 2 + GAP[1] * (h - 1) + 1 + (HALF * 2) / 3]
/// From one slot of a list to the next.
export const slotGap = isReal => (isReal ? [0.25, 0.25] : [GAP[0] - 1, GAP[1] - 1])
