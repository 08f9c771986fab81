// Creatures, players and things: glide between the places that the game tells, and move their parts.
import { on, onPacket, Packet } from './line.js'

const Role = { still: 0, trunk: 1, head: 2, leg: 3, arm: 4, wing: 5, sail: 6, tail: 7, wave: 8, shin: 9, faces: 10, flickers: 11, spins: 12, hinged: 13, swings: 14, tells: 15, jaw: 16, seat: 17, hand: 18, top: 19 }
const Pose = { stands: 0, sits: 1, lies: 2, dies: 3, eats: 4, strikes: 5, flies: 6, swims: 7 }
const DIGITS = [119, 36, 93, 109, 46, 107, 123, 37, 127, 111]  // which of seven pieces each has, from the top down
const CALLS = 8, HURT = 16, IN_THE_AIR = 32, SNEAKS = 64, UPRIGHT = 64, TILTED = 128, TURN = 2 * Math.PI  // animals call, clocks go
const SIT = 0.5, REAR = 0.5  // radians that an animal is raised when it sits, when it stands on its hind legs
const CLOSE = 0.12  // what is nearer to an eye than that isn't seen
/// How the joints of a long neck bend in flight, ahead, and in sleep, down to the ground.
const NECK = { 1: [-0.45, -1], 2: [0.2, 0.1], 3: [0.2, 0.85] }
const OWN = 14  // nodes that a shot flies at most until it is told
const FALLS = 0.9, SINKS = 0.25  // seconds that somebody takes who was killed
const { sin, cos, min, max, abs, exp, sign } = Math
/// From 0 to 1: the same for a body each time, another one for the next.
const chance = n => { const x = sin(n * 12.9898) * 43758.5453; return x - Math.floor(x) }
const clamp = (x, far) => max(-far, min(far, x))

// ---- Turns: three columns, where east, up and north lead. Written into `to`, so that a frame makes no garbage.

const turned = (to, yaw, pitch, roll) => {
  const sy = sin(yaw), cy = cos(yaw), sp = sin(pitch), cp = cos(pitch), sr = sin(roll), cr = cos(roll)
  to[0] = cy * cr + sy * sp * sr, to[1] = cp * sr, to[2] = sy * cr - cy * sp * sr
  to[3] = -cy * sr + sy * sp * cr, to[4] = cp * cr, to[5] = -sy * sr - cy * sp * cr
  to[6] = -sy * cp, to[7] = sp, to[8] = cy * cp
  return to
}
const times = (to, a, b) => {
  for (let c = 0; c < 9; c += 3) for (let r = 0; r < 3; r++) to[c + r] = a[r] * b[c] + a[3 + r] * b[c + 1] + a[6 + r] * b[c + 2]
  return to
}
const stretched = (to, x, y, z) => {
  for (let r = 0; r < 3; r++) to[r] *= x, to[3 + r] *= y, to[6 + r] *= z
  return to
}
/// `at` + the turned offset.
const moved = (to, at, turn, x, y, z) => {
  for (let r = 0; r < 3; r++) to[r] = at[r] + turn[r] * x + turn[3 + r] * y + turn[6 + r] * z
  return to
}
const between = (from, to) => { const d = (to - from) % TURN; return d > Math.PI ? d - TURN : d < -Math.PI ? d + TURN : d }

const turns = Array.from({ length: 96 }, () => new Float32Array(9)), places = Array.from({ length: 96 }, () => new Float64Array(3))
const own = new Float32Array(9), root = new Float32Array(9), base = new Float64Array(3), held = new Float32Array(9), hand = new Float64Array(3)

/// The least and the most that quads have along each axis.
const reach = quads => {
  const ends = [Infinity, Infinity, Infinity, -Infinity, -Infinity, -Infinity]
  for (let q = 0; q < quads.length; q += 16) for (let corner = 0; corner < 4; corner++) for (let i = 0; i < 3; i++) {
    const at = (quads[q + i] + (corner & 1) * quads[q + 3 + i] + (corner >> 1) * quads[q + 6 + i]) / 512
    ends[i] = min(ends[i], at), ends[3 + i] = max(ends[3 + i], at)
  }
  return ends
}

const onShoulder = ({ look, model }) => look.on === 0 && look.sits && model.head
/// Somebody of whom nothing is known yet.
const fresh = id => ({ id, at: new Float64Array(3), from: new Float64Array(3), to: new Float64Array(3), told: -1, takes: 0.1, yaw: 0, to_yaw: 0, aside: 0, to_aside: 0, pitch: 0, to_pitch: 0, roll: 0, light: 0xf, doing: 0, x: 0, z: 0, stride: chance(id), pace: 0.85 + 0.3 * chance(id + 0.5), speed: 0, flying: 0, lying: 0, over: false, sitting: 0, hanging: 0, rearing: 0, eating: 0, sneaking: 0, calling: 0, tilt: 0, ends: 0, sx: 1, sy: 1, sz: 1, tag: null, is_named: true })

export class Bodies {
  /// `quads` (quads.js) makes arrays, and draws them where they are and as they are turned. `names` is the element for
  /// the names above heads.
  constructor(quads, names) {
    this.quads = quads
    this.names = names
    this.models = []
    this.all = new Map()
    onPacket(Packet.model, data => this.learn(data))
    onPacket(Packet.places, data => this.move(data))
    on('welcome', () => {  // the game may have begun anew, and counts from the start
      for (const id of [...this.all.keys()]) this.dress(id, null)
      this.models.length = 0
    })
    on('bodies', news => { for (const [id, look] of Object.entries(news)) this.dress(+id, look) })
  }

  /// A kind's body: its parts and their quads.
  learn(data) {
    const whole = new Int32Array(data, 0, data.byteLength >> 2), reals = new Float32Array(data, 0, data.byteLength >> 2)
    const [, number, count] = whole
    const model = { parts: [], seat: null, top: null, hand: -1, head: false, neck: false, wings: false, hops: false, legs: 0, front: 0, trunk: 0, half: 0, lean: 0, length: 0 }
    let from = 12 + count * 28
    for (let i = 0; i < count; i++) {
      const at = 3 + i * 7, quads = whole[at + 2]
      const part = { parent: whole[at], role: whole[at + 1], x: reals[at + 3], y: reals[at + 4], z: reals[at + 5], phase: reals[at + 6], array: null }
      if (quads) part.array = this.quads.array(new Uint8Array(data, from, quads * 32)), part.reach = reach(new Int16Array(data, from, quads * 16))
      from += quads * 32
      const parent = model.parts[part.parent]
      part.dx = part.x - (parent?.x ?? 0), part.dy = part.y - (parent?.y ?? 0), part.dz = part.z - (parent?.z ?? 0)
      if (part.role === Role.trunk) model.trunk = part.y, model.half = part.reach ? part.reach[3] : 0, model.lean = part.phase
      if (part.role === Role.seat) model.seat = part
      if (part.role === Role.top) model.top = part
      if (part.role === Role.hand) model.hand = i
      if (part.role === Role.head) model.head = true, model.neck ||= part.phase > 0
      if (part.role === Role.sail) model.wings = true
      if (part.role === Role.leg) {
        const other = model.parts.findLast(leg => leg.role === Role.leg && abs(leg.z - part.z) < 0.01)
        model.hops ||= other?.phase === part.phase  // left and right together
        model.legs++, model.front = max(model.front, part.z)
      }
      model.length = max(model.length, abs(part.z))
      model.parts.push(part)
    }
    this.models[number] = model
  }

  /// What somebody looks like from now on; null: he is gone.
  dress(id, look) {
    let body = this.all.get(id)
    if (look === 'dies' && body?.model?.head) return body.ends = performance.now() / 1000 + FALLS + SINKS, body.doing = Pose.dies
    if (!look || look === 'dies') return this.forget(body)
    if (!body) this.all.set(id, body = fresh(id))
    body.look = look
    body.model = this.models[look.model]
    body.sx = look.size?.[0] ?? 1, body.sy = look.size?.[1] ?? 1, body.sz = look.size?.[2] ?? 1
    if (!look.name) return body.tag?.remove(), body.tag = null
    if (!body.tag) body.tag = document.createElement('div'), this.names.append(body.tag)
    body.tag.textContent = look.name
    body.tag.style.color = look.color ?? ''
  }

  forget(body) { body?.tag?.remove(), this.all.delete(body?.id) }

  move(data) {
    const head = new Int32Array(data, 0, 4), view = new DataView(data), now = performance.now() / 1000
    for (let p = 16; p < data.byteLength; p += 16) {
      const body = this.all.get(view.getUint32(p, true))
      if (!body) continue
      const fresh = body.told < 0
      const part = min(1, (now - body.told) / body.takes)  // of the way that he was on
      body.takes = 0.11  // the longest between two places, so that nobody halts when one comes late
      body.told = now
      let far = 0
      for (let i = 0; i < 3; i++) {
        const to = head[1 + i] + view.getInt16(p + 4 + i * 2, true) / 256
        body.from[i] += (body.to[i] - body.from[i]) * part, body.to[i] = to
        far = max(far, abs(to - body.at[i]))
      }
      body.to_yaw = view.getUint8(p + 10) / 256 * TURN
      body.to_aside = view.getInt8(p + 11) / 256 * TURN
      body.to_pitch = view.getInt8(p + 12) / 256 * TURN
      body.roll = view.getInt8(p + 13) / 256 * TURN
      body.light = view.getUint8(p + 14)
      body.doing = view.getUint8(p + 15)
      if (fresh) body.yaw = body.to_yaw
      if (fresh || far > (body.look.shot ? 30 : 6)) body.from.set(body.to), body.at.set(body.to), body.x = body.to[0], body.z = body.to[2]
      // What appears just ahead comes out of one's own gun.
      if (fresh && body.look.shot && this.eye && Math.hypot(body.to[0] - this.eye[0], body.to[1] - this.eye[1], body.to[2] - this.eye[2]) < OWN) body.fired = true, body.from.set(this.eye)
    }
  }

  /// After the world's whole quads, as seen from `eye`. `lift`: by how much one is higher than one's place, with what
  /// carries one.
  draw(shader, me, eye, lift) {
    const clock = performance.now() / 1000, passed = min(0.5, clock - (this.last ?? clock))
    this.last = clock
    this.eye = eye, this.lift = lift
    const ahead_x = -sin(me.yaw) * cos(me.pitch), ahead_y = sin(me.pitch), ahead_z = cos(me.yaw) * cos(me.pitch)
    // First those that carry others.
    for (const hangs of [false, true]) for (const body of this.all.values()) if (!!body.look.on === hangs && this.ready(body)) this.glide(body, me, clock, passed)
    for (const body of this.all.values()) {
      if (!this.ready(body)) continue
      if (body.ends && clock > body.ends) { this.forget(body); continue }
      const x = body.at[0] - eye[0], y = body.at[1] - eye[1], z = body.at[2] - eye[2]
      // What hangs on oneself would only be in the way, but for who sits there, and so would whoever stands where one
      // stands: all begin there.
      const within = body.model.hand >= 0 && Math.hypot(x, z) < 0.5 && y < 0 && y > -1.9
      const seen = x * ahead_x + y * ahead_y + z * ahead_z > -4 * max(1, body.sx) && (body.look.on !== 0 || onShoulder(body)) && !within
      if (seen) this.pose(body, me, clock), this.paint(shader, body, body.model.head)
      if (body.tag) this.label(body, seen, x, y, z)
    }
    this.quads.still(shader)
  }

  /// Its form may come after the news.
  ready(body) { return body.told >= 0 && (body.model ??= this.models[body.look.model]) }

  glide(body, me, clock, passed) {
    const part = min(1, (clock - body.told) / body.takes), { look, model } = body
    for (let i = 0; i < 3; i++) body.at[i] = body.from[i] + (body.to[i] - body.from[i]) * part
    const soft = 1 - exp(-passed * 12)
    // As one sees it, however unevenly the news come.
    if (passed > 0) body.speed += (Math.hypot(body.at[0] - body.x, body.at[2] - body.z) / passed - body.speed) * soft
    body.x = body.at[0], body.z = body.at[2]
    const doing = body.doing & 7, person = model.hand >= 0
    const carrier = look.on ? this.all.get(look.on) : null
    // People look about before they turn; whoever sits faces where his seat does.
    const facing = carrier?.model && look.sits ? carrier.yaw : look.faces ?? body.to_yaw, turns = between(body.yaw, facing)
    if (!person || look.on || body.speed > 0.5 || doing) body.yaw += turns * soft
    else if (abs(turns) > 0.8) body.yaw += (turns - sign(turns) * 0.8) * soft
    body.aside += ((person ? clamp(between(body.yaw, body.to_yaw), 1.3) : body.to_aside) - body.aside) * soft
    body.pitch += between(body.pitch, body.to_pitch) * soft
    const upright = !person && body.doing & UPRIGHT, hangs = upright && doing === Pose.lies
    const flies = doing === Pose.flies || doing === Pose.swims || (body.doing & IN_THE_AIR && doing !== Pose.dies && !hangs)
    body.flying += ((flies ? 1 : 0) - body.flying) * soft
    body.lying += (((doing === Pose.lies && !hangs) || doing === Pose.dies ? 1 : 0) - body.lying) * (1 - exp(-passed * 7))
    if (doing === Pose.dies || body.lying < 0.02) body.over = doing === Pose.dies  // some get up again
    body.hanging += ((hangs ? 1 : 0) - body.hanging) * soft
    body.rearing += ((upright && !hangs ? 1 : 0) - body.rearing) * soft
    body.sitting += ((doing === Pose.sits || (look.sits && person) ? 1 : 0) - body.sitting) * soft
    body.eating += ((doing === Pose.eats ? 1 : 0) - body.eating) * (1 - exp(-passed * 4))
    body.sneaking += ((person && body.doing & SNEAKS ? 1 : 0) - body.sneaking) * soft
    body.calling += ((body.doing & CALLS ? 1 : 0) - body.calling) * soft
    body.tilt = carrier ? carrier.tilt : body.doing & TILTED ? body.pitch : 0
    body.stride += min(4, body.speed / (max(0.08, model.trunk * body.sy) * 2.6)) * passed * body.pace
    if (body.fired) {
      const left = max(0, 1 - Math.hypot(body.at[0] - this.eye[0], body.at[2] - this.eye[2]) / 25)
      body.at[0] += 0.5 * left * cos(me.yaw), body.at[1] -= 0.33 * left, body.at[2] += 0.5 * left * sin(me.yaw)
    }
    // What carries oneself keeps up with one's own eyes.
    if (look.mine) body.at.set(me.shown), body.at[1] += this.lift
    if (onShoulder(body)) { // at the edge of one's view
      const s = sin(me.yaw), c = cos(me.yaw)
      body.at[0] = this.eye[0] - 0.66 * c - 0.8 * s, body.at[1] = this.eye[1] - 0.4, body.at[2] = this.eye[2] - 0.66 * s + 0.8 * c
      body.yaw = me.yaw - 0.5
    }
    const hips = model.trunk * body.sy * 0.9
    if (look.faces !== undefined) body.at[1] -= hips
    if (!carrier?.model) return
    const seat = look.sits && carrier.model.seat
    body.at.set(carrier.at)
    if (seat) body.roll = carrier.roll, moved(body.at, carrier.at, turned(own, carrier.yaw, carrier.tilt + carrier.rearing * REAR, carrier.roll), seat.x * carrier.sx, seat.y * carrier.sy - hips + raised(carrier), seat.z * carrier.sz - 0.8 * (look.behind ?? 0))
  }

  /// Where each part is now, and how it is turned.
  pose(body, me, clock) {
    const { model, look, flying, lying, sitting, sneaking, hanging, rearing, pace } = body, doing = body.doing & 7, person = model.hand >= 0
    const walk = min(1, body.speed * 0.9) * (1 - sitting) * (1 - lying), swing = min(0.75, 0.3 + body.speed * 0.12) * walk
    const gallop = model.legs !== 4 ? 0 : max(0, min(1, (body.speed - 3.5) / 2)) * walk, rides = sitting > 0.01 && !!this.all.get(look.on)?.model?.head
    const young = model.head && !person && body.sy < 0.9, time = clock * pace + 100 * chance(body.id)
    const tilted = body.doing & TILTED, curled = model.neck ? lying : 0
    let yaw = body.yaw, pitch = look.mine && !model.head ? 0 : body.tilt, roll = body.roll  // a cart's wall would stand before its driver's eyes
    base.set(body.at)
    if (look.lies) {  // beside each other, since they often lie on one spot
      yaw = time * 1.3, base[1] += 0.08 + 0.05 * sin(time * 2)
      base[0] += 0.4 * chance(body.id + 0.2) - 0.2, base[2] += 0.4 * chance(body.id + 0.7) - 0.2
    }
    if (lying > 0.01) {
      if (body.over && !person && !model.neck) roll = (roll < 0 ? -1 : 1) * lying * 1.55, base[1] += lying * model.half * body.sx  // some are rolled over by their package, too
      else if (person) {
        pitch += lying * 1.57, base[1] += lying * 0.16
        if (doing === Pose.lies) base[0] -= sin(yaw) * lying * 0.85, base[2] += cos(yaw) * lying * 0.85  // his middle is the bed's
      }
      else base[1] -= lying * model.trunk * body.sy * 0.82
    }
    if (sitting > 0.01 && look.on === undefined) {
      if (person) base[1] -= sitting * model.trunk * body.sy * 0.85
      else pitch += sitting * SIT, base[1] -= sitting * sin(SIT) * model.front * body.sy  // its front feet stay on the ground
    }
    if (model.hops) base[1] += walk * max(0, sin(TURN * body.stride)) * model.trunk * body.sy * 0.6
    if (hanging > 0.01) pitch -= hanging * 1.57, base[1] += hanging * 0.2  // from its feet, the head down
    if (rearing > 0.01) pitch += rearing * REAR, base[1] += raised(body)
    const left = body.ends ? min(1, (body.ends - clock) / SINKS) : 1  // of whoever sinks away
    stretched(turned(root, yaw, pitch, roll), body.sx * left, body.sy * left, body.sz * left)
    for (let i = 0; i < model.parts.length; i++) {
      const part = model.parts[i], { role, phase } = part
      const turn = turns[i], place = places[i], above = part.parent < 0 ? root : turns[part.parent]
      let x = part.dx, y = part.dy, z = part.dz, p = 0, t = 0, r = 0, wide = 1, tall = 1, deep = 0
      switch (role) {
        case Role.trunk:
          y += abs(sin(TURN * body.stride)) * walk * part.y * 0.05 - sneaking * part.y * 0.1
          p = 0.07 * gallop * sin(TURN * body.stride) - sneaking * 0.35 - flying * phase
          break
        case Role.head:
          if (phase) { // a long neck, joint by joint
            const [ahead, down] = NECK[phase]
            p = sin(time * 0.9 + part.y) * 0.04 + (tilted ? 0 : body.pitch * 0.25) + ahead * flying + down * curled
            t = between(yaw, body.to_yaw) * 0.2 + body.aside * 0.3 + 0.4 * curled
          } else {
            t = clamp(body.aside + (person ? 0 : between(yaw, body.to_yaw) * 1.5), person ? 1.3 : 0.8)
            if (walk < 0.1 && !lying && abs(t) < 0.1) t += glance(time, body.id)
            p = (tilted ? 0 : body.pitch * 0.8) + (doing === Pose.strikes && !person ? 0.25 * sin(time * 9) : 0.04 * sin(time * 1.4)) - (doing === Pose.lies ? lying * 0.25 : 0)
            p += sneaking * 0.35 + flying * model.lean - body.eating * (1.3 + 0.12 * sin(time * 7))
            if (!person) p -= 0.7 * SIT * sitting
            if (young) wide = tall = 1.3
          }
          break
        case Role.leg: {
          // From a trot, two across together, to a gallop: first the hind legs, then the others.
          const step = phase + gallop * ((part.z > 0 ? 0.5 : 0) + (part.x > 0 ? 0.12 : 0) - phase)
          p = sin(TURN * (body.stride + step)) * swing * (1 + 0.3 * gallop)
          if (person) p += sitting * (rides ? 0.95 : 1.45) + sneaking * 0.7, r = rides ? sign(part.x) * sitting * 0.5 : 0
          else if (doing === Pose.lies || curled > 0.05) p += lying * 1.35
          else if (sitting > 0.01) p += sitting * (part.z > 0 ? -SIT : 1.15)
          else if (rearing > 0.01) p += rearing * (part.z > 0 ? 0.7 + 0.5 * sin(time * 9 + TURN * phase) : -REAR)
          else p -= flying * (model.neck ? 1.1 : 0.6 + 0.3 * sin(time * 8 + TURN * phase))
          break
        }
        case Role.shin:
          p = -max(0, cos(TURN * (body.stride + phase))) * swing * 1.3 - sitting * (rides ? 0.8 : look.on && look.faces === undefined ? 0.5 : 1.35) - sneaking * 0.7
          break
        case Role.arm:
          p = sin(TURN * (body.stride + (phase > 0 ? 0.5 : 0))) * swing * 0.8 + 0.03 * sin(time * 1.3) + sitting * 0.5 + sneaking * 0.25
          if (phase === 1 && look.holds !== undefined) p += 0.35
          if (abs(phase) === 1) r = phase * 0.05
          if (doing === Pose.strikes && phase > 0) p = 0.8 + 0.7 * sin(time * 12)
          break
        case Role.wing: // folded along the side, and as wide as a real one when it opens
          r = phase * flying * (1.5 + 0.7 * sin(time * (part.y > 0.8 ? 7 : 15)))
          if (model.lean) p = flying * 1.57
          tall = 1 + flying * 1.6
          break
        case Role.sail:
          if (abs(phase) < 0.3) r = phase * sin(time * 2.5)
          else if (abs(phase) === 0.75) r = sign(phase) * (0.15 + 0.5 * sin(time * (part.array.count < 3 ? 42 : 3)))
          else if (abs(phase) === 1) { // along its side until it flies
            const fold = 1 - flying
            p = 1.25 * fold, t = -phase * 1.35 * fold, deep = 1 - 0.4 * fold
            r = phase * flying * (0.15 + 0.55 * sin(time * beat(part.y)))
          } else r = sign(phase) * ((flying - 1) * 2.9 + flying * 0.45 * sin(time * beat(part.y) - 0.9))
          break
        case Role.tail:
          if (phase === 2) p = -min(1.1, 0.06 + body.speed * 0.16) - 0.04 * sin(time * 3) // a cape
          else if (flying > 0.5) t = 0.28 * sin(time * (3 + min(8, body.speed * 3)) - part.z)
          else t = 0.14 * sin(time * (1.3 + walk * 4) + part.y * 2) * (1 - curled) - 0.45 * curled, p = person ? 0 : -SIT * sitting
          break
        case Role.wave: {
          const turn = TURN * (phase + body.stride * 1.5)
          x += sin(turn) * model.length * 0.16, t = -cos(turn) * 0.5
          break
        }
        case Role.faces:
          t = between(yaw, me.yaw)
          break
        case Role.flickers:
          tall = 1 + 0.15 * sin(time * 17)
          break
        case Role.spins:
          t = time * 5
          break
        case Role.swings:
          if (body.doing & CALLS) r = 0.13 * sin(time * TURN)
          break
        case Role.tells: {
          const minute = Math.round(me.time * 1440), digit = [minute / 600, minute / 60 % 10, minute / 10 % 6, minute % 10][phase / 7 | 0]
          if (!(body.doing & CALLS) || (phase < 28 && !(DIGITS[digit | 0] >> phase % 7 & 1))) wide = tall = 0
          break
        }
        case Role.hinged:
          t = body.aside * sign(body.sx), p = body.pitch  // the second of a pair is a mirror image
          break
        case Role.jaw:
          p = -0.5 * body.calling - (doing === Pose.strikes ? 0.3 + 0.3 * sin(time * 9) : 0)
      }
      moved(place, part.parent < 0 ? base : places[part.parent], above, x, y, z)
      if (p || t || r || tall !== 1) times(turn, above, stretched(turned(own, t, p, r), wide, tall, deep || wide))
      else turn.set(above)
      if (role === Role.jaw) moved(body.mouth ??= new Float64Array(3), place, turn, 0, 0, part.reach[5])
    }
  }

  // For forms of the page, which show somebody who stands about, by the number of his form.
  stander(number) {
    const model = this.models[number], body = model && { ...fresh(0), model, look: {}, low: Infinity, high: -Infinity, wide: 0 }
    if (!body) return
    this.pose(body, body, 0)
    model.parts.forEach(({ reach: ends }, i) => {
      for (let corner = 0; ends && corner < 8; corner++) {
        moved(hand, places[i], turns[i], ends[corner & 1 ? 3 : 0], ends[corner & 2 ? 4 : 1], ends[corner & 4 ? 5 : 2])
        body.low = min(body.low, hand[1]), body.high = max(body.high, hand[1]), body.wide = max(body.wide, 0.85 * Math.hypot(hand[0], hand[2]))
      }
    })
    return body
  }
  show(shader, body) {
    this.eye = body.from
    this.pose(body, body, performance.now() / 1000)
    this.paint(shader, body)
  }

  /// `yields`: one sees past whoever puts his nose into one's face.
  paint(shader, body, yields) {
    const { quads, eye } = this, { parts, hand: grip } = body.model
    quads.light(shader, body.look.glow ? 0xff : body.light, body.doing & HURT ? 0.55 : 0)
    for (let i = 0; i < parts.length; i++)
      if (parts[i].array && !(yields && around(parts[i].reach, places[i], turns[i], eye))) quads.piece(shader, parts[i].array, places[i][0] - eye[0], places[i][1] - eye[1], places[i][2] - eye[2], turns[i])
    const thing = this.models[body.look.holds]
    if (!thing || grip < 0 || body.lying > 0.5) return
    const flat = thing.parts[0].array.count > 6 // a picture with an edge, not a cube
    const size = flat ? 0.62 : 0.26
    times(held, turns[grip], stretched(turned(own, flat ? Math.PI / 2 : 0.6, 0, flat ? -0.5 : 0), size, size, size))
    moved(hand, places[grip], turns[grip], 0, flat ? 0.07 : -0.04, flat ? 0.22 : 0.12)  // pictures are held by their lower left
    quads.piece(shader, thing.parts[0].array, hand[0] - eye[0], hand[1] - eye[1], hand[2] - eye[2], held)
  }

  /// The name floats above the head.
  label(body, seen, x, y, z) {
    const { matrix: m, canvas } = this.quads, { style } = body.tag
    y += (body.model.top?.y ?? 1) * body.sy * (1 - 0.8 * body.lying) + 0.2
    const w = m[3] * x + m[7] * y + m[11] * z + m[15], far = Math.hypot(x, y, z), show = seen && w > 0.1 && far < 32
    if (body.is_named !== show) style.display = (body.is_named = show) ? '' : 'none'
    if (!show) return
    const right = (m[0] * x + m[4] * y + m[8] * z + m[12]) / w, up = (m[1] * x + m[5] * y + m[9] * z + m[13]) / w
    style.transform = `translate(-50%, -100%) translate(${((right + 1) / 2 * canvas.clientWidth).toFixed(1)}px, ${((1 - up) / 2 * canvas.clientHeight).toFixed(1)}px) scale(${max(0.6, min(1.2, 6 / far)).toFixed(2)})`
  }
}

/// Whether an eye is within a part.
const around = (reach, place, turn, eye) => {
  const x = eye[0] - place[0], y = eye[1] - place[1], z = eye[2] - place[2]
  if (x * x + y * y + z * z > 9) return false
  for (let i = 0; i < 3; i++) {
    const a = turn[3 * i], b = turn[3 * i + 1], c = turn[3 * i + 2], at = (a * x + b * y + c * z) / (a * a + b * b + c * c)
    if (at < reach[i] - CLOSE || at > reach[3 + i] + CLOSE) return false
  }
  return true
}
/// So much higher is somebody whose hind feet stay on the ground.
const raised = ({ rearing, model, sy }) => rearing * (sin(REAR) * model.front + (1 - cos(REAR)) * model.trunk) * sy
/// Big wings beat slowly.
const beat = high => high > 2 ? 3 : high > 0.8 ? 5 : 12
/// Now and then somebody who stands looks about, each time another way.
const glance = (time, id) => {
  const turn = time * 0.23 % 1, far = chance(id + Math.floor(time * 0.23)) * 2 - 1
  return turn < 0.5 || abs(far) < 0.3 ? 0 : 0.6 * far * sin((turn - 0.5) * TURN)
}
