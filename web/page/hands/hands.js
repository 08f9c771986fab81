// Keys and mouse. Others bind keys of their own, and keep the hands off the game while they need them.
import { on, say } from '../line.js'
import { me, tellLook, turn } from '../me.js'
import { held, walk } from './walk.js'

const view = document.getElementById('view')
const walking = {
  KeyW: 'w',
  KeyS: 's',
  KeyA: 'a',
  KeyD: 'd',
  Space: 'j',
  ShiftLeft: 'n',
  ShiftRight: 'n',
  KeyE: 'e',
  KeyZ: 'z',
}
const turning = { ArrowLeft: [1, 0], ArrowRight: [-1, 0], ArrowUp: [0, 1], ArrowDown: [0, -1] }
const turns = new Set()
const bound = new Map()
const busy = new Map()
const due = []
export const byTouch = matchMedia('(pointer: coarse)').matches

/// A key that does one thing each time; `what` stands in the list of keys.
export const bind = (code, what, act) => bound.set(code, { what, act })
export const press = code => bound.get(code)?.act()
export const keys = () =>
  [...bound].filter(([, { what }]) => what).map(([code, { what }]) => [code.replace(/^Key/, ''), what])

/// Walks, jumps, sneaks, runs or zooms as long as the letter is held.
export const hold = (letter, down) => {
  if (held.has(letter) === down) return
  walk()
  down ? held.add(letter) : held.delete(letter)
  tell()
}
const tell = more => {
  for (const { classList, dataset } of document.querySelectorAll('#buttons [data-hold]'))
    classList.toggle('held', held.has(dataset.hold))
  // thumbs are busy, so a phone's player steps up by himself
  say({ keys: [...held].join('') + (byTouch ? 'u' : ''), t: performance.now(), ...more })
}
on('welcome', () => tell())
const letGo = () => {
  walk()
  turns.clear()
  // a phone's buttons for these stay down
  for (const letter of held) if (!byTouch || !'nz'.includes(letter)) held.delete(letter)
  tell({ left: false, right: false })
}

/// Chat, forms and whatever else needs keys and mouse say so by a name of theirs, and let them go by the same. `end` is
/// how one leaves them.
export const occupy = (name, end) => {
  busy.set(name, end)
  letGo()
  document.exitPointerLock?.()
}
export const release = name => {
  if (!busy.delete(name)) return
  while (isFree() && due.length) due.shift()()
  if (isFree()) catchMouse()
}
export const isFree = () => !busy.size
/// What the game opens waits until whoever writes or reads has done with it.
export const whenFree = open => {
  isFree() ? open() : due.push(open)
}
/// What was opened last comes to its end, if it has one.
export const endLast = () => {
  const end = [...busy.values()].pop()
  end?.()
  return !!end
}
export const catchMouse = () => {
  if (!byTouch && !document.pointerLockElement) view.requestPointerLock?.()?.catch?.(() => {})
}

addEventListener('keydown', e => {
  if (!isFree() || e.target.matches?.('input, textarea') || e.metaKey || e.altKey || e.ctrlKey) return
  const { code, repeat } = e
  if (walking[code]) hold(walking[code], true)
  else if (turning[code]) turns.add(code)
  else if (/^Digit[1-9]$/.test(code)) say({ select: +code[5] })
  else if (bound.has(code)) {
    if (!repeat) press(code)
  } else return
  e.preventDefault()
})
addEventListener('keyup', ({ code }) => {
  walking[code] ? hold(walking[code], false) : turns.delete(code)
})
addEventListener('blur', letGo)

const caught = () => document.pointerLockElement === view
view.addEventListener('click', () => {
  if (isFree()) catchMouse()
})
document.addEventListener('pointerlockchange', () => {
  if (!caught()) letGo()
  else if (!isFree()) document.exitPointerLock() // it was asked for before a form or death came
})
addEventListener('mousemove', e => {
  if (caught()) turn(-e.movementX * 0.0025, -e.movementY * 0.0025)
})
addEventListener('mousedown', e => {
  if (caught() && e.button !== 1) {
    tellLook()
    say(e.button ? { right: true } : { left: true })
  }
})
addEventListener('mouseup', e => {
  if (caught() && e.button !== 1) say(e.button ? { right: false } : { left: false })
})
addEventListener('contextmenu', e => e.preventDefault())
let wheeled = 0
addEventListener('wheel', e => {
  if (!caught()) return
  wheeled += Math.abs(e.deltaY) < 30 ? e.deltaY / 30 : Math.sign(e.deltaY) // touch pads roll in small steps
  const step = Math.trunc(wheeled)
  if (!step) return
  wheeled -= step
  me.slot = ((me.slot - 1 + (step % me.slots) + me.slots) % me.slots) + 1
  say({ select: me.slot })
})
setInterval(() => {
  for (const code of turns) turn(...turning[code].map(v => v * 0.035))
}, 16)

bind('KeyQ', 'drop', () => say({ drop: 1 }))
bind('KeyF', 'full screen', () =>
  document.fullscreenElement ? document.exitFullscreen() : document.documentElement.requestFullscreen?.(),
)
