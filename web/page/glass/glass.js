// What lies on the glass: hotbar, hearts, breath, what one looks at, news, the list of keys, and how one begins again.
import './chat.js'
import './huds.js'
import './map.js'
import '../sound/sound.js'
import '../hands/touch.js'
import { bind, byTouch, catchMouse, isFree, keys, occupy, press, release, whenFree } from '../hands/hands.js'
import { on, say } from '../line.js'
import { me } from '../me.js'
import { fill, showStack } from '../text.js'

const $ = id => document.getElementById(id)

// ---- Hotbar

const slots = []
const slot = i => {
  const box = document.createElement('div')
  box.append(document.createElement('span'), document.createElement('i'))
  box.addEventListener('pointerdown', e => { e.preventDefault(), say({ select: i + 1 }) })
  $('hotbar').append(box)
  return slots[i] = box
}
on('bar', bar => {
  me.slots = bar.length
  document.documentElement.style.setProperty('--slots', bar.length)
  for (const box of slots.splice(bar.length)) box.remove()
  bar.forEach((stack, i) => {
    const box = slots[i] ?? slot(i)
    box.title = showStack(box, stack).replace(/\x1b[^\x1e]*\x1e/g, '')
  })
  hold(me.slot)
})
let taken = '', fading
const hold = held => {
  slots.forEach((box, i) => box.classList.toggle('held', i + 1 === held))
  const now = held + (slots[held - 1]?.title ?? '')
  if (now === taken) return
  if (taken) {
    $('hand').textContent = slots[held - 1]?.title ?? ''
    $('hand').classList.add('seen')
    clearTimeout(fading), fading = setTimeout(() => $('hand').classList.remove('seen'), 1500)
  }
  taken = now
}
on('me', ({ slot }) => hold(slot))

// ---- Hearts and breath

const row = (id, part, most) => {
  $(id).style.width = `calc(var(--heart) * ${Math.round(most / 2)})`  // two of health each
  $(id).firstChild.style.width = Math.max(0, part) / most * 100 + '%'
}
let health = 0, healthMost = 20, breathMost = 15
on('hp_max', most => healthMost = most)
on('breath_max', most => breathMost = most)
on('hp', hp => {
  row('hearts', hp, healthMost)
  if (hp < health) $('hearts').animate([{ transform: 'translateY(-4px)' }, { transform: 'translateY(3px)' }, {}], 220)
  $('hearts').classList.toggle('low', hp <= healthMost / 5)
  health = hp
})
on('breath', breath => {
  $('air').hidden = breath >= breathMost
  row('air', breath / breathMost * 20, 20)
})
on('flags', flags => {
  const off = name => flags?.[name] === false
  $('cross').hidden = off('crosshair'), $('hotbar').hidden = off('hotbar'), $('hearts').hidden = off('healthbar')
  me.wields = !off('wielditem')
})

// ---- What one looks at

on('what', what => {
  const [name, info] = $('what').children
  $('what').classList.toggle('seen', !!what)
  $('what').classList.toggle('long', what?.[1].length > 60)
  if (what) fill(name, what[1].startsWith(what[0]) ? '' : what[0]), fill(info, what[1])
})

// ---- Death

let dead = false
on('dead', words => {
  dead = words !== false
  $('dead').querySelector('p').textContent = words || ''
  if (dead) hideKeys(), whenFree(die)
  else $('dead').hidden = true, release('death')
})
const die = () => {
  if (!dead || !$('dead').hidden) return
  $('dead').hidden = false
  occupy('death')
  $('dead').querySelector('button').focus()
}
$('dead').querySelector('button').addEventListener('click', () => say({ respawn: true }))
$('dead').addEventListener('keydown', e => { if (e.repeat) e.preventDefault() })  // a key that was held for something else

// ---- The keys, whenever the mouse is let go; on a phone, what fingers do

const hands = byTouch
  ? [['Left thumb', 'walk; pushed far, run'], ['Drag', 'look'], ['Hold', 'dig, hit, eat (left click)'], ['Tap', 'place, open (right click)'], ['Hold an item', 'take half, lay down one']]
  : [['W A S D', 'walk'], ['Space', 'jump, swim, climb'], ['Shift', 'sneak'], ['E', 'run'], ['Mouse, arrows', 'look'], ['Left button', 'dig, hit, pick up, eat'], ['Right button', 'place, open'], ['Wheel, 1 to 9', 'what you hold'], ['Z', 'zoom']]
const buttons = () => [...document.querySelectorAll('#buttons button:not([hidden], [data-key=KeyH])')].map(button => [button.firstElementChild.cloneNode(true), button.ariaLabel.toLowerCase()])
const make = (tag, ...inside) => { const element = document.createElement(tag); element.append(...inside); return element }
export const hideKeys = () => { $('keys').hidden = true, release('keys') }
const showKeys = () => {
  if (!isFree()) return
  const list = make('dl', ...[...hands, ...byTouch ? buttons() : keys()].flatMap(([key, does]) => [make('dt', key), make('dd', does)]))
  const go = make('button', 'Go on'), more = []
  if (byTouch) {
    occupy('keys', hideKeys)
    const offer = (text, code) => { const button = make('button', text); button.addEventListener('click', () => press(code)); more.push(button) }
    offer('Sound on, off', 'KeyN')
    if (document.fullscreenEnabled) offer('Full screen', 'KeyF')
    else if (navigator.standalone === false) more.unshift(make('p', 'Share, then Add to Home Screen, gives the game all of the screen.'))
  }
  $('keys').replaceChildren(list, ...more, go)
  $('keys').hidden = false
}
$('keys').addEventListener('click', () => byTouch ? hideKeys() : catchMouse())
on('form', form => { if (form) hideKeys() })
document.addEventListener('pointerlockchange', () => { document.pointerLockElement ? hideKeys() : showKeys() })
bind('KeyH', 'these keys', () => document.pointerLockElement ? document.exitPointerLock() : $('keys').hidden ? showKeys() : hideKeys())

// Browsers give the mouse only after a click, so whoever is new reads the keys first. A phone shows them once.
let isNew = !new URLSearchParams(location.search).has('yaw')
on('welcome', () => {
  if (isNew && !document.pointerLockElement && !(byTouch && localStorage.getItem('knows'))) showKeys()
  if (byTouch) localStorage.setItem('knows', 'yes')
  isNew = false
})
