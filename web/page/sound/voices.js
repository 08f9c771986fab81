// What sounds without a file are like: each is made once, from its name and the size of who makes it.

const RATE = 32000
const TENTH = RATE / 10 // of a second
const noises = []

/// Writes a sound as noises and tones, one after the other or together. Times in seconds from its beginning.
class Score {
  constructor(seconds, loops) {
    this.audio = new OfflineAudioContext(1, Math.ceil(seconds * RATE), RATE)
    this.seconds = seconds
    this.loops = loops
  }
  envelope(at, lasts, loud, rises = 0.004) {
    const { gain } = (this.out = this.audio.createGain())
    gain.setValueAtTime(0, at)
    gain.linearRampToValueAtTime(loud, at + rises)
    gain.setTargetAtTime(0, at + rises, lasts / 4)
    this.out.connect(this.audio.destination)
    return this.out
  }
  filter(type, from, to, at, lasts, sharp) {
    const filter = this.audio.createBiquadFilter()
    filter.type = type
    filter.Q.value = sharp
    filter.frequency.setValueAtTime(from, at)
    filter.frequency.exponentialRampToValueAtTime(to, at + lasts)
    return filter
  }
  noise(at, lasts, [from, to = from], loud, { type = 'bandpass', sharp = 0.8, rises } = {}) {
    const source = this.audio.createBufferSource()
    source.buffer = noises[0] ??= white()
    source.loop = true
    source.connect(this.filter(type, from, to, at, lasts, sharp)).connect(this.envelope(at, lasts, loud, rises))
    source.start(at, Math.random() * 1.5)
    source.stop(at + lasts * 2)
    return this
  }
  tone(at, lasts, pitches, loud, { wave = 'sine', rises } = {}) {
    const source = this.audio.createOscillator()
    source.type = wave
    this.bend(source.frequency, at, lasts, pitches)
    source.connect(this.envelope(at, lasts, loud, rises))
    source.start(at)
    source.stop(at + lasts * 2)
    return this
  }
  bend(frequency, at, lasts, pitches) {
    frequency.setValueAtTime(pitches[0], at)
    pitches
      .slice(1)
      .forEach((pitch, i) =>
        frequency.exponentialRampToValueAtTime(pitch, at + (lasts * (i + 1)) / (pitches.length - 1)),
      )
  }
  /// A throat: a rough tone, and a mouth that shapes it. `trembles` times a second, by a part of its pitch.
  voice(at, lasts, pitches, { mouth = 3, rough = 0.02, trembles = 0, by = 0.06, loud = 1, rises = 0.05 } = {}) {
    const { audio } = this
    const source = audio.createOscillator()
    const mean = pitches[pitches.length >> 1]
    source.type = 'sawtooth'
    this.bend(source.frequency, at, lasts, pitches)
    const shake = (node, depth) => {
      const gain = audio.createGain()
      gain.gain.value = depth * mean
      node.connect(gain).connect(source.frequency)
    }
    const breath = audio.createBufferSource()
    breath.buffer = noises[0] ??= white()
    breath.loop = true
    breath.playbackRate.value = 0.04
    shake(breath, rough * 12)
    breath.start(at)
    if (trembles) {
      const tremor = audio.createOscillator()
      tremor.frequency.value = trembles
      shake(tremor, by)
      tremor.start(at)
    }
    const out = audio.createGain()
    out.gain.setValueAtTime(0, at)
    out.gain.linearRampToValueAtTime(loud, at + rises)
    out.gain.setValueAtTime(loud, at + lasts * 0.6)
    out.gain.linearRampToValueAtTime(0, at + lasts)
    for (const [shape, part] of [
      [mouth, 1],
      [mouth * 2.3, 0.5],
    ]) {
      const formant = this.filter(
        'bandpass',
        Math.min(12000, mean * shape),
        Math.min(12000, mean * shape * 0.8),
        at,
        lasts,
        2.5,
      )
      const gain = audio.createGain()
      gain.gain.value = part
      source.connect(formant).connect(gain).connect(out)
    }
    const body = this.filter('lowpass', mean * 2, mean * 2, at, lasts, 0.5)
    const low = audio.createGain()
    low.gain.value = 0.5
    source.connect(body).connect(low).connect(out)
    out.connect(audio.destination)
    source.start(at)
    source.stop(at + lasts)
    return this
  }
  /// So many short noises, anywhere in its time.
  grains(count, lasts, [low, high], loud, options) {
    for (let i = 0; i < count; i++)
      this.noise(
        Math.random() * (this.seconds - lasts * 2),
        lasts,
        [low + Math.random() * (high - low)],
        loud * (0.4 + 0.6 * Math.random()),
        options,
      )
    return this
  }
}
const white = () => {
  const buffer = new AudioBuffer({ length: RATE * 2, sampleRate: RATE })
  const points = buffer.getChannelData(0)
  for (let i = 0; i < points.length; i++) points[i] = Math.random() * 2 - 1
  return buffer
}

/// A steady sound, which can go round and round, or comes softly.
const steady = s => ({ rises: s.loops ? 0.01 : 0.5 })
const wash = (s, pitch, loud, options) => s.noise(0, 60, [pitch], loud, { ...steady(s), ...options })
/// The same once more at each of these times, `f` a little higher or lower each time by `step`.
const often = (times, one, f = 1, step = 1) => times.forEach((t, i) => one(t, f * step ** i))
const thud = (s, t, pitch, loud = 1) =>
  s.noise(t, 0.07, [pitch * 6, pitch * 3], loud * 1.4).tone(t, 0.09, [pitch, pitch * 0.6], loud * 0.35)
const bell = (s, loud, t = 0) =>
  [1, 2.01, 2.9, 4.2].forEach((part, i) => s.tone(t, 2.4 / (i + 1), [520 * part], (0.5 * loud) / (i + 1)))

// The first that fits a name holds: how long it lasts, how it goes, and how loud it is beside others.
const things = [
  [
    /explo|tnt_boom|slam/,
    2.8,
    s =>
      s
        .noise(0, 2.2, [5000, 160], 1.6, { type: 'lowpass' })
        .tone(0, 0.9, [110, 34], 0.8)
        .grains(30, 0.04, [400, 1800], 0.3),
    2,
  ],
  [/gunpowder|fuse|ignite/, 1.2, s => wash(s, 4200, 0.3, { rises: 0.02 }).grains(20, 0.03, [2000, 6000], 0.5)],
  [/laser/, 0.5, s => s.tone(0, 0.35, [1700, 240], 0.4, { wave: 'square' })],
  [/ricochet/, 0.5, s => s.noise(0, 0.03, [4200], 0.8).tone(0.01, 0.4, [3400, 1500], 0.35, { rises: 0.01 })],
  [
    /shellhit|empty_shell|bulletdrop/,
    0.5,
    s => [0, 0.11, 0.18].forEach((t, i) => s.tone(t, 0.07, [4200 - i * 300], 0.4 / (i + 1))),
  ],
  [/gunvale_empty/, 0.1, s => s.noise(0, 0.03, [2800], 0.8)],
  [
    /reload|_mag_|_clip_|shell_insert/,
    0.6,
    s => s.noise(0, 0.04, [2600], 0.6).noise(0.25, 0.05, [1500], 0.8).tone(0.25, 0.06, [900], 0.2),
  ],
  [/woodbreak/, 0.5, s => often([0, 0.06, 0.13], t => s.noise(t, 0.1, [1500, 500], 1).tone(t, 0.08, [320, 150], 0.5))],
  [/gunvale_(rocket|throw)|rocket/, 1, s => s.noise(0, 0.8, [500, 1800], 0.9, { rises: 0.08 })],
  [
    /gunvale_(shotgun|machinegun|rifle|forcegun)/,
    1.2,
    s => s.noise(0, 0.9, [3600, 240], 1.3, { type: 'lowpass' }).tone(0, 0.18, [150, 45], 1),
    3,
  ],
  [/gunvale_/, 0.8, s => s.noise(0, 0.55, [4600, 400], 1.1, { type: 'lowpass' }).tone(0, 0.1, [210, 70], 0.7), 2.5],
  [
    /fire_breath|inferno/,
    3,
    s => s.noise(0, 2.6, [300, 900], 1.2, { rises: 0.3, type: 'lowpass' }).grains(40, 0.05, [600, 2000], 0.4),
    3,
  ],
  [/extinguish|cool_lava|smoke|sizzle|steam/, 1.1, s => s.noise(0, 0.9, [5200, 2400], 0.6, { rises: 0.03 })],
  [/flint|strike/, 0.25, s => s.noise(0, 0.06, [5200], 0.9).noise(0.06, 0.1, [3400], 0.4)],
  [/fire|furnace|lava|burn|flame/, 6, s => wash(s, 220, 0.5, { type: 'lowpass' }).grains(70, 0.018, [900, 3800], 0.9)],
  [/rain/, 4, s => wash(s, 3600, 0.4, { sharp: 0.3 }).grains(120, 0.01, [2000, 6000], 0.4)],
  [
    /water_footstep|splash|swim|bucket/,
    0.5,
    s =>
      s
        .noise(0, 0.3, [500, 1500], 0.8, { rises: 0.02 })
        .tone(0.05, 0.12, [320, 620], 0.2)
        .tone(0.16, 0.1, [420, 800], 0.14),
  ],
  [/flush/, 3, s => s.noise(0, 2.4, [900, 300], 0.9, { rises: 0.2 })],
  [
    /water|tap$|stream|river/,
    5,
    s => {
      wash(s, 700, 0.35, { sharp: 0.4 })
      for (let t = 0; t < 4.8; t += 0.07 + Math.random() * 0.1) {
        const f = 350 + Math.random() * 700
        s.tone(t, 0.06, [f, f * 1.5], 0.12)
      }
    },
    0.5,
  ],
  [/fan/, 4, s => wash(s, 420, 0.5).tone(0, 60, [96], 0.1, steady(s)), 0.4],
  [/wind|flap|glide|repel/, 1.2, s => s.noise(0, 0.9, [260, 700], 1, { rises: 0.2 })],
  [/hum$|freezer|fridge/, 4, s => s.tone(0, 60, [100], 0.5, steady(s)).tone(0, 60, [200], 0.2, steady(s)), 0.3],
  [
    /cart|rail/,
    3.14,
    s => {
      wash(s, 260, 0.7)
      for (let t = 0.25; t < 3; t += 0.42) s.noise(t, 0.05, [1300], 0.5).noise(t + 0.09, 0.05, [1100], 0.4)
    },
  ],
  [/glass_door/, 0.5, s => thud(s, 0.02, 210, 0.6).tone(0, 0.22, [1850], 0.12).tone(0.03, 0.16, [2900], 0.06)],
  [
    /break_glass|glass_break|shatter|bottle/,
    0.8,
    s => {
      s.noise(0, 0.12, [5000], 0.8)
      for (let i = 0; i < 9; i++) s.tone(Math.random() * 0.2, 0.16, [2200 + Math.random() * 4200], 0.2)
    },
  ],
  [/tool_breaks/, 0.4, s => s.noise(0, 0.06, [1800], 1).noise(0.07, 0.14, [900], 0.7).tone(0, 0.1, [500, 180], 0.4)],
  // once in a while
  [
    /clock_chime/,
    20.2,
    s => {
      bell(s, 0.6, 0.2)
      for (let t = 0.3; t < 20; t++) s.noise(t, 0.03, [1500], 0.35).noise(t + 0.5, 0.03, [1100], 0.3)
    },
    0.5,
  ],
  [/bell|chime/, 3, s => bell(s, 1)],
  [/tick/, 1.2, s => s.noise(0.3, 0.02, [3400], 0.5).noise(0.8, 0.02, [2600], 0.4), 0.4],
  [/achievement|levelup|success/, 1.1, s => [523, 659, 784, 1047].forEach((f, i) => s.tone(i * 0.11, 0.45, [f], 0.3))],
  [
    /cannot|deny|fail/,
    0.4,
    s => s.tone(0, 0.14, [440], 0.4, { wave: 'triangle' }).tone(0.14, 0.2, [330], 0.4, { wave: 'triangle' }),
    0.6,
  ],
  [
    /teleport|spell|portal/,
    0.9,
    s => s.tone(0, 0.7, [240, 1400], 0.3, { rises: 0.05 }).tone(0.05, 0.7, [360, 2100], 0.16, { rises: 0.1 }),
  ],
  [/hammer|_craft/, 0.5, s => often([0, 0.2], t => thud(s, t, 240).tone(t, 0.08, [1300], 0.2))],
  [/scissors/, 0.4, s => often([0, 0.17], t => s.noise(t, 0.07, [4600, 3000], 0.7).tone(t + 0.05, 0.05, [2900], 0.2))],
  [
    /click|light_|switch|button|lever|tab$/,
    0.1,
    s => s.noise(0, 0.02, [2600], 0.6).tone(0, 0.03, [800, 500], 0.3),
    0.4,
  ],
  [/_eat|munch|crunch/, 0.7, s => [0, 0.17, 0.36].forEach(t => s.noise(t, 0.07, [1500, 800], 0.7))],
  [/bite/, 0.3, s => s.noise(0, 0.05, [1700], 1).tone(0, 0.05, [300, 160], 0.8)],
  [/writ/, 0.9, s => often([0, 0.12, 0.3, 0.38, 0.6], t => s.noise(t, 0.09, [4200, 5600], 0.4, { rises: 0.02 })), 0.4],
  [
    /saw|scrap/,
    0.9,
    s =>
      [0, 0.2, 0.42, 0.62].forEach((t, i) =>
        s.noise(t, 0.22, i % 2 ? [1900, 1100] : [1100, 1900], 0.5, { rises: 0.06, sharp: 3 }),
      ),
  ],
  [
    /book|paper|curtain|cloth|trash/,
    0.6,
    s => [0, 0.16, 0.31].forEach(t => s.noise(t, 0.12, [2400 + t * 2000], 0.4, { rises: 0.04 })),
  ],
  [
    /(steel|metal|bar).*(door|open|close)|metallic/,
    0.6,
    s => s.tone(0, 0.3, [410], 0.3).tone(0, 0.25, [930], 0.2).noise(0, 0.08, [900], 0.7),
  ],
  [
    /drawer/,
    0.5,
    (s, name) =>
      s.noise(0, 0.28, name.includes('close') ? [900, 500] : [500, 900], 0.5, { rises: 0.06 }) &&
      thud(s, 0.26, 150, 0.8),
  ],
  [/_close/, 0.3, s => thud(s, 0, 140)],
  [/squeaky/, 0.8, s => s.voice(0, 0.6, [480, 700, 560], { mouth: 3, rough: 0.06, loud: 0.5 }), 0.5],
  [
    /door|chest|gate|cabinet|shelf|plastic|_open/,
    0.5,
    s => s.voice(0, 0.35, [190, 260, 230], { mouth: 5, rough: 0.08, loud: 0.8 }) && thud(s, 0, 170, 0.5),
  ],
  [/swing|whoosh|throw|arrow|bow|shoot/, 0.3, s => s.noise(0, 0.2, [700, 2400], 0.8, { rises: 0.05 }), 0.5],
  [/player_damage|hurt_player/, 0.3, s => thud(s, 0, 150, 0.6).voice(0.02, 0.2, [210, 160], { mouth: 3, rises: 0.02 })],
  [/punch|_hit/, 0.2, s => thud(s, 0, 150)],
  // Steps, digging and placing, by what lies there.
  [
    /grass|leaves|snappy/,
    0.22,
    s => s.noise(0, 0.07, [3200, 2200], 0.5, { rises: 0.01 }).noise(0.05, 0.08, [2400], 0.35, { rises: 0.02 }),
  ],
  [/snow/, 0.24, s => s.noise(0, 0.1, [1400, 900], 0.7, { rises: 0.03 }).grains(6, 0.02, [1500, 3000], 0.4)],
  [/sand/, 0.24, s => s.noise(0, 0.13, [2300, 1500], 0.5, { rises: 0.03, sharp: 0.4 })],
  [/gravel/, 0.26, s => s.noise(0, 0.06, [1300], 0.5).grains(9, 0.02, [900, 2800], 0.8), 0.7],
  [/glass/, 0.16, s => s.tone(0, 0.07, [1900], 0.4).noise(0, 0.03, [3800], 0.4)],
  [/cracky/, 0.2, s => s.noise(0, 0.05, [3400, 1900], 1).tone(0, 0.05, [1150, 820], 0.25), 0.6],
  [/_ice_/, 0.2, s => s.tone(0, 0.05, [1300, 900], 0.4).noise(0, 0.05, [3000], 0.5)],
  [
    /metal|steel/,
    0.5,
    s => s.noise(0, 0.03, [1800], 0.6).tone(0, 0.3, [540], 0.35).tone(0, 0.15, [1190], 0.2).tone(0, 0.1, [2030], 0.12),
  ],
  [/wood|choppy/, 0.2, s => s.tone(0, 0.07, [300, 190], 0.4).noise(0, 0.05, [1000, 700], 1.2)],
  [/dirt|crumbly|dug_node|place_node$/, 0.22, s => s.noise(0, 0.09, [520, 300], 1).grains(4, 0.02, [700, 1600], 0.3)],
  [/./, 0.18, s => s.noise(0, 0.05, [1700, 900], 1).tone(0, 0.05, [240, 150], 0.35)],
]

// ---- Who calls how, told in the same way. `f` is the pitch that suits its size.

const roar = (s, f) =>
  s
    .voice(0, 1.5, [f * 0.6, f * 0.85, f * 0.45], { mouth: 3, rough: 0.12, trembles: 27, by: 0.16, rises: 0.1 })
    .noise(0, 1.2, [f * 5, f * 3], 0.25, { rises: 0.15 })
const growl = (s, f) => s.voice(0, 0.9, [f * 0.6, f * 0.7, f * 0.5], { mouth: 3.4, rough: 0.14, trembles: 31, by: 0.2 })
const snarl = (s, f) =>
  s.voice(0, 0.5, [f * 0.9, f * 1.5, f * 0.8], { mouth: 3, rough: 0.14, trembles: 33, by: 0.2, rises: 0.02 })
const bark = (s, times, lasts, f, high = 1.5, options) =>
  often(times, t => s.voice(t, lasts, [f, f * high, f * 0.85], { mouth: 2.6, rough: 0.06, rises: 0.015, ...options }))
const moo = (s, f, lasts = 1.4) => s.voice(0, lasts, [f * 0.5, f * 0.62, f * 0.48], { mouth: 3.2, rises: 0.15 })
const bleat = (s, f, trembles) => s.voice(0, 0.8, [f * 1.1, f * 1.2, f], { mouth: 2.8, trembles, by: 0.09 })
const buzz = (s, pitch, loud = 0.6) =>
  s.voice(0, 1.3, [pitch, pitch * 1.2, pitch * 1.05], { mouth: 5, trembles: 31, by: 0.1, loud })
const hiss = (s, pitch = 5200) => s.noise(0, 0.7, [pitch, pitch * 0.8], 0.6, { rises: 0.1 })
const whistle = (s, times, lasts, pitches, loud = 0.4) =>
  often(times, t => s.tone(t, lasts, pitches, loud, { rises: 0.015 }))
const trumpet = (s, f) =>
  s
    .voice(0, 1.3, [f * 2.2, f * 3.8, f * 3.4, f * 2.6], { mouth: 1.7, rough: 0.1, rises: 0.06 })
    .voice(0, 1.2, [f * 0.5, f * 0.45], { mouth: 4, loud: 0.3 })
/// A small bird's song: as many notes as its name tells, and always the same ones.
const song = (s, f, dice) => {
  for (let t = 0, i = 0; t < 1.3; i++) {
    const high = 2300 + 2600 * dice(i)
    const lasts = 0.05 + 0.1 * dice(i + 20)
    s.tone(t, lasts, [high, high * (0.75 + 0.6 * dice(i + 40))], 0.4, { rises: 0.015 })
    t += lasts + 0.03 + 0.12 * dice(i + 60)
  }
}

const callers = [
  ['cow', 1.6, (s, f) => moo(s, f)],
  ['yak', 0.9, (s, f) => moo(s, f * 0.8, 0.8)],
  ['muskox', 1.3, (s, f) => moo(s, f * 0.75, 1.1)],
  ['gnu', 0.9, (s, f) => bark(s, [0, 0.35], 0.25, f * 0.6, 0.8, { mouth: 3 })],
  [
    'camel',
    1.8,
    (s, f) => s.voice(0, 1.6, [f * 0.9, f * 1.5, f * 0.8], { mouth: 2.6, trembles: 17, by: 0.12, rises: 0.2 }),
  ],
  ['giraffe', 1.4, (s, f) => s.voice(0, 1.2, [f * 0.45, f * 0.5, f * 0.42], { mouth: 2, rises: 0.3, loud: 0.6 })],
  ['moose', 1.8, (s, f) => s.voice(0, 1.6, [f * 0.8, f * 1.5, f * 1.6, f * 0.9], { mouth: 1.8, rises: 0.2 })],
  ['reindeer', 0.9, (s, f) => bark(s, [0, 0.3, 0.55], 0.2, f * 0.55, 0.85)],
  ['elephant mammooth deinotherium', 1.6, trumpet],
  ['sheep', 0.9, (s, f) => bleat(s, f, 8)],
  ['ibex', 0.9, (s, f) => bleat(s, f * 1.3, 12)],
  ['pig', 0.7, (s, f) => bark(s, [0, 0.26], 0.2, f * 0.55, 0.85, { mouth: 4, rough: 0.14, trembles: 34, by: 0.2 })],
  [
    'boar entelodon',
    0.9,
    (s, f) =>
      s
        .voice(0, 0.5, [f * 0.5, f * 0.4], { mouth: 4, rough: 0.16, trembles: 28, by: 0.25 })
        .noise(0.5, 0.2, [900], 0.5),
  ],
  ['tapir', 0.8, (s, f) => whistle(s, [0], 0.6, [1500, 2300, 1700])],
  ['hippo', 1.6, (s, f) => bark(s, [0, 0.5, 0.8, 1.05, 1.3], 0.22, f * 0.5, 0.8, { mouth: 3, rough: 0.1 })],
  [
    'rhino woollyrhino',
    1,
    (s, f) =>
      s.noise(0, 0.4, [600, 300], 1, { rises: 0.05 }).voice(0.4, 0.5, [f, f * 1.4, f], { mouth: 2.5, loud: 0.5 }),
  ],
  ['horse wildhorse', 1.3, s => s.voice(0, 1.2, [620, 900, 700, 460], { mouth: 2, trembles: 13, by: 0.08 })],
  ['zebra', 1, s => bark(s, [0, 0.28, 0.5, 0.72], 0.17, 700, 1.6, { mouth: 1.8 })],
  [
    'wolf',
    2.4,
    (s, f, dice, name) =>
      /\d/.test(name)
        ? snarl(s, f)
        : s.voice(0, 2.2, [f * 1.1, f * 2.1, f * 2, f * 1.3], { mouth: 1.5, rough: 0.01, rises: 0.3 }),
  ],
  ['fox', 0.9, (s, f) => bark(s, [0, 0.22, 0.44], 0.13, f * 2.4, 1.3)],
  [
    'hyena',
    1.2,
    (s, f) =>
      often(
        [0, 0.17, 0.33, 0.48, 0.62, 0.75],
        (t, p) => s.voice(t, 0.12, [p, p * 1.5], { mouth: 1.8, rises: 0.01 }),
        f * 1.6,
        1.07,
      ),
  ],
  ['bear cavebear', 1.7, roar],
  ['volverine lycaenops', 1.1, (s, f) => growl(s, f * 1.2)],
  ['tiger smilodon', 1.7, (s, f) => roar(s, f * 0.8)],
  ['snowleopard', 0.9, (s, f) => s.voice(0, 0.7, [f * 1.1, f * 1.6, f], { mouth: 2.2, rough: 0.1, rises: 0.08 })],
  ['cat', 0.8, s => s.voice(0, 0.65, [520, 780, 560], { mouth: 2.2, rises: 0.08 })],
  ['cat_purr', 2, s => s.voice(0, 1.9, [38, 42, 38], { mouth: 6, trembles: 24, by: 0.5 })],
  [
    'monkey',
    1.1,
    (s, f) =>
      often(
        [0, 0.16, 0.32, 0.5, 0.68],
        (t, p) => s.voice(t, 0.13, [p, p * 1.6], { mouth: 1.6, rises: 0.01 }),
        f * 1.6,
        1.1,
      ),
  ],
  [
    'orangutan',
    1.8,
    (s, f) =>
      often(
        [0, 0.4, 0.8, 1.2],
        (t, p) => s.voice(t, 0.36, [p, p * 1.3, p], { mouth: 1.8, rises: 0.08 }),
        f * 0.8,
        0.93,
      ),
  ],
  [
    'gigantopithecus',
    1.6,
    (s, f) =>
      often([0, 0.35, 0.7], (t, p) => s.voice(t, 0.3, [p, p * 0.8], { mouth: 2.4, rough: 0.12 }), f * 0.9, 0.85),
  ],
  [
    'koala',
    1.7,
    (s, f) =>
      often(
        [0, 0.5, 1],
        (t, p) =>
          s
            .voice(t, 0.22, [p * 1.6, p * 1.8], { mouth: 2, rough: 0.15, loud: 0.6 })
            .voice(t + 0.22, 0.25, [p, p * 0.8], { mouth: 3, trembles: 30, by: 0.2 }),
        f * 0.5,
      ),
  ],
  ['rat', 0.5, s => whistle(s, [0, 0.13, 0.24], 0.07, [2600, 3400, 2800])],
  ['bat', 0.5, s => whistle(s, [0, 0.07, 0.13, 0.3, 0.36], 0.04, [6200, 4600], 0.3)],
  ['marmot', 0.7, s => whistle(s, [0], 0.45, [2500, 2900, 2700])],
  ['goldenmole', 0.4, s => whistle(s, [0, 0.12], 0.08, [1500, 1900])],
  [
    'owl',
    1.3,
    s => s.tone(0, 0.25, [400, 370], 0.6, { rises: 0.05 }).tone(0.45, 0.6, [410, 350], 0.7, { rises: 0.07 }),
  ],
  ['chicken', 1, (s, f) => bark(s, [0, 0.24, 0.46, 0.7], 0.1, f * 1.5, 1.25, { mouth: 2.2 })],
  [
    'turkey',
    0.9,
    (s, f) => s.voice(0, 0.75, [f * 1.8, f * 2, f * 1.4], { mouth: 2, trembles: 13, by: 0.4, rises: 0.02 }),
  ],
  ['goose', 0.9, (s, f) => bark(s, [0, 0.3], 0.24, f * 1.3, 1.35, { mouth: 2 })],
  [
    'parrot cockatoo',
    0.9,
    (s, f) =>
      often(
        [0, 0.33],
        (t, p) =>
          s.voice(t, 0.28, [p, p * 1.7, p * 1.2], { mouth: 1.9, rough: 0.2, trembles: 40, by: 0.12, rises: 0.02 }),
        f * 2.4,
        1.1,
      ),
  ],
  [
    'toucan',
    1,
    (s, f) => bark(s, [0, 0.22, 0.44, 0.66], 0.13, f * 0.9, 0.9, { mouth: 3.4, rough: 0.14, trembles: 45, by: 0.2 }),
  ],
  [
    'stellerseagle',
    1.2,
    s => often([0, 0.18, 0.35, 0.5, 0.64], (t, p) => s.tone(t, 0.13, [p, p * 0.75], 0.4, { rises: 0.01 }), 2900, 0.94),
  ],
  ['vulture', 0.9, (s, f) => hiss(s, 2600).voice(0, 0.6, [f * 0.5, f * 0.4], { mouth: 5, rough: 0.2, loud: 0.5 })],
  [
    'roadrunner',
    1.4,
    s => often([0, 0.22, 0.44, 0.66, 0.88], (t, p) => s.tone(t, 0.2, [p, p * 0.85], 0.5, { rises: 0.03 }), 620, 0.92),
  ],
  ['blackgrouse', 1.5, s => s.voice(0, 1.3, [420, 520, 440], { mouth: 1.4, trembles: 11, by: 0.25, rises: 0.1 })],
  ['gastornis', 1.2, (s, f) => bark(s, [0, 0.5], 0.42, f * 0.7, 1.2, { mouth: 1.7, rises: 0.05 })],
  ['blackbird robin bluebird cardinal goldfinch', 1.5, song, 2],
  [
    'beluga',
    1.8,
    (s, f, dice) =>
      often([0, 0.5, 0.9], (t, p) => s.tone(t, 0.35, [p, p * (1 + dice(t * 10)), p * 1.2], 0.5, { rises: 0.05 }), 900),
  ],
  ['seal leopardseal', 1.2, (s, f) => bark(s, [0, 0.33, 0.66], 0.24, f * 0.8, 1.2, { rough: 0.12 })],
  ['otter', 0.7, s => whistle(s, [0, 0.16, 0.3], 0.11, [1500, 2200, 1800])],
  ['shark', 1, s => s.noise(0, 0.8, [180, 420], 1, { rises: 0.25, type: 'lowpass' })],
  ['wasp', 1.4, s => buzz(s, 190)],
  ['mosquito', 1.4, s => buzz(s, 540, 0.4)],
  ['dragonfly', 1.2, s => s.voice(0, 1, [44, 48, 44], { mouth: 14, trembles: 22, by: 0.3 })],
  [
    'locust',
    1.2,
    s => {
      for (let t = 0; t < 1; t += 0.045) s.noise(t, 0.02, [4800], 0.5, { sharp: 6 })
    },
  ],
  ['ant termite', 0.5, s => s.grains(9, 0.008, [4000, 7000], 0.6)],
  ['spider', 0.8, s => s.grains(16, 0.014, [1800, 3600], 0.7)],
  ['crab', 0.5, s => often([0, 0.1, 0.24, 0.31], t => s.noise(t, 0.02, [2300], 0.8))],
  ['kobra', 1, s => hiss(s)],
  ['monitor', 0.9, s => hiss(s, 3400)],
  [
    'crocodile',
    1.8,
    (s, f) =>
      s.voice(0, 1.6, [f * 0.25, f * 0.3, f * 0.24], { mouth: 5, rough: 0.1, trembles: 19, by: 0.3, rises: 0.2 }),
  ],
  ['frog', 0.6, s => often([0, 0.28], t => s.voice(t, 0.2, [260, 330], { mouth: 3, trembles: 45, by: 0.25 }))],
  [
    'tyrannosaurus carnotaurus',
    2.4,
    (s, f) =>
      s
        .voice(0, 2.1, [f * 0.8, f * 1.2, f * 0.5], { mouth: 3, rough: 0.16, trembles: 24, by: 0.2, rises: 0.15 })
        .noise(0, 1.8, [f * 8, f * 4], 0.35, { rises: 0.2 }),
  ],
  [
    'triceratops stegosaurus ankylosaurus nigersaurus',
    1.8,
    (s, f) => s.voice(0, 1.6, [f * 0.8, f, f * 0.6], { mouth: 2.2, rough: 0.05, rises: 0.25 }),
  ],
  [
    'parasaurolophus',
    2.2,
    (s, f) => s.voice(0, 2, [f * 1.6, f * 2.2, f * 2.1, f * 1.7], { mouth: 1.2, rough: 0.01, rises: 0.2 }),
  ],
  [
    'velociraptor oviraptor',
    1,
    (s, f) =>
      often(
        [0, 0.26, 0.5],
        (t, p) => s.voice(t, 0.2, [p, p * 2, p * 1.4], { mouth: 1.8, rough: 0.16, rises: 0.01 }),
        f * 1.8,
        1.08,
      ),
  ],
  ['rhamphorhynchus', 0.9, (s, f) => s.voice(0, 0.7, [f * 2.6, f * 4, f * 2.4], { mouth: 1.5, rough: 0.1 })],
  [
    'fire_dragon',
    3.4,
    (s, f) =>
      s
        .voice(0, 3, [f * 1.1, f * 1.7, f * 1.2, f * 0.7], { mouth: 3, rough: 0.16, trembles: 23, by: 0.2, rises: 0.2 })
        .noise(0, 2.6, [500, 1400, 400], 0.5, { rises: 0.4 }),
  ],
  [
    'ice_dragon',
    2.8,
    (s, f) =>
      s
        .voice(0, 2.4, [f * 1.8, f * 2.6, f * 1.5], { mouth: 2.2, rough: 0.08, trembles: 15, by: 0.08, rises: 0.2 })
        .tone(0.2, 2, [2100, 1700], 0.08, { rises: 0.3 }),
  ],
  [
    'jungle_wyvern',
    1.3,
    (s, f) =>
      s.voice(0, 1.1, [f * 2, f * 3.6, f * 1.8], { mouth: 2, rough: 0.16, trembles: 33, by: 0.12, rises: 0.04 }),
  ],
  [
    'granny',
    1.6,
    s =>
      often(
        [0, 0.22, 0.42, 0.6, 0.77, 0.94],
        (t, p) => s.voice(t, 0.16, [p, p * 0.8], { mouth: 2.6, rough: 0.14, rises: 0.01 }),
        340,
        0.95,
      ),
  ],
  [
    'mimicer',
    1.6,
    s => s.voice(0, 1.4, [300, 310, 620, 280], { mouth: 2, rough: 0.05, trembles: 6, by: 0.1, rises: 0.2 }),
  ],
  [
    'slenderman',
    2.4,
    s =>
      s
        .voice(0, 2.2, [62, 58, 66], { mouth: 6, rough: 0.2, rises: 0.8 })
        .noise(0, 2, [3000, 5000], 0.3, { rises: 0.8, sharp: 4 }),
  ],
]
const living = /^(faunel|beastmere|skytrove|wyrmhold|granny|mimicer|slenderman)/
/// Its kind: without the package, and what happens to it.
const kindOf = name =>
  name
    .replace(/^(faunel|beastmere|skytrove|wyrmhold)_/, '')
    .replace(/(_(hurt|death|idle|random|child|attack|call))*(_?\d+)?$/, '')

/// A sound of its own for a name; `loops` makes its end run into its beginning.
export const make = async (name, size = 1, loops = false) => {
  const f = Math.max(48, Math.min(1600, 260 / Math.max(0.12, size) ** 0.85))
  const alive = living.test(name)
  const kind = kindOf(name)
  let seed = 7
  for (const letter of name) seed = (seed * 31 + letter.charCodeAt(0)) % 65521
  const dice = i => {
    const x = Math.sin(seed + i * 12.9898) * 43758.5453
    return x - Math.floor(x)
  }
  const caller = alive && callers.find(([kinds]) => kinds.split(' ').includes(kind))
  const thing = things.find(([words]) => words.test(name))
  const strange = alive && !caller && thing === things[things.length - 1] // nobody has said how it calls
  const [, seconds, write, loud = 1] = caller || (strange ? [0, 1.7, size > 1.1 ? roar : growl] : thing)
  const score = new Score(seconds, loops)
  const calls = caller || strange
  calls ? write(score, f, dice, name) : write(score, name)
  // Each has its own pitch; the hurt cry out, and the young are high.
  const pace =
    (0.93 + 0.14 * dice(1)) *
    (/child|young|baby/.test(name) ? 1.6 : /hurt|attack/.test(name) ? 1.3 : /death/.test(name) ? 0.85 : 1)
  return evened(await score.audio.startRendering(), loops, pace, loud * (calls ? Math.sqrt(size) : 1))
}
/// As loud to an ear, which hardly hears what is low, as it is to be, so much faster, and without a click at the end.
const evened = (buffer, loops, pace, loud) => {
  const points = buffer.getChannelData(0)
  const blend = loops ? Math.min(6400, points.length >> 2) : 0
  const from = points.length - blend
  const length = Math.floor((from - 1) / pace)
  for (let i = 0; i < blend; i++) points[i] = (points[i] * i) / blend + points[from + i] * (1 - i / blend)
  const out = new AudioBuffer({ length, sampleRate: RATE })
  const to = out.getChannelData(0)
  let most = 1e-4
  let heard = 0
  let level = 0
  let loudest = 1e-6
  for (let i = 0; i < length; i++) {
    const at = i * pace
    const whole = Math.floor(at)
    const point = points[whole] + (points[whole + 1] - points[whole]) * (at - whole)
    to[i] = point * (loops ? 1 : Math.min(1, 8 * (1 - i / length)))
    most = Math.max(most, Math.abs(to[i]))
    heard = 0.9 * (heard + to[i] - (to[i - 1] ?? 0))
    level += (heard ** 2 - level) / TENTH
    loudest = Math.max(loudest, level)
  }
  const times = loud * Math.min(0.9 / most, 0.1 / Math.sqrt(loudest))
  for (let i = 0; i < length; i++) to[i] *= times
  return out
}
