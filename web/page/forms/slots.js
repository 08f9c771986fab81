// Items in the lists of a form. What one has taken up stays in its slot for the game until it is laid down, so that a
// stack is in one place, always.
import { on, say } from '../line.js'
import { showStack } from '../text.js'
import { explain, hideTip, tellTip } from './tips.js'

const HOLD = 380
const TWICE = 300 // milliseconds
const lists = new Map() // by place: how many slots there are, and what is in them
const shown = new Map() // by place: the boxes that show them, by slot
const held = document.createElement('div') // follows the pointer
held.id = 'held'
held.className = 'slot'
held.hidden = true
held.append(document.createElement('span'), document.createElement('i'))
document.body.append(held)

let form = null
let rings = []
let taken = null // what one has taken up: { slot, count, half }
let last = 0 // the number of the last drag
const waiting = new Map()
const key = (location, list) => location + '\n' + list
const stackOf = ({ place: [location, list, i] }) => lists.get(key(location, list))?.stacks[i]

const refresh = slot => {
  const stack = stackOf(slot)
  const away = slot.away + (taken?.slot === slot ? taken.count : 0)
  explain(slot.box, showStack(slot.box, stack, (stack?.[1] ?? 0) - away))
  const size = lists.get(key(slot.place[0], slot.place[1]))?.size
  slot.box.classList.toggle('none', size !== undefined && slot.place[2] > size)
  slot.box.classList.toggle('taken', away > 0)
}
const each = (place, act) => {
  for (const slots of shown.get(place)?.values() ?? []) slots.forEach(act)
}

/// All is told again.
const begin = () => {
  lists.clear()
  waiting.clear()
  taken = null
  for (const slots of shown.values()) for (const boxes of slots.values()) for (const slot of boxes) slot.away = 0
}
on('welcome', begin)
on('lists', news => {
  for (const [location, list, size, ...changed] of news) {
    const place = key(location, list)
    const known = lists.get(place) ?? { stacks: [] }
    const grows = known.size !== size
    known.size = size
    lists.set(place, known)
    for (const [i, stack] of changed) {
      known.stacks[i] = stack
      if (!grows) shown.get(place)?.get(i)?.forEach(refresh)
    }
    if (grows) each(place, refresh)
  }
  queueMicrotask(check) // when the answers that came along have been heard
})
/// Others may have taken what one holds.
const check = () => {
  if (!taken) return
  const stack = stackOf(taken.slot)
  const left = (stack?.[1] ?? 0) - taken.slot.away
  if (left <= 0 || stack[0] !== taken.name) layDown()
  else if (left < taken.count) {
    taken.count = left
    carry()
  }
}
on('drags', answers => {
  for (const [n, moved] of answers) {
    waiting.get(n)?.(moved)
    waiting.delete(n)
  }
})
const ask = (what, then) => {
  waiting.set(++last, then ?? (() => {}))
  say({ form, n: last, ...what })
}

// ---- Taking up and laying down

const carry = () => {
  held.hidden = !taken
  document.body.classList.toggle('carries', !!taken)
  if (taken) showStack(held, stackOf(taken.slot), taken.count)
}
const follow = (x, y, isLed) => {
  held.style.left = x + 'px'
  held.style.top = y + 'px'
  held.classList.toggle('led', !!isLed)
}
const take = (slot, half) => {
  const stack = stackOf(slot)
  const there = (stack?.[1] ?? 0) - slot.away
  if (there <= 0) return
  taken = { slot, name: stack[0], count: half ? Math.ceil(there / 2) : there }
  held.style.width = held.style.height = slot.box.offsetWidth + 'px'
  refresh(slot)
  carry()
}
/// Back to where it never was gone from.
const layDown = () => {
  const slot = taken?.slot
  taken = null
  if (slot) refresh(slot)
  carry()
}
/// What the game refuses is seen to go back.
const flyBack = (slot, from, stack, count) => {
  const to = slot.box.getBoundingClientRect()
  if (!to.width || !stack) return
  const ghost = held.cloneNode(true)
  ghost.removeAttribute('id')
  ghost.hidden = false
  ghost.classList.add('ghost')
  ghost.style.width = ghost.style.height = to.width + 'px'
  showStack(ghost, stack, count)
  document.body.append(ghost)
  ghost.animate(
    [
      { left: from[0] + 'px', top: from[1] + 'px' },
      { left: to.x + to.width / 2 + 'px', top: to.y + to.height / 2 + 'px' },
    ],
    { duration: 220, easing: 'ease-in-out' },
  ).onfinish = () => {
    ghost.remove()
    slot.box.animate([{ transform: 'translateX(-3px)' }, { transform: 'translateX(3px)' }, {}], 140)
  }
}
const put = (slot, count) => {
  if (!taken) return
  const { slot: from } = taken
  const stack = stackOf(from)
  const { x, y, width, height } = slot.box.getBoundingClientRect()
  if (slot === from)
    return count < taken.count ? ((taken.count -= count), refresh(from), carry(), taken.count || layDown()) : layDown()
  from.away += count
  ask({ from: from.place, to: slot.place, count }, moved => {
    from.away -= count
    refresh(from)
    if (!moved) flyBack(from, [x + width / 2, y + height / 2], stack, count)
  })
  taken.count -= count
  if (taken.count <= 0) taken = null
  refresh(from)
  carry()
}

/// Beside the form is the world.
export const toss = most => {
  if (!taken) return
  const { slot: from, count } = taken
  const gone = Math.min(most, count)
  from.away += gone
  ask({ from: from.place, toss: true, count: gone }, () => {
    from.away -= gone
    refresh(from)
  })
  taken.count -= gone
  if (!taken.count) taken = null
  refresh(from)
  carry()
}

/// Where a shifted stack may go: on along the form's ring, which can pass a list several times. Without one it goes home,
/// or into what the form is about; a single slot elsewhere may be a dustbin.
const ways = ([location, list]) => {
  const is = ([l, n]) => l === location && n === list
  const ring = rings.find(ring => ring.some(is))
  if (ring) return ring.map((_, i) => is(ring[i]) && ring[(i + 1) % ring.length]).filter(to => to && !is(to))
  const places = [...shown.keys()].map(place => place.split('\n'))
  const home = places.filter(([l, n]) => l === 'current_player' && n === 'main')
  const isForThings = ([l, n]) =>
    /^(context|nodemeta:)/.test(l) || (l.startsWith('detached:') && lists.get(key(l, n))?.size > 1)
  return home.some(is) ? places.filter(isForThings) : home
}
const shift = (slot, [to, ...others]) => {
  if (to) ask({ from: slot.place, to, shift: true }, moved => moved || shift(slot, others))
  else slot.box.animate([{ transform: 'translateX(-3px)' }, { transform: 'translateX(3px)' }, {}], 140)
}

/// What one draws over some slots with the left button goes to all in equal parts; the rest stays in hand.
const fits = slot => {
  const stack = stackOf(slot)
  return !stack || stack[0] === taken.name || slot === taken.slot
}
const share = slots => {
  const part = Math.floor(taken.count / slots.length)
  for (const slot of slots) put(slot, part)
}

// ---- Hands

let press = null // a button or finger that is down: { slot, button, took, ran, x, y }
const slotAt = (x, y) => document.elementFromPoint(x, y)?.closest?.('.slot')?.cell
let clicked = { at: 0 }

/// A finger that stays lays down one, and one more in each slot that it comes to.
const oneByOne = now =>
  setTimeout(() => {
    if (press !== now || now.moved) return
    now.right = true
    put(now.slot, 1)
    navigator.vibrate?.(12)
  }, HOLD)
const down = (slot, e) => {
  if (e.button > 2) return
  e.preventDefault()
  slot.box.releasePointerCapture?.(e.pointerId)
  follow(e.clientX, e.clientY)
  const byFinger = e.pointerType !== 'mouse'
  const right = e.button === 2
  if (e.shiftKey && !taken) {
    if (stackOf(slot)) shift(slot, ways(slot.place))
    return
  }
  const now = performance.now()
  if (!right && clicked.slot === slot && now - clicked.at < TWICE && taken?.slot === slot) {
    clicked = { at: 0 }
    return ask({ from: slot.place, gather: true }, () => {
      if (taken?.slot === slot) take(slot)
    })
  }
  clicked = { slot, at: right ? 0 : now }
  press = { slot, right, at: e.timeStamp, x: e.clientX, y: e.clientY, id: e.pointerId, passed: new Set([slot]) }
  if (taken) {
    press.lays = true
    if (!right && !byFinger) press.shares = new Set(fits(slot) ? [slot] : [])
    if (right) put(slot, 1)
    else if (byFinger) oneByOne(press)
    return
  }
  take(slot, right)
  if (!byFinger || !taken) return
  press.waits = setTimeout(() => {
    if (press?.slot === slot && !press.moved) {
      layDown()
      take(slot, true)
      navigator.vibrate?.(12)
    }
  }, HOLD)
  tellTip(slot.box, e.clientX, e.clientY)
}
addEventListener('pointermove', e => {
  if (press?.id === e.pointerId && Math.hypot(e.clientX - press.x, e.clientY - press.y) > 8) press.moved = true
  if (taken) follow(e.clientX, e.clientY, press?.moved)
  if (!press || press.id !== e.pointerId) return
  if (taken && press.shares && !(e.buttons & 2)) {
    const slot = slotAt(e.clientX, e.clientY)
    if (slot && fits(slot) && press.shares.size < taken.count) press.shares.add(slot)
    for (const { box } of press.shares) box.classList.toggle('shares', press.shares.size > 1)
  }
  // The right button lays down one by one, also while the left one drags; when that is pressed, it is a move, too.
  if (!taken || !(press.right ? press.lays : e.buttons & 2)) return
  const slot = slotAt(e.clientX, e.clientY)
  if (slot && slot !== press.slot && (e.button === 2 || !press.passed.has(slot))) {
    press.passed.add(slot)
    put(slot, 1)
  }
})
addEventListener('pointerup', e => {
  if (!press || press.id !== e.pointerId) return
  const { slot: from, lays, right, waits, moved, at, shares } = press
  press = null
  for (const { box } of shares ?? []) box.classList.remove('shares')
  clearTimeout(waits)
  if (e.pointerType !== 'mouse') hideTip()
  if (!taken || (lays && right)) return
  if (waits && !moved && e.timeStamp - at < HOLD) take(from) // a busy machine may have taken a tap for more
  if (shares?.size > 1) return share([...shares])
  const slot = slotAt(e.clientX, e.clientY)
  if (lays) return slot ? put(slot, taken.count) : undefined
  if (slot && slot !== from) put(slot, taken.count)
  else if (!slot && moved && e.pointerType === 'mouse' && e.target.id === 'back') toss(taken.count)
  else if (!slot && moved) {
    flyBack(from, [e.clientX, e.clientY], stackOf(from), taken.count)
    layDown()
  }
})
addEventListener('pointercancel', () => {
  if (press) {
    clearTimeout(press.waits)
    press = null
    layDown()
  }
})

// ---- For forms

export const makeSlot = (location, list, i) => {
  const box = document.createElement('div')
  box.className = 'slot'
  box.append(document.createElement('span'), document.createElement('i'))
  const slot = (box.cell = { box, place: [location, list, i], away: 0 }) // away: on its way, as far as one sees
  box.addEventListener('pointerdown', e => down(slot, e))
  return box
}
/// After each drawing: these are the boxes that are seen now.
export const showSlots = (name, boxes, ringsNow) => {
  if (name !== form) begin()
  form = name
  rings = ringsNow
  shown.clear()
  for (const { cell: slot } of boxes) {
    const place = key(slot.place[0], slot.place[1])
    const i = slot.place[2]
    if (!shown.has(place)) shown.set(place, new Map())
    const slots = shown.get(place)
    slots.set(i, [...(slots.get(i) ?? []), slot])
    refresh(slot)
  }
  if (taken && !taken.slot.box.isConnected) taken = null
  carry()
}
export const carries = () => !!taken
export { layDown }
