// What sounds without a file are like: each is made once, from its name and the size of who makes it.

const RATE = 32000
const noises = []

/// Writes a sound as noises and tones, one after the other or together. Times in seconds from its beginning.
class Score {
  constructor(seconds) {
    this.audio = new OfflineAudioContext(1, Math.ceil(seconds * RATE), RATE)
    this.seconds = seconds
  }
  envelope(at, lasts, loud, rises = 0.004) {
    const { gain } = this.out = this.audio.createGain()
    gain.setValueAtTime(0, at), gain.linearRampToValueAtTime(loud, at + rises)
    gain.setTargetAtTime(0, at + rises, lasts / 4)
    this.out.connect(this.audio.destination)
    return this.out
  }
  filter(type, from, to, at, lasts, sharp) {
    const filter = this.audio.createBiquadFilter()
    filter.type = type, filter.Q.value = sharp
    filter.frequency.setValueAtTime(from, at), filter.frequency.exponentialRampToValueAtTime(to, at + lasts)
    return filter
  }
  noise(at, lasts, [from, to = from], loud, { type = 'bandpass', sharp = 0.8, rises } = {}) {
    const source = this.audio.createBufferSource()
    source.buffer = noises[0] ??= hiss()
    source.loop = true
    source.connect(this.filter(type, from, to, at, lasts, sharp)).connect(this.envelope(at, lasts, loud, rises))
    source.start(at, Math.random() * 1.5), source.stop(at + lasts * 2)
    return this
  }
  tone(at, lasts, pitches, loud, { wave = 'sine', rises } = {}) {
    const source = this.audio.createOscillator()
    source.type = wave
    this.bend(source.frequency, at, lasts, pitches)
    source.connect(this.envelope(at, lasts, loud, rises))
    source.start(at), source.stop(at + lasts * 2)
    return this
  }
  bend(frequency, at, lasts, pitches) {
    frequency.setValueAtTime(pitches[0], at)
    pitches.slice(1).forEach((pitch, i) => frequency.exponentialRampToValueAtTime(pitch, at + lasts * (i + 1) / (pitches.length - 1)))
  }
  /// A throat: a rough tone, and a mouth that shapes it. `trembles` times a second, by a part of its pitch.
  voice(at, lasts, pitches, { mouth = 3, rough = 0.02, trembles = 0, by = 0.06, loud = 1, rises = 0.05 } = {}) {
    const { audio } = this, source = audio.createOscillator(), mean = pitches[pitches.length >> 1]
    source.type = 'sawtooth'
    this.bend(source.frequency, at, lasts, pitches)
    const shake = (node, depth) => { const gain = audio.createGain(); gain.gain.value = depth * mean; node.connect(gain).connect(source.frequency) }
    const breath = audio.createBufferSource()
    breath.buffer = noises[0] ??= hiss(), breath.loop = true, breath.playbackRate.value = 0.04
    shake(breath, rough * 12), breath.start(at)
    if (trembles) { const tremor = audio.createOscillator(); tremor.frequency.value = trembles, shake(tremor, by), tremor.start(at) }
    const out = audio.createGain()
    out.gain.setValueAtTime(0, at), out.gain.linearRampToValueAtTime(loud, at + rises)
    out.gain.setValueAtTime(loud, at + lasts * 0.6), out.gain.linearRampToValueAtTime(0, at + lasts)
    for (const [shape, part] of [[mouth, 1], [mouth * 2.3, 0.5]]) {
      const formant = this.filter('bandpass', Math.min(12000, mean * shape), Math.min(12000, mean * shape * 0.8), at, lasts, 2.5), gain = audio.createGain()
      gain.gain.value = part
      source.connect(formant).connect(gain).connect(out)
    }
    const body = this.filter('lowpass', mean * 2, mean * 2, at, lasts, 0.5), low = audio.createGain()
    low.gain.value = 0.5
    source.connect(body).connect(low).connect(out)
    out.connect(audio.destination)
    source.start(at), source.stop(at + lasts)
    return this
  }
  /// So many short noises, anywhere in its time.
  grains(count, lasts, [low, high], loud, options) {
    for (let i = 0; i < count; i++) this.noise(Math.random() * (this.seconds - lasts * 2), lasts, [low + Math.random() * (high - low)], loud * (0.4 + 0.6 * Math.random()), options)
    return this
  }
}
const hiss = () => {
  const buffer = new AudioBuffer({ length: RATE * 2, sampleRate: RATE }), points = buffer.getChannelData(0)
  for (let i = 0; i < points.length; i++) points[i] = Math.random() * 2 - 1
  return buffer
}

/// A steady sound that can go round and round.
const steady = { rises: 0.01 }
const wash = (s, pitch, loud, options) => s.noise(0, 60, [pitch], loud, { ...steady, ...options })

// The first that fits a name holds: how long it lasts, and how it goes. `f` is the pitch that suits its maker.
const things = [
  [/explo|tnt_boom|slam/, 2.4, s => s.noise(0, 1.8, [900, 60], 1.6, { type: 'lowpass' }).tone(0, 0.9, [90, 28], 1)],
  [/gunpowder|fuse|ignite/, 1.2, s => wash(s, 4200, 0.3).grains(20, 0.03, [2000, 6000], 0.5)],
  [/laser/, 0.5, s => s.tone(0, 0.35, [1700, 240], 0.4, { wave: 'square' })],
  [/gunvale_(rocket|throw)|rocket/, 1, s => s.noise(0, 0.8, [500, 1800], 0.9, { rises: 0.08 })],
  [/reload|magazine/, 0.6, s => s.noise(0, 0.04, [2600], 0.6).noise(0.25, 0.05, [1500], 0.8).tone(0.25, 0.06, [900], 0.2)],
  [/gunvale_(shotgun|machinegun|rifle|forcegun)/, 0.9, s => s.noise(0, 0.5, [3200, 200], 1.3, { type: 'lowpass' }).tone(0, 0.18, [150, 45], 1)],
  [/gunvale_/, 0.6, s => s.noise(0, 0.26, [4200, 400], 1.1, { type: 'lowpass' }).tone(0, 0.1, [210, 70], 0.7)],
  [/fire_breath|inferno/, 3, s => s.noise(0, 2.6, [300, 900], 1.2, { rises: 0.3, type: 'lowpass' }).grains(40, 0.05, [600, 2000], 0.4)],
  [/extinguish|cool_lava|smoke|sizzle|steam/, 1.1, s => s.noise(0, 0.9, [5200, 2400], 0.6, { rises: 0.03 })],
  [/flint|strike/, 0.25, s => s.noise(0, 0.06, [5200], 0.9).noise(0.06, 0.1, [3400], 0.4)],
  [/fire|furnace|lava|burn|flame/, 4, s => wash(s, 220, 0.5, { type: 'lowpass' }).grains(46, 0.018, [900, 3800], 0.9)],
  [/rain/, 4, s => wash(s, 3600, 0.4, { sharp: 0.3 }).grains(120, 0.01, [2000, 6000], 0.4)],
  [/water_footstep|splash|swim|bucket/, 0.5, s => s.noise(0, 0.3, [500, 1500], 0.8, { rises: 0.02 }).tone(0.05, 0.12, [320, 620], 0.2).tone(0.16, 0.1, [420, 800], 0.14)],
  [/flush/, 3, s => s.noise(0, 2.4, [900, 300], 0.9, { rises: 0.2 })],
  [/water|tap|stream|river/, 4, s => { wash(s, 700, 0.35, { sharp: 0.4 }); for (let t = 0; t < 3.8; t += 0.07 + Math.random() * 0.1) { const f = 350 + Math.random() * 700; s.tone(t, 0.06, [f, f * 1.5], 0.12) } }],
  [/wind|fan|flap|glide/, 1.2, s => s.noise(0, 0.9, [260, 700], 1, { rises: 0.2 })],
  [/hum|freezer|fridge/, 4, s => s.tone(0, 60, [100], 0.5, steady).tone(0, 60, [200], 0.2, steady)],
  [/cart|rail/, 3, s => { wash(s, 260, 0.7); for (let t = 0; t < 2.9; t += 0.42) s.noise(t, 0.05, [1300], 0.5).noise(t + 0.09, 0.05, [1100], 0.4) }],
  [/glass_door|break_glass|shatter|bottle/, 0.8, s => { s.noise(0, 0.12, [5000], 0.8); for (let i = 0; i < 9; i++) s.tone(Math.random() * 0.2, 0.16, [2200 + Math.random() * 4200], 0.2) }],
  [/tool_breaks|crack/, 0.4, s => s.noise(0, 0.06, [1800], 1).noise(0.07, 0.14, [900], 0.7).tone(0, 0.1, [500, 180], 0.4)],
  [/bell|chime/, 3, s => [1, 2.01, 2.9, 4.2].forEach((part, i) => s.tone(0, 2.4 / (i + 1), [520 * part], 0.5 / (i + 1)))],
  [/tick/, 1, s => s.noise(0, 0.02, [3400], 0.5).noise(0.5, 0.02, [2600], 0.4)],
  [/achievement|levelup|success/, 1.1, s => [523, 659, 784, 1047].forEach((f, i) => s.tone(i * 0.11, 0.45, [f], 0.3))],
  [/cannot|deny|fail/, 0.4, s => s.tone(0, 0.14, [220], 0.4, { wave: 'triangle' }).tone(0.14, 0.2, [165], 0.4, { wave: 'triangle' })],
  [/teleport|spell|portal|repel/, 0.9, s => s.tone(0, 0.7, [240, 1400], 0.3, { rises: 0.05 }).tone(0.05, 0.7, [360, 2100], 0.16, { rises: 0.1 })],
  [/click|light_|switch|button|lever|tab\b/, 0.1, s => s.noise(0, 0.02, [2600], 0.6).tone(0, 0.03, [800, 500], 0.3)],
  [/eat|munch|crunch/, 0.7, s => [0, 0.17, 0.36].forEach(t => s.noise(t, 0.07, [1500, 800], 0.7))],
  [/book|paper|writ|scrap|saw|curtain|cloth|trash/, 0.6, s => [0, 0.16, 0.31].forEach(t => s.noise(t, 0.12, [2400 + t * 2000], 0.4, { rises: 0.04 }))],
  [/(steel|metal|bar).*(door|open|close)|metallic/, 0.6, s => s.tone(0, 0.3, [410], 0.3).tone(0, 0.25, [930], 0.2).noise(0, 0.08, [900], 0.7)],
  [/(door|chest|gate|drawer|cabinet|shelf|_open|_close)/, 0.7, (s, f, name) => (name.includes('close') ? s : s.voice(0, 0.35, [190, 260, 230], { mouth: 4, rough: 0.08, loud: 0.35 })).noise(name.includes('close') ? 0 : 0.32, 0.09, [300], 1).tone(name.includes('close') ? 0 : 0.32, 0.09, [130, 80], 0.8)],
  [/swing|whoosh|throw|arrow|bow|shoot/, 0.3, s => s.noise(0, 0.2, [700, 2400], 0.8, { rises: 0.05 })],
  [/punch|velmora_hit|player_damage|_hit\b|hurt_player/, 0.2, s => s.noise(0, 0.07, [420], 1).tone(0, 0.09, [150, 70], 0.9)],
  // Steps, digging and placing, by what lies there.
  [/grass|leaves|snappy/, 0.22, s => s.noise(0, 0.07, [3200, 2200], 0.5, { rises: 0.01 }).noise(0.05, 0.08, [2400], 0.35, { rises: 0.02 })],
  [/snow/, 0.24, s => s.noise(0, 0.1, [1400, 900], 0.7, { rises: 0.03 }).grains(6, 0.02, [1500, 3000], 0.4)],
  [/sand/, 0.24, s => s.noise(0, 0.13, [2300, 1500], 0.5, { rises: 0.03, sharp: 0.4 })],
  [/gravel/, 0.26, s => s.noise(0, 0.06, [1300], 0.5).grains(9, 0.02, [900, 2800], 0.8)],
  [/glass/, 0.16, s => s.tone(0, 0.07, [1900], 0.4).noise(0, 0.03, [3800], 0.4)],
  [/ice/, 0.2, s => s.tone(0, 0.05, [1300, 900], 0.4).noise(0, 0.05, [3000], 0.5)],
  [/metal|steel/, 0.5, s => s.noise(0, 0.03, [1800], 0.6).tone(0, 0.3, [540], 0.35).tone(0, 0.15, [1190], 0.2).tone(0, 0.1, [2030], 0.12)],
  [/wood|choppy|plastic/, 0.2, s => s.tone(0, 0.07, [230, 150], 0.9).noise(0, 0.03, [900], 0.6)],
  [/dirt|crumbly|dug_node|place_node$/, 0.22, s => s.noise(0, 0.09, [520, 300], 1).grains(4, 0.02, [700, 1600], 0.3)],
  [/hard|stone|cracky|oddly|default_/, 0.18, s => s.noise(0, 0.04, [1500, 800], 0.9).tone(0, 0.05, [190, 120], 0.7)],
]

// Calls, by who makes them; others have a voice by their size alone.
const calls = [
  [/wasp|bee|mosquito|_fly|dragonfly|locust|cricket|beetle/, 1.4, (s, f) => s.voice(0, 1.3, [190 + f / 20, 230, 200], { mouth: 5, trembles: 31, by: 0.1, loud: 0.6 })],
  [/ant$|spider|scorpion|crab|mollusk/, 0.6, s => s.grains(14, 0.012, [2500, 5000], 0.7)],
  [/snake|cobra|kobra|monitor|lizard|iguana|gecko|turtle|tortoise/, 0.9, s => s.noise(0, 0.7, [5200, 4200], 0.6, { rises: 0.1 })],
  [/frog|toad/, 0.6, s => [0, 0.28].forEach(t => s.voice(t, 0.2, [260, 330], { mouth: 3, trembles: 45, by: 0.25 }))],
  [/owl/, 1.3, s => s.tone(0, 0.25, [400, 370], 0.6, { rises: 0.05 }).tone(0.45, 0.6, [410, 350], 0.7, { rises: 0.07 })],
  [/goose|duck|swan|parrot|cockatoo|toucan|vulture|eagle|gull|crow|raven|hen|chicken|rooster|turkey|grouse|gastornis|dodo|pheasant|peacock/, 0.8, (s, f) => [0, 0.26].forEach(t => s.voice(t, 0.2, [f * 1.5, f * 1.9, f * 1.4], { mouth: 2.4, rough: 0.06, rises: 0.02 }))],
  [/bird|robin|cardinal|finch|lark|sparrow|swallow|blackbird|roadrunner|kiwi|wren|woodpecker|hummingbird|budgie/, 1.2, s => { const f = 2300 + Math.random() * 1200; [0, 0.14, 0.28, 0.5, 0.62].forEach((t, i) => s.tone(t, 0.08, [f * (1 + i % 2 * 0.25), f * (1.3 - i % 3 * 0.2)], 0.4, { rises: 0.015 })) }],
  [/bat$|rat|mouse|squirrel|marmot|mole|hamster|rabbit|hedgehog|opossum/, 0.5, s => [0, 0.13, 0.24].forEach(t => s.tone(t, 0.07, [2600, 3400, 2800], 0.35, { rises: 0.01 }))],
  [/cat_purr/, 2, s => s.voice(0, 1.9, [38, 42, 38], { mouth: 6, trembles: 24, by: 0.5 })],
  [/_cat|kitten|ocelot/, 0.8, s => s.voice(0, 0.65, [520, 780, 560], { mouth: 2.2, rises: 0.08 })],
  [/wolf|dog|fox|hyena|coyote|jackal|dingo/, 0.8, (s, f) => [0, 0.3].forEach(t => s.voice(t, 0.17, [f * 1.1, f * 1.5, f * 0.9], { mouth: 2.6, rough: 0.06, rises: 0.015 }))],
  [/sheep|goat|ibex|lamb|chamois/, 0.9, (s, f) => s.voice(0, 0.8, [f * 1.1, f * 1.2, f], { mouth: 2.8, trembles: 9, by: 0.09 })],
  [/pig|boar|tapir|warthog|peccary|entelodon/, 0.7, (s, f) => [0, 0.26].forEach(t => s.voice(t, 0.2, [f * 0.6, f * 0.5], { mouth: 4, rough: 0.14, trembles: 34, by: 0.2 }))],
  [/horse|zebra|donkey|mule/, 1.3, s => s.voice(0, 1.2, [620, 900, 700, 460], { mouth: 2, trembles: 13, by: 0.08 })],
  [/monkey|orangutan|gorilla|ape|giganto|koala|lemur/, 1.1, (s, f) => [0, 0.24, 0.48].forEach((t, i) => s.voice(t, 0.19, [f * (1 + i * 0.12), f * (1.6 + i * 0.12)], { mouth: 1.6 }))],
  [/whale|beluga|dolphin|orca|seal|otter|manatee/, 1.8, (s, f) => s.tone(0, 1.3, [f * 2, f * 3.4, f * 2.4], 0.6, { rises: 0.15 })],
  [/cow|_moo|ox$|muskox|yak|bison|gnu|elephant|mammo|giraffe|camel|deer|elk|moose|reindeer/, 1.6, (s, f) => s.voice(0, 1.4, [f * 0.8, f, f * 0.75], { mouth: 3.2, rises: 0.15 })],
]
const roar = (s, f) => s.voice(0, 1.5, [f * 0.7, f * 0.95, f * 0.5], { mouth: 3, rough: 0.12, trembles: 27, by: 0.16, rises: 0.1 }).noise(0, 1.2, [f * 5, f * 3], 0.25, { rises: 0.15 })
const grumble = (s, f) => s.voice(0, 0.7, [f, f * 1.2, f * 0.8], { rough: 0.08, trembles: 22, by: 0.08 })

const living = /^(faunel|beastmere|skytrove|wyrmhold|velmora|critterkit|mobs?|hamletry|characters)_/

/// A sound of its own for a name; `loops` makes its end run into its beginning.
export const make = async (name, size = 1, loops = false) => {
  const f = Math.max(48, Math.min(1600, 260 / Math.max(0.12, size) ** 0.85))
  const alive = living.test(name)
  const [, seconds, write] = (alive && calls.find(([words]) => words.test(name))) || things.find(([words]) => words.test(name)) || [0, 1.7, size > 1.1 ? roar : grumble]
  const score = new Score(seconds)
  write(score, f * (/child|young|baby/.test(name) ? 1.7 : /hurt/.test(name) ? 1.25 : 1), name)
  return evened(await score.audio.startRendering(), loops)
}
/// Equally loud, without a click at the end.
const evened = (buffer, loops) => {
  const points = buffer.getChannelData(0), blend = loops ? Math.min(6400, points.length >> 2) : 0, length = points.length - blend
  let most = 0.0001
  for (let i = 0; i < blend; i++) points[i] = points[i] * i / blend + points[length + i] * (1 - i / blend)
  for (const point of points) most = Math.max(most, Math.abs(point))
  const out = new AudioBuffer({ length, sampleRate: RATE }), to = out.getChannelData(0)
  for (let i = 0; i < length; i++) to[i] = points[i] / most * 0.6 * (loops ? 1 : Math.min(1, (length - i) / 500))
  return out
}
