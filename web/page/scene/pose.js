// How bodies hold themselves, and how each of their parts moves.
import { between, clamp, moved, stretched, times, TURN, turned } from './turns.js'

/// As models.h has them.
export const Role = {
  still: 0,
  trunk: 1,
  upright: 2,
  neck: 3,
  head: 4,
  jaw: 5,
  leg: 6,
  shin: 7,
  arm: 8,
  wing: 9,
  wide_wing: 10,
  wing_tip: 11,
  whirs: 12,
  fin: 13,
  sail: 14,
  tail: 15,
  cape: 16,
  wave: 17,
  faces: 18,
  flickers: 19,
  spins: 20,
  hinged: 21,
  swings: 22,
  tells: 23,
  seat: 24,
  hand: 25,
  top: 26,
}
const Pose = { stands: 0, sits: 1, lies: 2, dies: 3, eats: 4, strikes: 5, flies: 6, swims: 7 }
const POSE = 7
const CALLS = 8
const IN_THE_AIR = 32
const SNEAKS = 64
const UPRIGHT = 64
const TILTED = 128 // of what is told; animals call, clocks go
const SIT = 0.5
const REAR = 0.5 // radians that an animal is raised when it sits, when it stands on its hind legs
const LEAN = 1.2 // radians that birds which stand upright lean ahead in flight
/// How the joints of a long neck bend in flight, ahead, and in sleep, down to the ground.
const NECK = [
  [-0.45, -1],
  [0.2, 0.1],
  [0.2, 0.85],
]
const DIGITS = [119, 36, 93, 109, 46, 107, 123, 37, 127, 111] // which of seven pieces each has, from the top down
const SINKS = 0.25 // seconds in which somebody goes who was killed
const { sin, cos, min, max, abs, exp, sign } = Math
/// From 0 to 1: the same for a body each time, another one for the next.
const chance = n => {
  const x = sin(n * 12.9898) * 43758.5453
  return x - Math.floor(x)
}

/// Somebody of whom nothing is known yet.
export const fresh = id => ({
  id,
  tag: null,
  is_named: true,
  sx: 1,
  sy: 1,
  sz: 1,
  carrier: null,
  light: 0xf,
  // Where he was when the game last told of it, where he is then to be, and where one sees him.
  from: new Float64Array(3),
  to: new Float64Array(3),
  at: new Float64Array(3),
  x: 0,
  z: 0,
  told: -1,
  takes: 0.1,
  speed: 0,
  yaw: 0,
  to_yaw: 0,
  aside: 0,
  to_aside: 0,
  pitch: 0,
  to_pitch: 0,
  roll: 0,
  tilt: 0,
  doing: 0,
  stride: chance(id),
  pace: 0.85 + 0.3 * chance(id + 0.5),
  over: false,
  ends: 0,
  // From 0 to 1: how much he does that.
  flying: 0,
  lying: 0,
  sitting: 0,
  hanging: 0,
  rearing: 0,
  eating: 0,
  sneaking: 0,
  calling: 0,
})

export const isPerson = ({ model }) => model.hand >= 0
const isTilted = ({ doing }) => !!(doing & TILTED)
export const poseOf = ({ doing }) => doing & POSE
/// He dies within so many seconds.
export const die = (body, clock, falls) => {
  body.ends = clock + falls + SINKS
  body.doing = Pose.dies
}
/// So much higher is somebody whose hind feet stay on the ground.
const raised = ({ rearing, model, sy }) => rearing * (sin(REAR) * model.front + (1 - cos(REAR)) * model.trunk) * sy

const toward = (body, name, does, soft) => {
  body[name] += ((does ? 1 : 0) - body[name]) * soft
}
/// Whatever he has begun or ended he does a little more, or less, than before.
export const change = (body, passed) => {
  const { model, look } = body
  const pose = poseOf(body)
  const person = isPerson(body)
  const soft = 1 - exp(-passed * 12)
  const upright = !person && body.doing & UPRIGHT
  const hangs = upright && pose === Pose.lies
  const dies = pose === Pose.dies
  toward(
    body,
    'flying',
    pose === Pose.flies || pose === Pose.swims || (body.doing & IN_THE_AIR && !dies && !hangs),
    soft,
  )
  toward(body, 'lying', (pose === Pose.lies && !hangs) || dies, 1 - exp(-passed * 7))
  toward(body, 'hanging', hangs, soft)
  toward(body, 'rearing', upright && !hangs, soft)
  toward(body, 'sitting', pose === Pose.sits || (look.sits && person), soft)
  toward(body, 'eating', pose === Pose.eats, 1 - exp(-passed * 4))
  toward(body, 'sneaking', person && body.doing & SNEAKS, soft)
  toward(body, 'calling', body.doing & CALLS, soft)
  if (dies || body.lying < 0.02) body.over = dies // some get up again
  body.tilt = body.carrier ? body.carrier.tilt : isTilted(body) ? body.pitch : 0
  body.stride += min(4, body.speed / (max(0.08, model.trunk * body.sy) * 2.6)) * passed * body.pace
}

const own = new Float32Array(9)
const root = new Float32Array(9)
const base = new Float64Array(3)
/// Whoever is carried goes where his seat is, or to whom he hangs on.
export const carry = body => {
  const { look, model, carrier, sy } = body
  const seat = look.sits && carrier.model.seat
  body.at.set(carrier.at)
  if (!seat) return
  body.roll = carrier.roll
  turned(own, carrier.yaw, carrier.tilt + carrier.rearing * REAR, carrier.roll)
  moved(
    body.at,
    carrier.at,
    own,
    seat.x * carrier.sx,
    seat.y * carrier.sy - hips(model, sy) + raised(carrier),
    seat.z * carrier.sz - 0.8 * (look.behind ?? 0),
  )
}
/// How high they are above his feet.
export const hips = (model, sy) => model.trunk * sy * 0.9

/// Of the body that was posed last: how its parts are turned, and where they are.
export const turns = Array.from({ length: 96 }, () => new Float32Array(9))
export const places = Array.from({ length: 96 }, () => new Float64Array(3))
/// What all its parts go by.
const now = {
  time: 0,
  yaw: 0,
  pose: 0,
  person: false,
  young: false,
  rides: false,
  walk: 0,
  swing: 0,
  gallop: 0,
  curled: 0,
}
/// What one part does: by how much it goes away from where it is at rest, turns and grows.
const part = { x: 0, y: 0, z: 0, yaw: 0, pitch: 0, roll: 0, wide: 1, tall: 1, deep: 0 }

/// Where he is as a whole, and how he lies, sits or rears there.
const settle = (body, clock) => {
  const { model, look, lying, sitting, hanging, rearing, sx, sy, sz } = body
  const { time, pose, person } = now
  let yaw = body.yaw
  let pitch = look.mine && !model.head ? 0 : body.tilt
  let roll = body.roll // a cart's wall would stand before its driver's eyes
  base.set(body.at)
  if (look.lies) {
    // beside each other, since they often lie on one spot
    yaw = time * 1.3
    base[1] += 0.08 + 0.05 * sin(time * 2)
    base[0] += 0.4 * chance(body.id + 0.2) - 0.2
    base[2] += 0.4 * chance(body.id + 0.7) - 0.2
  }
  if (lying > 0.01) {
    // some are rolled over by their package, too
    if (body.over && !person && !model.neck) {
      roll = (roll < 0 ? -1 : 1) * lying * 1.55
      base[1] += lying * model.half * sx
    } else if (person) {
      pitch += lying * 1.57
      base[1] += lying * 0.16
      // his middle is the bed's
      if (pose === Pose.lies) {
        base[0] -= sin(yaw) * lying * 0.85
        base[2] += cos(yaw) * lying * 0.85
      }
    } else base[1] -= lying * model.trunk * sy * 0.82
  }
  if (sitting > 0.01 && look.on === undefined) {
    if (person) base[1] -= sitting * model.trunk * sy * 0.85
    else {
      // its front feet stay on the ground
      pitch += sitting * SIT
      base[1] -= sitting * sin(SIT) * model.front * sy
    }
  }
  if (model.hops) base[1] += now.walk * max(0, sin(TURN * body.stride)) * model.trunk * sy * 0.6
  // from its feet, the head down
  if (hanging > 0.01) {
    pitch -= hanging * 1.57
    base[1] += hanging * 0.2
  }
  if (rearing > 0.01) {
    pitch += rearing * REAR
    base[1] += raised(body)
  }
  const left = body.ends ? min(1, (body.ends - clock) / SINKS) : 1 // of whoever sinks away
  stretched(turned(root, yaw, pitch, roll), sx * left, sy * left, sz * left)
  now.yaw = yaw
}

/// How far a body looks up, and aside of where it goes.
const nods = body => (isTilted(body) ? 0 : body.pitch)
const looksAside = body => between(now.yaw, body.to_yaw)

/// By their roles. Each is told where it is joined on a body at rest, x being above 0 on the right, and the phase of
/// its stride.
const moves = {
  [Role.trunk](body, { y }) {
    const { stride, sneaking } = body
    part.y += abs(sin(TURN * stride)) * now.walk * y * 0.05 - sneaking * y * 0.1
    part.pitch = 0.07 * now.gallop * sin(TURN * stride) - sneaking * 0.35
  },
  [Role.upright](body, limb) {
    moves[Role.trunk](body, limb)
    part.pitch -= body.flying * LEAN
  },
  [Role.neck](body, { y, joint }) {
    const [ahead, down] = NECK[joint]
    part.pitch = sin(now.time * 0.9 + y) * 0.04 + nods(body) * 0.25 + ahead * body.flying + down * now.curled
    part.yaw = looksAside(body) * 0.2 + body.aside * 0.3 + 0.4 * now.curled
  },
  [Role.head](body, limb) {
    if (limb.joint) return moves[Role.neck](body, limb)
    const { aside, lying, flying, sneaking, eating, sitting } = body
    const { time, person, pose } = now
    part.yaw = clamp(aside + (person ? 0 : looksAside(body) * 1.5), person ? 1.3 : 0.8)
    if (now.walk < 0.1 && !lying && abs(part.yaw) < 0.1) part.yaw += glance(time, body.id)
    part.pitch =
      nods(body) * 0.8 +
      (pose === Pose.strikes && !person ? 0.25 * sin(time * 9) : 0.04 * sin(time * 1.4)) -
      (pose === Pose.lies ? lying * 0.25 : 0)
    part.pitch += sneaking * 0.35 + (body.model.upright ? flying * LEAN : 0) - eating * (1.3 + 0.12 * sin(time * 7))
    if (!person) part.pitch -= 0.7 * SIT * sitting
    if (now.young) part.wide = part.tall = 1.3
  },
  [Role.leg](body, { x, z, phase }) {
    const { stride, sitting, sneaking, lying, rearing, flying, model } = body
    const { time, gallop, rides } = now
    // From a trot, two across together, to a gallop: first the hind legs, then the others.
    const step = phase + gallop * ((z > 0 ? 0.5 : 0) + (x > 0 ? 0.12 : 0) - phase)
    part.pitch = sin(TURN * (stride + step)) * now.swing * (1 + 0.3 * gallop)
    if (now.person) {
      part.pitch += sitting * (rides ? 0.95 : 1.45) + sneaking * 0.7
      part.roll = rides ? sign(x) * sitting * 0.5 : 0
    } else if (now.pose === Pose.lies || now.curled > 0.05) part.pitch += lying * 1.35
    else if (sitting > 0.01) part.pitch += sitting * (z > 0 ? -SIT : 1.15)
    else if (rearing > 0.01) part.pitch += rearing * (z > 0 ? 0.7 + 0.5 * sin(time * 9 + TURN * phase) : -REAR)
    else part.pitch -= flying * (model.neck ? 1.1 : 0.6 + 0.3 * sin(time * 8 + TURN * phase))
  },
  [Role.shin]({ stride, sitting, sneaking, look }, { phase }) {
    const bent = now.rides ? 0.8 : look.on && look.faces === undefined ? 0.5 : 1.35
    part.pitch = -max(0, cos(TURN * (stride + phase))) * now.swing * 1.3 - sitting * bent - sneaking * 0.7
  },
  [Role.arm]({ stride, sitting, sneaking, look }, { x }) {
    part.pitch =
      sin(TURN * (stride + (x > 0 ? 0.5 : 0))) * now.swing * 0.8 +
      0.03 * sin(now.time * 1.3) +
      sitting * 0.5 +
      sneaking * 0.25
    if (now.person) part.roll = sign(x) * 0.05
    if (now.person && x > 0 && look.holds !== undefined) part.pitch += 0.35
    if (now.pose === Pose.strikes && x > 0) part.pitch = 0.8 + 0.7 * sin(now.time * 12)
  },
  [Role.wing]({ flying, model }, { x, y }) {
    // as wide as a real one when it opens
    part.roll = sign(x) * flying * (1.5 + 0.7 * sin(now.time * (y > 0.8 ? 7 : 15)))
    if (model.upright) part.pitch = flying * 1.57
    part.tall = 1 + flying * 1.6
  },
  [Role.wide_wing]({ flying }, { x, y }) {
    const side = sign(x)
    const fold = 1 - flying
    part.pitch = 1.25 * fold
    part.yaw = -side * 1.35 * fold
    part.deep = 1 - 0.4 * fold
    part.roll = side * flying * (0.15 + 0.55 * sin(now.time * beat(y)))
  },
  [Role.wing_tip]({ flying }, { x, y }) {
    part.roll = sign(x) * (flying * 0.45 * sin(now.time * beat(y) - 0.9) - (1 - flying) * 2.9)
  },
  [Role.whirs](body, { x }) {
    part.roll = sign(x) * (0.15 + 0.5 * sin(now.time * 42))
  },
  [Role.fin](body, { x }) {
    part.roll = sign(x) * 0.2 * sin(now.time * 2.5)
  },
  [Role.sail](body, { x }) {
    part.roll = sign(x) * (0.15 + 0.5 * sin(now.time * 3))
  },
  [Role.tail]({ speed, flying, sitting }, { y, z }) {
    const { time, curled } = now
    if (flying > 0.5) part.yaw = 0.28 * sin(time * (3 + min(8, speed * 3)) - z)
    else {
      part.yaw = 0.14 * sin(time * (1.3 + now.walk * 4) + y * 2) * (1 - curled) - 0.45 * curled
      part.pitch = now.person ? 0 : -SIT * sitting
    }
  },
  [Role.cape]({ speed }) {
    part.pitch = -min(1.1, 0.06 + speed * 0.16) - 0.04 * sin(now.time * 3)
  },
  [Role.wave]({ stride, model }, { phase }) {
    const turn = TURN * (phase + stride * 1.5)
    part.x += sin(turn) * model.length * 0.16
    part.yaw = -cos(turn) * 0.5
  },
  [Role.faces](body, limb, me) {
    part.yaw = between(now.yaw, me.yaw)
  },
  [Role.flickers]() {
    part.tall = 1 + 0.15 * sin(now.time * 17)
  },
  [Role.spins]() {
    part.yaw = now.time * 5
  },
  [Role.swings]({ doing }) {
    if (doing & CALLS) part.roll = 0.13 * sin(now.time * TURN)
  },
  [Role.tells]({ doing }, { piece }, me) {
    const minute = Math.round(me.time * 1440)
    const digit = [minute / 600, (minute / 60) % 10, (minute / 10) % 6, minute % 10][(piece / 7) | 0]
    if (!(doing & CALLS) || (piece < 28 && !((DIGITS[digit | 0] >> (piece % 7)) & 1))) part.wide = part.tall = 0
  },
  // the second of a pair is a mirror image
  [Role.hinged]({ aside, pitch, sx }) {
    part.yaw = aside * sign(sx)
    part.pitch = pitch
  },
  [Role.jaw]({ calling }) {
    part.pitch = -0.5 * calling - (now.pose === Pose.strikes ? 0.3 + 0.3 * sin(now.time * 9) : 0)
  },
}

/// Fills `places` and `turns`. `me` is who looks on.
export const pose = (body, me, clock) => {
  const { model, speed, sitting, lying } = body
  const { parts } = model
  now.pose = poseOf(body)
  now.person = isPerson(body)
  now.time = clock * body.pace + 100 * chance(body.id)
  now.walk = min(1, speed * 0.9) * (1 - sitting) * (1 - lying)
  now.swing = min(0.75, 0.3 + speed * 0.12) * now.walk
  now.gallop = model.legs !== 4 ? 0 : max(0, min(1, (speed - 3.5) / 2)) * now.walk
  now.rides = sitting > 0.01 && !!body.carrier?.model?.head
  now.young = model.head && !now.person && body.sy < 0.9
  now.curled = model.neck ? lying : 0
  settle(body, clock)
  for (let i = 0; i < parts.length; i++) {
    const { role, parent, dx, dy, dz } = parts[i]
    const above = parent < 0 ? root : turns[parent]
    part.x = dx
    part.y = dy
    part.z = dz
    part.yaw = part.pitch = part.roll = part.deep = 0
    part.wide = part.tall = 1
    moves[role]?.(body, parts[i], me)
    const { yaw, pitch, roll, wide, tall, deep } = part
    moved(places[i], parent < 0 ? base : places[parent], above, part.x, part.y, part.z)
    if (pitch || yaw || roll || tall !== 1)
      times(turns[i], above, stretched(turned(own, yaw, pitch, roll), wide, tall, deep || wide))
    else turns[i].set(above)
    if (role === Role.jaw) moved((body.mouth ??= new Float64Array(3)), places[i], turns[i], 0, 0, parts[i].reach[5])
  }
}

/// Big wings beat slowly.
const beat = high => (high > 2 ? 3 : high > 0.8 ? 5 : 12)
/// Now and then somebody who stands looks about, each time another way.
const glance = (time, id) => {
  const turn = (time * 0.23) % 1
  const far = chance(id + Math.floor(time * 0.23)) * 2 - 1
  return turn < 0.5 || abs(far) < 0.3 ? 0 : 0.6 * far * sin((turn - 0.5) * TURN)
}
