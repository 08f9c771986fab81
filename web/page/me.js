// Who looks: what the game has told of him, and where he looks, which the page knows first.
import { on, say } from './line.js'

const options = new URLSearchParams(location.search)
export const me = { pos: null, shown: [0, 0, 0], eye: 1.47, yaw: +(options.get('yaw') ?? 0), pitch: +(options.get('pitch') ?? 0), time: 0.5, hp: 20, breath: 15, slot: 1 }
on('pos', pos => { if (!me.pos || Math.hypot(...pos.map((v, i) => v - me.shown[i])) > 4) me.shown = [...pos]; me.pos = pos })
on('me', told => { me.at = me.digs = undefined; Object.assign(me, told) })
for (const name of ['hp', 'breath', 'time']) on(name, value => me[name] = value)

let looked = ''
/// Once a frame: glides towards the place that was told last, and tells where one looks.
export const glide = seconds => {
  if (!me.pos) return
  const part = 1 - Math.exp(-seconds * 25)
  for (let i = 0; i < 3; i++) me.shown[i] += (me.pos[i] - me.shown[i]) * part
  const look = me.yaw.toFixed(3) + me.pitch.toFixed(3)
  if (look !== looked) looked = look, say({ yaw: me.yaw, pitch: me.pitch })
}
