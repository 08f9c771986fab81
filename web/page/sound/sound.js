// What one hears, each from its place. Begins with the first click, key or lifted finger, as browsers want it.
import { bind } from '../hands/hands.js'
import { on, onPacket, Packet } from '../line.js'
import { me } from '../me.js'
import { tell } from '../glass/news.js'
import { make } from './voices.js'

const LOUD = 0.5
const MOST = 24
const CLEAR = 16000
const made = new Map()
const files = new Map()
const playing = new Map()
let audio
let out
let own = 0
let off = localStorage.getItem('quiet') === 'yes'
let deep = false

const begin = () => {
  if (audio) return void (audio.state !== 'running' && audio.resume())
  audio = new AudioContext()
  out = audio.createGain()
  out.gain.value = off ? 0 : LOUD
  // however much goes on
  const soft = new DynamicsCompressorNode(audio, { threshold: -18, knee: 12, ratio: 20, attack: 0.001 })
  out.connect(soft).connect(audio.destination)
  for (const sound of playing.values()) start(sound)
}
for (const kind of ['pointerdown', 'pointerup', 'keydown']) addEventListener(kind, begin)
bind('KeyN', 'sound on, off', () => {
  off = !off
  localStorage.setItem('quiet', off ? 'yes' : 'no')
  out?.gain.setTargetAtTime(off ? 0 : LOUD, audio.currentTime, 0.05)
  tell(off ? 'Sound off' : 'Sound on')
})

/// Files come once, before the first sound that needs them.
onPacket(Packet.sound, data => {
  const length = new Int32Array(data, 0, 2)[1]
  const name = new TextDecoder().decode(new Uint8Array(data, 8, length))
  files.set(name, data.slice(8 + length))
  made.delete(name) // of another world
})
const buffer = ({ name, size, loop, file }) => {
  const key = file ?? [name, size && Math.round(Math.log2(size) * 2), loop].join()
  if (!made.has(key))
    made.set(
      key,
      file && files.has(file)
        ? audio.decodeAudioData(files.get(file)).catch(() => make(name, size, loop))
        : make(name, size, loop),
    )
  return made.get(key)
}

/// How loud, from which side, and how clear: a long way takes off what is high.
const place = sound => {
  const { pos, far } = sound.told
  if (!pos) return [1, 0, CLEAR]
  const [x, y, z] = pos.map((v, i) => v - me.shown[i] - (i === 1 ? me.eye : 0))
  const way = Math.hypot(x, y, z)
  const side = (Math.cos(me.yaw) * x + Math.sin(me.yaw) * z) / Math.max(way, 1)
  const near = Math.max(3, Math.min(10, far / 6)) // from here on it gets softer
  const rock = deep && y > 12 ? 0.1 : 1 // above a mine
  return [
    way >= far ? 0 : ((rock * near) / Math.max(way, near)) * Math.min(1, 4 * (1 - way / far)),
    side * 0.8,
    Math.min(CLEAR, 2e5 / way),
  ]
}
const start = async sound => {
  const { told } = sound
  const made = await buffer(told)
  if (sound.over || sound.source) return
  const source = (sound.source = audio.createBufferSource())
  source.buffer = made
  source.loop = !!told.loop
  source.playbackRate.value = told.pitch * (told.loop ? 1 : 0.94 + Math.random() * 0.12)
  sound.own = audio.createGain()
  sound.loud = audio.createGain()
  sound.side = audio.createStereoPanner()
  sound.air = audio.createBiquadFilter()
  sound.own.gain.value = sound.gain
  source.connect(sound.own).connect(sound.air).connect(sound.loud).connect(sound.side).connect(out)
  const [loud, side, clear] = place(sound)
  sound.loud.gain.value = loud
  sound.side.pan.value = side
  sound.air.frequency.value = clear
  source.onended = () => {
    sound.over = true
    sound.side.disconnect()
    if (playing.get(sound.id) === sound) playing.delete(sound.id)
  }
  source.start()
}
/// Packages even out with it how loud their files are. What is made here is even already.
const loudness = ({ file }, gain) => Math.min(1.5, file ? gain : gain ** 0.7)
const hear = told => {
  const sound = { told, id: told.id ?? `own ${++own}`, gain: loudness(told, told.gain) }
  if (!told.loop && (audio?.state !== 'running' || off || !place(sound)[0])) return
  if (playing.size >= MOST)
    for (const [id, { told }] of playing)
      // the oldest
      if (!told.loop) {
        fade([id, 0, 0])
        break
      }
  playing.set(sound.id, sound)
  if (audio) start(sound)
}
/// What the page itself does.
export const play = name => hear({ name, gain: 1, pitch: 1 })
on('moved', moved => {
  for (const [id, pos] of moved) {
    const sound = playing.get(id)
    if (sound) sound.told.pos = pos
  }
})
const fade = ([id, step, to]) => {
  const sound = playing.get(id)
  if (!sound) return
  const gain = loudness(sound.told, to)
  const lasts = step ? Math.min(20, Math.abs((sound.gain - gain) / step)) : 0.04
  sound.gain = gain
  if (sound.source) {
    sound.own.gain.cancelScheduledValues(0)
    sound.own.gain.setValueAtTime(sound.own.gain.value, audio.currentTime)
    sound.own.gain.linearRampToValueAtTime(gain, audio.currentTime + lasts)
  }
  if (gain > 0) return
  playing.delete(id)
  sound.source ? sound.source.stop(audio.currentTime + lasts) : (sound.over = true)
}
on('sound', hear)
on('fades', fade)

/// Rain is heard from the nearest place that it gets to; snow makes no sound.
let wet
on('sky', sky => {
  deep = sky.deep ?? deep
  if (sky.roofs) {
    const {
      from: [x, z],
      heights,
    } = sky.roofs
    const side = Math.sqrt(heights.length)
    const ears = me.pos[1] + me.eye
    const away = ([x, y, z]) => Math.hypot(x - me.pos[0], y - ears, z - me.pos[2])
    wet = heights
      .map((high, i) => [x + (i % side), Math.max(high, ears), z + Math.floor(i / side)])
      .reduce((a, b) => (away(b) < away(a) ? b : a))
  }
  const rain = playing.get('rain')
  if (rain) rain.told.pos = wet
  if (sky.rain === undefined) return
  const gain = sky.snow ? 0 : 0.1 * sky.rain
  if (rain) fade(['rain', 0.1, gain])
  else if (gain) hear({ id: 'rain', name: 'rain', loop: true, gain, pitch: 1, pos: wet, far: 11 })
})
on('gone', () => {
  for (const sound of playing.values()) {
    sound.over = true
    sound.source?.stop()
  }
  playing.clear()
})
setInterval(() => {
  for (const sound of playing.values()) {
    if (!sound.source || !sound.told.pos) continue
    const [loud, side, clear] = place(sound)
    sound.loud.gain.setTargetAtTime(loud, audio.currentTime, 0.05)
    sound.side.pan.setTargetAtTime(side, audio.currentTime, 0.05)
    sound.air.frequency.setTargetAtTime(clear, audio.currentTime, 0.05)
  }
}, 80)
