// The list of keys, there whenever the mouse is let go; on a phone, what fingers do.
import { bind, byTouch, catchMouse, isFree, keys, occupy, press, release } from '../hands/hands.js'
import { on } from '../line.js'

const list = document.getElementById('keys')
const hands = byTouch
  ? [
      ['Left thumb', 'walk; pushed far, run'],
      ['Drag', 'look'],
      ['Hold', 'dig, hit, eat (left click)'],
      ['Tap', 'place, open (right click)'],
      ['Hold an item', 'take half, lay down one'],
    ]
  : [
      ['W A S D', 'walk'],
      ['Space', 'jump, swim, climb'],
      ['Shift', 'sneak'],
      ['E', 'run'],
      ['Mouse, arrows', 'look'],
      ['Left button', 'dig, hit, pick up, eat'],
      ['Right button', 'place, open'],
      ['Wheel, 1 to 9', 'what you hold'],
      ['Z', 'zoom'],
    ]
const buttons = () =>
  [...document.querySelectorAll('#buttons button:not([hidden], [data-key=KeyH])')].map(button => [
    button.firstElementChild.cloneNode(true),
    button.getAttribute('aria-label').toLowerCase(),
  ])
const make = (tag, ...inside) => {
  const element = document.createElement(tag)
  element.append(...inside)
  return element
}
export const hideKeys = () => {
  list.hidden = true
  release('keys')
}
const showKeys = () => {
  if (!isFree()) return
  const all = make(
    'dl',
    ...[...hands, ...(byTouch ? buttons() : keys())].flatMap(([key, does]) => [make('dt', key), make('dd', does)]),
  )
  const go = make('button', 'Go on')
  const more = []
  if (byTouch) {
    occupy('keys', hideKeys)
    const offer = (text, code) => {
      const button = make('button', text)
      button.addEventListener('click', () => press(code))
      more.push(button)
    }
    offer('Sound on, off', 'KeyN')
    if (document.fullscreenEnabled) offer('Full screen', 'KeyF')
    else if (navigator.standalone === false)
      more.unshift(make('p', 'Share, then Add to Home Screen, gives the game all of the screen.'))
  }
  list.replaceChildren(all, ...more, go)
  list.hidden = false
}
list.addEventListener('click', () => (byTouch ? hideKeys() : catchMouse()))
on('form', form => {
  if (form) hideKeys()
})
document.addEventListener('pointerlockchange', () => {
  document.pointerLockElement ? hideKeys() : showKeys()
})
bind('KeyH', 'these keys', () =>
  document.pointerLockElement ? document.exitPointerLock() : list.hidden ? showKeys() : hideKeys(),
)

// Browsers give the mouse only after a click, so whoever is new reads the keys first. A phone shows them once.
let isNew = !new URLSearchParams(location.search).has('yaw')
on('welcome', () => {
  if (isNew && !document.pointerLockElement && !(byTouch && localStorage.getItem('knows'))) showKeys()
  if (byTouch) localStorage.setItem('knows', 'yes')
  isNew = false
})
