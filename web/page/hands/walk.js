// Where one is. Until the game has heard of a key one goes ahead, as fast and as far as it has told.
import { ask, on } from '../line.js'
import { me, tellLook } from '../me.js'

export const held = new Set() // keys, by the letters that the game knows
const FRAMES = 128
const LOOKS = 12 // milliseconds between two that are told: fast screens show more than the game has use for
const path = new Float64Array(FRAMES * 3) // where the keys have led: when, how far east, how far north
const known = [0, 0]
const place = [0, 0, 0]
const off = [0, 0, 0] // the path as far as the game knows it; where one is; what is shown beside it
let frames = FRAMES
let late = 0
let told = 0
let looked = 0
let takes = 1
let way = [0] // nodes a second; then where it ends in the west, south, east and north
on('way', now => (way = now))

const find = () => {
  const now = (frames % FRAMES) * 3
  place[0] = me.pos[0] + path[now + 1] - known[0]
  place[1] = me.pos[1]
  place[2] = me.pos[2] + path[now + 2] - known[1]
}
const step = (from, by, low, high) =>
  by < 0 ? Math.max(by, Math.min(0, (low ?? -1e9) - from)) : Math.min(by, Math.max(0, (high ?? 1e9) - from))
/// Up to now, by the keys that are held.
export const walk = () => {
  if (!me.pos) return
  const from = (frames % FRAMES) * 3
  const to = (++frames % FRAMES) * 3
  const now = performance.now()
  const [pace, west, south, east, north] = way
  const right = held.has('d') - held.has('a')
  const ahead = held.has('w') - held.has('s')
  const far = (pace * Math.min(0.3, (now - path[from]) / 1000)) / (Math.hypot(right, ahead) || 1)
  const s = Math.sin(me.yaw)
  const c = Math.cos(me.yaw)
  path[to] = now
  path[to + 1] = path[from + 1] + step(place[0], (c * right - s * ahead) * far, west, east)
  path[to + 2] = path[from + 2] + step(place[2], (s * right + c * ahead) * far, south, north)
  find()
}
on('pos', ([x, y, z, until]) => {
  let frame = frames - 1
  while (frame > frames - FRAMES + 2 && path[(frame % FRAMES) * 3] > until) frame--
  // The game may be ahead by a glance of its own.
  const from = (frame % FRAMES) * 3
  const to = ((frame + 1) % FRAMES) * 3
  const part = Math.max(0, Math.min(3, (until - path[from]) / (path[to] - path[from] || 1)))
  for (const i of [0, 1]) known[i] = path[from + 1 + i] + (path[to + 1 + i] - path[from + 1 + i]) * part
  late = (performance.now() - until) / 1000
  const isNew = !me.pos
  me.pos = [x, y, z]
  find()
  // What one rides moves ten times a second, one's own feet fifty times.
  told = path[(frames % FRAMES) * 3]
  takes = way[0] ? 40 : 110
  for (let i = 0; i < 3; i++) off[i] = me.shown[i] - place[i]
  if (isNew || Math.hypot(...off) > 4) off.fill(0)
})
setInterval(() => ask({ t: performance.now(), late: late + 0.1 }), 500) // others glide for a tenth of a second

/// Once a frame.
export const glide = () => {
  if (!me.pos) return
  walk()
  const left = Math.max(0, 1 - (performance.now() - told) / takes)
  for (let i = 0; i < 3; i++) me.shown[i] = place[i] + off[i] * left
  if (performance.now() - looked < LOOKS) return
  looked = performance.now()
  tellLook()
}
