// Words beside the pointer, for whatever has them.
import { fill } from '../text.js'

const HOLD = 450
const SLACK = 10 // milliseconds, points

const tip = document.createElement('div')
const texts = new WeakMap()
tip.id = 'tip'
tip.hidden = true
document.body.append(tip)
let over = null

export const explain = (element, text, paper, ink) => {
  text ? texts.set(element, { text, paper, ink }) : texts.delete(element)
  if (element === over) text ? fill(tip, text) : hideTip()
}
/// The nearest around, or an area of a form that lets clicks through.
const find = (element, x, y) => {
  while (element && !texts.has(element)) element = element.parentElement
  return (
    element ??
    [...document.querySelectorAll('#form .area')].reverse().find(area => {
      const r = area.getBoundingClientRect()
      return x >= r.left && x < r.right && y >= r.top && y < r.bottom
    })
  )
}
const move = (x, y) => {
  const { offsetWidth: wide, offsetHeight: high } = tip
  tip.style.left = Math.max(4, Math.min(x + 16, innerWidth - wide - 4)) + 'px'
  tip.style.top = Math.max(4, y + 20 + high > innerHeight ? y - high - 12 : y + 20) + 'px'
}
const show = e => {
  const byFinger = e.pointerType !== 'mouse'
  if (byFinger && Math.hypot(e.clientX - touched[0], e.clientY - touched[1]) < SLACK) return
  clearTimeout(stays)
  const now = e.buttons && byFinger ? null : find(e.target, e.clientX, e.clientY)
  if (now !== over) {
    over = now
    tip.hidden = !now
    if (now) {
      const { text, paper, ink } = texts.get(now)
      fill(tip, text)
      tip.style.background = paper || ''
      tip.style.color = ink || ''
    }
  }
  if (now) move(e.clientX, e.clientY)
}
addEventListener('pointermove', show)
export const hideTip = () => {
  tip.hidden = true
  over = null
}
// A finger that stays reads what a mouse reads by passing, and presses nothing.
let stays = 0
let since = 0
let read = false
let touched = [0, 0]
addEventListener(
  'pointerdown',
  e => {
    hideTip()
    clearTimeout(stays)
    read = false
    since = e.timeStamp
    touched = [e.clientX, e.clientY]
    if (e.pointerType === 'mouse' || e.target.closest?.('.slot')) return
    stays = setTimeout(() => {
      const at = find(e.target, e.clientX, e.clientY)
      if (at) {
        tellTip(at, e.clientX, e.clientY)
        read = true
      }
    }, HOLD)
  },
  true,
)
addEventListener(
  'pointerup',
  e => {
    clearTimeout(stays)
    // a busy machine took it for held
    if (read && e.timeStamp - since < HOLD) {
      read = false
      hideTip()
    }
  },
  true,
)
addEventListener(
  'click',
  e => {
    if (read) {
      e.stopPropagation()
      e.preventDefault()
      read = false
    }
  },
  true,
)
/// What a finger has taken tells its name, too.
export const tellTip = (element, x, y) => {
  const at = texts.get(element)
  if (at) {
    over = element
    fill(tip, at.text)
    tip.hidden = false
    move(x, y - 70)
  }
}
