// Who looks: what the game has told of him, and where he looks, which the page knows first.
import { on, say } from './line.js'
import { moved, turned } from './scene/turns.js'

const options = new URLSearchParams(location.search)
export const me = {
  pos: null,
  shown: [0, 0, 0],
  eye: 1.47,
  yaw: +(options.get('yaw') ?? 0),
  pitch: +(options.get('pitch') ?? 0),
  seat: [0, 0, 0, 0],
  time: 0.5,
  hp: 20,
  breath: 15,
  slot: 1,
  slots: 8,
  fov: 72,
}
on('me', told => {
  me.at = me.boxes = me.digs = me.zoom = undefined
  Object.assign(me, told)
})
// From the lower edge to the upper; a phone held upright would else show a narrow strip.
const widen = () => (me.fov = Math.max(72, (Math.atan((0.48 * innerHeight) / innerWidth) * 360) / Math.PI))
addEventListener('resize', widen)
widen()
for (const name of ['hp', 'breath', 'time', 'seat']) on(name, value => (me[name] = value))

// Who comes looks where he looked; who comes back has looked about meanwhile.
on('welcome', before => {
  if (!me.pos && !options.has('yaw')) {
    me.yaw = before.yaw
    me.pitch = before.pitch
  }
  yaw = pitch = undefined
  if (me.pos) say({ select: me.slot }) // as before the line was lost
})

/// Slower through a spyglass.
export const turn = (yaw, pitch) => {
  const slow = me.zoom ? me.zoom / 72 : 1
  me.yaw = (me.yaw + yaw * slow) % (2 * Math.PI)
  me.pitch = Math.max(-1.55, Math.min(1.55, me.pitch + pitch * slow))
}

let yaw
let pitch // as told last
on('look', look => {
  ;[me.yaw, me.pitch] = [yaw, pitch] = look
})
export const tellLook = () => {
  if (Math.abs(me.yaw - yaw) < 5e-4 && Math.abs(me.pitch - pitch) < 5e-4) return
  yaw = me.yaw
  pitch = me.pitch
  say({ yaw, pitch })
}
const eye = [0, 0, 0]
const way = [0, 0, 0]
const turns = new Float64Array(9)
/// Where one's right, one's up and one's ahead lead.
export const ways = () => turned(turns, me.yaw, me.pitch, 0)
/// Who touches the world points at what is under his finger, not at the middle of the picture. Without a place he looks
/// ahead again.
export const point = place => {
  if (!place) return say({ finger: null })
  const high = Math.tan(((me.zoom ?? me.fov) * Math.PI) / 360)
  const wide = (high * innerWidth) / innerHeight
  const [x, y, z] = moved(
    way,
    eye,
    ways(),
    ((place[0] / innerWidth) * 2 - 1) * wide,
    (1 - (place[1] / innerHeight) * 2) * high,
    1,
  )
  say({ finger: { x, y, z } })
}
