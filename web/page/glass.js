// What lies on the glass: hotbar, hearts, breath, what one looks at, news, the list of keys, and how one begins again.
import './chat.js'
import './huds.js'
import './map.js'
import './sound.js'
import './touch.js'
import { bind, byTouch, catchMouse, isFree, keys, occupy, release } from './hands.js'
import { on, say } from './line.js'
import { me } from './me.js'
import { tell } from './news.js'
import { fill, itemPicture } from './text.js'

const $ = id => document.getElementById(id)

// ---- Hotbar

const slots = []
const slot = i => {
  const box = document.createElement('div')
  box.append(document.createElement('span'), document.createElement('i'))
  box.addEventListener('pointerdown', e => { e.preventDefault(), say({ select: i + 1 }) })
  $('hotbar').append(box)
  return slots[i] = { box, count: box.firstChild, wear: box.lastChild, name: '' }
}
on('bar', bar => {
  me.slots = bar.length
  document.documentElement.style.setProperty('--slots', bar.length)
  for (const { box } of slots.splice(bar.length)) box.remove()
  bar.forEach((stack, i) => {
    const { box, count, wear, name } = slots[i] ?? slot(i)
    const [item = '', many = 0, worn = 0, label = ''] = stack ?? []
    if (item !== name) {
      slots[i].name = item
      box.querySelector('img')?.remove()
      if (item) box.prepend(itemPicture(item))
    }
    box.title = label.replace(/\x1b[^\x1e]*\x1e/g, '')
    count.textContent = many > 1 ? many : ''
    wear.hidden = !worn
    wear.style.setProperty('--left', 1 - worn / 65536)
  })
  hold(me.slot)
})
let taken = '', fading
const hold = held => {
  slots.forEach(({ box }, i) => box.classList.toggle('held', i + 1 === held))
  const now = held + (slots[held - 1]?.name ?? '')
  if (now === taken) return
  if (taken) {
    $('hand').textContent = slots[held - 1]?.box.title ?? ''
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
  if (what) fill(name, what[1].startsWith(what[0]) ? '' : what[0]), fill(info, what[1])
})

// ---- Death

on('dead', words => {
  const dead = words !== false
  if (dead === !$('dead').hidden) return
  $('dead').hidden = !dead
  $('dead').querySelector('p').textContent = words || ''
  dead ? (occupy('death'), $('dead').querySelector('button').focus()) : release('death')
})
$('dead').querySelector('button').addEventListener('click', () => say({ respawn: true }))

// ---- The keys, whenever the mouse is let go

const hands = [['W A S D', 'walk'], ['Space', 'jump, swim, climb'], ['Shift', 'sneak'], ['E', 'run'], ['Mouse, arrows', 'look'], ['Left button', 'dig, hit, pick up, eat'], ['Right button', 'place, open'], ['Wheel, 1 to 9', 'what you hold'], ['Z', 'zoom']]
const showKeys = () => {
  if (byTouch || !isFree()) return
  const list = document.createElement('dl')
  for (const [key, what] of [...hands, ...keys()]) {
    const [name, does] = [document.createElement('dt'), document.createElement('dd')]
    name.textContent = key, does.textContent = what
    list.append(name, does)
  }
  const go = document.createElement('button')
  go.textContent = 'Go on'
  $('keys').replaceChildren(list, go)
  $('keys').hidden = false
}
$('keys').addEventListener('click', catchMouse)
on('form', form => { if (form) $('keys').hidden = true })
document.addEventListener('pointerlockchange', () => { document.pointerLockElement ? $('keys').hidden = true : showKeys() })
bind('KeyH', 'these keys', () => document.pointerLockElement ? document.exitPointerLock() : $('keys').hidden ? showKeys() : $('keys').hidden = true)

// Browsers give the mouse only after a click, so whoever is new reads the keys first.
let isNew = !new URLSearchParams(location.search).has('yaw')
on('welcome', () => {
  if (isNew) byTouch ? tell('Drag to look. Hold a finger to dig, hit or eat, tap to place or open.') : document.pointerLockElement || showKeys()
  isNew = false
})
