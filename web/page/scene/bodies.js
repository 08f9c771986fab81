// Creatures, players and things: what they look like, and where they are between the places that the game tells.
import { on, onPacket, Packet } from '../line.js'
import { carry, change, die, fresh, hips, isPerson, places, pose, poseOf, Role, turns } from './pose.js'
import { between, clamp, moved, stretched, times, TURN, turned } from './turns.js'

const HURT = 16 // of what is told of somebody
const OWN = 14
const FAST = 30 // nodes that a shot flies at most until it is told, and then until it is told again
const CLOSE = 0.12 // nodes; what is nearer to an eye isn't seen
const FALLS = 0.9 // seconds that somebody takes who was killed
const { sin, cos, min, max, abs, exp, sign } = Math
const own = new Float32Array(9)
const held = new Float32Array(9)
const hand = new Float64Array(3)

/// The least and the most that quads have along each axis.
const reach = quads => {
  const ends = [Infinity, Infinity, Infinity, -Infinity, -Infinity, -Infinity]
  for (let q = 0; q < quads.length; q += 16)
    for (let corner = 0; corner < 4; corner++)
      for (let i = 0; i < 3; i++) {
        const at = (quads[q + i] + (corner & 1) * quads[q + 3 + i] + (corner >> 1) * quads[q + 6 + i]) / 512
        ends[i] = min(ends[i], at)
        ends[3 + i] = max(ends[3 + i], at)
      }
  return ends
}

/// A body's parts, as models.cpp packs them: each with its quads, and where it is joined to the one that carries it.
const unpack = (data, quads) => {
  const whole = new Int32Array(data, 0, data.byteLength >> 2)
  const reals = new Float32Array(data, 0, data.byteLength >> 2)
  const parts = []
  let from = 12 + whole[2] * 28
  for (let at = 3; parts.length < whole[2]; at += 7) {
    const [parent, role, count] = whole.subarray(at)
    const [x, y, z, phase] = reals.subarray(at + 3)
    const above = parts[parent]
    const part = { parent, role, x, y, z, phase, array: null }
    part.dx = x - (above?.x ?? 0)
    part.dy = y - (above?.y ?? 0)
    part.dz = z - (above?.z ?? 0)
    part.joint = above?.role === Role.neck ? above.joint + 1 : 0
    if (count) {
      part.array = quads.array(new Uint8Array(data, from, count * 32))
      part.reach = reach(new Int16Array(data, from, count * 16))
      part.flat = part.reach[5] - part.reach[2] < 0.1 // a picture with an edge
    }
    from += count * 32
    parts.push(part)
  }
  return parts
}

/// What the roles of its parts tell of a body as a whole.
const modelOf = parts => {
  const one = role => parts.find(part => part.role === role) ?? null
  const legs = parts.filter(({ role }) => role === Role.leg)
  const trunk = one(Role.trunk) ?? one(Role.upright)
  parts.filter(({ role }) => role === Role.tells).forEach((part, i) => (part.piece = i))
  const isPair = (leg, other) => leg !== other && abs(leg.z - other.z) < 0.01
  return {
    parts,
    seat: one(Role.seat),
    top: one(Role.top),
    hand: parts.indexOf(one(Role.hand)),
    head: !!one(Role.head),
    neck: !!one(Role.neck),
    trunk: trunk?.y ?? 0,
    half: trunk?.reach?.[3] ?? 0,
    upright: trunk?.role === Role.upright,
    legs: legs.length,
    front: max(0, ...legs.map(leg => leg.z)),
    hops: legs.some(leg => legs.some(other => isPair(leg, other) && leg.phase === other.phase)),
    length: max(0, ...parts.map(part => abs(part.z))),
  }
}

const onShoulder = ({ look, model }) => look.on === 0 && look.sits && model.head

export class Bodies {
  /// `quads` (quads.js) makes arrays, and draws them where they are and as they are turned. `names` is the element for
  /// the names above heads.
  constructor(quads, names) {
    this.quads = quads
    this.names = names
    this.models = []
    this.all = new Map()
    onPacket(Packet.model, data => (this.models[new Int32Array(data, 4, 1)[0]] = modelOf(unpack(data, this.quads))))
    onPacket(Packet.places, data => this.move(data))
    on('welcome', () => {
      // the game may have begun anew, and counts from the start
      for (const id of [...this.all.keys()]) this.dress(id, null)
      this.models.length = 0
    })
    on('bodies', news => {
      for (const [id, look] of Object.entries(news)) this.dress(+id, look)
    })
  }

  /// What somebody looks like from now on; null: he is gone.
  dress(id, look) {
    let body = this.all.get(id)
    if (look === 'dies' && body?.model?.head) return die(body, performance.now() / 1000, FALLS)
    if (!look || look === 'dies') return this.forget(body)
    if (!body) this.all.set(id, (body = fresh(id)))
    body.look = look
    body.model = this.models[look.model]
    body.sx = look.size?.[0] ?? 1
    body.sy = look.size?.[1] ?? 1
    body.sz = look.size?.[2] ?? 1
    if (!look.name) {
      body.tag?.remove()
      return (body.tag = null)
    }
    if (!body.tag) {
      body.tag = document.createElement('div')
      this.names.append(body.tag)
    }
    body.tag.textContent = look.name
    body.tag.style.color = look.color ?? ''
  }

  forget(body) {
    body?.tag?.remove()
    this.all.delete(body?.id)
  }

  move(data) {
    const head = new Int32Array(data, 0, 4)
    const view = new DataView(data)
    const now = performance.now() / 1000
    for (let p = 16; p < data.byteLength; p += 16) {
      const body = this.all.get(view.getUint32(p, true))
      if (!body) continue
      const isNew = body.told < 0
      const part = min(1, (now - body.told) / body.takes) // of the way that he was on
      body.takes = 0.11 // the longest between two places, so that nobody halts when one comes late
      body.told = now
      let far = 0
      for (let i = 0; i < 3; i++) {
        const to = head[1 + i] + view.getInt16(p + 4 + i * 2, true) / 256
        body.from[i] += (body.to[i] - body.from[i]) * part
        body.to[i] = to
        far = max(far, abs(to - body.at[i]))
      }
      body.to_yaw = (view.getUint8(p + 10) / 256) * TURN
      body.to_aside = (view.getInt8(p + 11) / 256) * TURN
      body.to_pitch = (view.getInt8(p + 12) / 256) * TURN
      body.roll = (view.getInt8(p + 13) / 256) * TURN
      body.light = view.getUint8(p + 14)
      body.doing = view.getUint8(p + 15)
      if (isNew) body.yaw = body.to_yaw
      if (isNew || far > (body.look.shot ? FAST : 6)) {
        body.from.set(body.to)
        body.at.set(body.to)
        body.x = body.to[0]
        body.z = body.to[2]
      }
      // What appears just ahead comes out of one's own gun.
      if (
        isNew &&
        body.look.shot &&
        this.eye &&
        Math.hypot(body.to[0] - this.eye[0], body.to[1] - this.eye[1], body.to[2] - this.eye[2]) < OWN
      ) {
        body.fired = true
        body.from.set(this.eye)
      }
    }
  }

  /// After the world's whole quads, as seen from `eye`. `lift`: by how much one is higher than one's place, with what
  /// carries one.
  draw(shader, me, eye, lift) {
    const clock = performance.now() / 1000
    const passed = min(0.5, clock - (this.last ?? clock))
    this.last = clock
    this.eye = eye
    this.lift = lift
    const ahead_x = -sin(me.yaw) * cos(me.pitch)
    const ahead_y = sin(me.pitch)
    const ahead_z = cos(me.yaw) * cos(me.pitch)
    // First those that carry others.
    for (const hangs of [false, true])
      for (const body of this.all.values())
        if (!!body.look.on === hangs && this.ready(body)) this.glide(body, me, clock, passed)
    for (const body of this.all.values()) {
      if (!this.ready(body)) continue
      if (body.ends && clock > body.ends) {
        this.forget(body)
        continue
      }
      const x = body.at[0] - eye[0]
      const y = body.at[1] - eye[1]
      const z = body.at[2] - eye[2]
      // What hangs on oneself would only be in the way, but for who sits there, and so would whoever stands where one
      // stands: all begin there.
      const within = isPerson(body) && Math.hypot(x, z) < 0.5 && y < 0 && y > -1.9
      const seen =
        x * ahead_x + y * ahead_y + z * ahead_z > -4 * max(1, body.sx) &&
        (body.look.on !== 0 || onShoulder(body)) &&
        !within
      if (seen) {
        pose(body, me, clock)
        this.paint(shader, body, body.model.head)
      }
      if (body.tag) this.label(body, seen, x, y, z)
    }
    this.quads.still(shader)
  }

  /// Its form may come after the news.
  ready(body) {
    return body.told >= 0 && (body.model ??= this.models[body.look.model])
  }

  glide(body, me, clock, passed) {
    const part = min(1, (clock - body.told) / body.takes)
    const soft = 1 - exp(-passed * 12)
    const { look, model } = body
    for (let i = 0; i < 3; i++) body.at[i] = body.from[i] + (body.to[i] - body.from[i]) * part
    // As one sees it, however unevenly the news come.
    if (passed > 0) body.speed += (Math.hypot(body.at[0] - body.x, body.at[2] - body.z) / passed - body.speed) * soft
    body.x = body.at[0]
    body.z = body.at[2]
    body.carrier = look.on ? this.all.get(look.on) : null
    this.turn(body, soft)
    change(body, passed)
    this.besideMe(body, me)
    if (look.faces !== undefined) body.at[1] -= hips(model, body.sy)
    if (body.carrier?.model) carry(body)
  }
  /// People look about before they turn; whoever sits faces where his seat does.
  turn(body, soft) {
    const { look, carrier } = body
    const person = isPerson(body)
    const off = between(body.yaw, carrier?.model && look.sits ? carrier.yaw : (look.faces ?? body.to_yaw))
    if (!person || look.on || body.speed > 0.5 || poseOf(body)) body.yaw += off * soft
    else if (abs(off) > 0.8) body.yaw += (off - sign(off) * 0.8) * soft
    body.aside += ((person ? clamp(between(body.yaw, body.to_yaw), 1.3) : body.to_aside) - body.aside) * soft
    body.pitch += between(body.pitch, body.to_pitch) * soft
  }
  /// What belongs to oneself keeps up with one's own eyes.
  besideMe(body, me) {
    const { look, at } = body
    const { eye } = this
    const s = sin(me.yaw)
    const c = cos(me.yaw)
    if (body.fired) {
      // out of the muzzle, into the line of one's look
      const left = max(0, 1 - Math.hypot(at[0] - eye[0], at[2] - eye[2]) / 25)
      at[0] += 0.5 * left * c
      at[1] -= 0.33 * left
      at[2] += 0.5 * left * s
    }
    if (look.mine) {
      at.set(me.shown)
      at[1] += this.lift
    }
    if (onShoulder(body)) {
      at[0] = eye[0] - 0.66 * c - 0.8 * s
      at[1] = eye[1] - 0.4
      at[2] = eye[2] - 0.66 * s + 0.8 * c
      body.yaw = me.yaw - 0.5
    }
  }

  // For forms of the page, which show somebody who stands about, by the number of his form.
  stander(number) {
    const model = this.models[number]
    const body = model && { ...fresh(0), model, look: {}, low: Infinity, high: -Infinity, wide: 0 }
    if (!body) return
    pose(body, body, 0)
    model.parts.forEach(({ reach: ends }, i) => {
      for (let corner = 0; ends && corner < 8; corner++) {
        moved(hand, places[i], turns[i], ends[corner & 1 ? 3 : 0], ends[corner & 2 ? 4 : 1], ends[corner & 4 ? 5 : 2])
        body.low = min(body.low, hand[1])
        body.high = max(body.high, hand[1])
        body.wide = max(body.wide, 0.85 * Math.hypot(hand[0], hand[2]))
      }
    })
    return body
  }
  show(shader, body) {
    this.eye = body.from
    pose(body, body, performance.now() / 1000)
    this.paint(shader, body)
  }

  /// `yields`: one sees past whoever puts his nose into one's face.
  paint(shader, body, yields) {
    const { quads, eye } = this
    const { parts, hand: grip } = body.model
    quads.light(shader, body.look.glow ? 0xff : body.light, body.doing & HURT ? 0.55 : 0)
    for (let i = 0; i < parts.length; i++)
      if (parts[i].array && !(yields && around(parts[i].reach, places[i], turns[i], eye)))
        quads.piece(
          shader,
          parts[i].array,
          places[i][0] - eye[0],
          places[i][1] - eye[1],
          places[i][2] - eye[2],
          turns[i],
        )
    const thing = this.models[body.look.holds]
    if (!thing || grip < 0 || body.lying > 0.5) return
    const [{ flat }] = thing.parts
    const size = flat ? 0.62 : 0.26
    times(held, turns[grip], stretched(turned(own, flat ? Math.PI / 2 : 0.6, 0, flat ? -0.5 : 0), size, size, size))
    // pictures are held by their lower left
    moved(hand, places[grip], turns[grip], 0, flat ? 0.07 : -0.04, flat ? 0.22 : 0.12)
    quads.piece(shader, thing.parts[0].array, hand[0] - eye[0], hand[1] - eye[1], hand[2] - eye[2], held)
  }

  /// The name floats above the head.
  label(body, seen, x, y, z) {
    const { matrix: m, canvas } = this.quads
    const { style } = body.tag
    y += (body.model.top?.y ?? 1) * body.sy * (1 - 0.8 * body.lying) + 0.2
    const w = m[3] * x + m[7] * y + m[11] * z + m[15]
    const far = Math.hypot(x, y, z)
    const show = seen && w > 0.1 && far < 32
    if (body.is_named !== show) style.display = (body.is_named = show) ? '' : 'none'
    if (!show) return
    const right = (m[0] * x + m[4] * y + m[8] * z + m[12]) / w
    const up = (m[1] * x + m[5] * y + m[9] * z + m[13]) / w
    style.transform = `translate(-50%, -100%) translate(${(((right + 1) / 2) * canvas.clientWidth).toFixed(1)}px, ${(((1 - up) / 2) * canvas.clientHeight).toFixed(1)}px) scale(${max(0.6, min(1.2, 6 / far)).toFixed(2)})`
  }
}

/// Whether an eye is within a part.
const around = (reach, place, turn, eye) => {
  const x = eye[0] - place[0]
  const y = eye[1] - place[1]
  const z = eye[2] - place[2]
  if (x * x + y * y + z * z > 9) return false
  for (let i = 0; i < 3; i++) {
    const a = turn[3 * i]
    const b = turn[3 * i + 1]
    const c = turn[3 * i + 2]
    const at = (a * x + b * y + c * z) / (a * a + b * b + c * c)
    if (at < reach[i] - CLOSE || at > reach[3 + i] + CLOSE) return false
  }
  return true
}
