// What lies on the glass: hotbar, hearts, breath, what one looks at, and how one begins again.
import './chat.js'
import './huds.js'
import './map.js'
import '../sound/sound.js'
import '../hands/touch.js'
import { hideKeys } from './keys.js'
import { occupy, release, whenFree } from '../hands/hands.js'
import { on, say } from '../line.js'
import { me } from '../me.js'
import { fill, showStack } from '../text.js'

const $ = id => document.getElementById(id)

// ---- Hotbar

const slots = []
const slot = i => {
  const box = document.createElement('div')
  box.append(document.createElement('span'), document.createElement('i'))
  box.addEventListener('pointerdown', e => {
    e.preventDefault()
    say({ select: i + 1 })
  })
  $('hotbar').append(box)
  return (slots[i] = box)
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
let taken = ''
let fading
const hold = held => {
  slots.forEach((box, i) => box.classList.toggle('held', i + 1 === held))
  const now = held + (slots[held - 1]?.title ?? '')
  if (now === taken) return
  if (taken) {
    $('hand').textContent = slots[held - 1]?.title ?? ''
    $('hand').classList.add('seen')
    clearTimeout(fading)
    fading = setTimeout(() => $('hand').classList.remove('seen'), 1500)
  }
  taken = now
}
on('me', ({ slot }) => hold(slot))

// ---- Hearts and breath

const row = (id, part, most) => {
  $(id).style.width = `calc(var(--heart) * ${Math.round(most / 2)})` // two of health each
  $(id).firstChild.style.width = (Math.max(0, part) / most) * 100 + '%'
}
let health = 0
let healthMost = 20
let breathMost = 15
on('hp_max', most => (healthMost = most))
on('breath_max', most => (breathMost = most))
on('hp', hp => {
  row('hearts', hp, healthMost)
  if (hp < health) $('hearts').animate([{ transform: 'translateY(-4px)' }, { transform: 'translateY(3px)' }, {}], 220)
  $('hearts').classList.toggle('low', hp <= healthMost / 5)
  health = hp
})
on('breath', breath => {
  $('air').hidden = breath >= breathMost
  row('air', (breath / breathMost) * 20, 20)
})
on('flags', flags => {
  const off = name => flags?.[name] === false
  $('cross').hidden = off('crosshair')
  $('hotbar').hidden = off('hotbar')
  $('hearts').hidden = off('healthbar')
  me.wields = !off('wielditem')
})

// ---- What one looks at

on('what', what => {
  const [name, info] = $('what').children
  $('what').classList.toggle('seen', !!what)
  $('what').classList.toggle('long', what?.[1].length > 60)
  if (what) {
    fill(name, what[1].startsWith(what[0]) ? '' : what[0])
    fill(info, what[1])
  }
})

// ---- Death

let dead = false
on('dead', words => {
  dead = words !== false
  $('dead').querySelector('p').textContent = words || ''
  if (dead) {
    hideKeys()
    whenFree(die)
  } else {
    $('dead').hidden = true
    release('death')
  }
})
const die = () => {
  if (!dead || !$('dead').hidden) return
  $('dead').hidden = false
  occupy('death')
  $('dead').querySelector('button').focus()
}
$('dead')
  .querySelector('button')
  .addEventListener('click', () => say({ respawn: true }))
// a key that was held for something else
$('dead').addEventListener('keydown', e => {
  if (e.repeat) e.preventDefault()
})
