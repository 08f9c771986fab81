// Fingers: the left thumb walks, a drag looks, a finger held digs and hits where it is, a tap places and uses.
import { byTouch, hold, isFree, press } from './hands.js'
import { on, say } from '../line.js'
import { me, point, turn } from '../me.js'
import { held } from './walk.js'

const HOLD = 260
const REST = 400
const SLACK = 12
const REACH = 46 // milliseconds, points
const view = document.getElementById('view')
const stick = document.getElementById('stick')

/// One finger walks, from where it came down.
let thumb = null
const walk = (x, y) => {
  const dx = x - thumb.x
  const dy = y - thumb.y
  const far = Math.hypot(dx, dy)
  const part = Math.min(1, REACH / (far || 1))
  stick.firstElementChild.style.transform = `translate(${dx * part}px, ${dy * part}px)`
  const goes = far > SLACK
  thumb.walks ||= goes
  hold('w', goes && dy < -far * 0.38)
  hold('s', goes && dy > far * 0.38)
  hold('a', goes && dx < -far * 0.38)
  hold('d', goes && dx > far * 0.38)
  hold('e', dy < -REACH * 1.7) // pushed far ahead he runs
}
const stand = () => {
  thumb = null
  stick.classList.remove('held')
  stick.style.left = stick.style.top = stick.firstElementChild.style.transform = ''
  for (const letter of 'wsade') hold(letter, false)
}

/// Another looks or works.
let finger = null
const work = () => {
  if (!finger || finger.drags) return
  finger.works = true
  point([finger.x, finger.y])
  say({ left: true })
  navigator.vibrate?.(12)
}
const rest = () => {
  if (finger?.works) {
    say({ left: false })
    point(null)
  }
  clearTimeout(finger?.waits)
  finger = null
}

/// A thumb that comes down beside the stick and rests there means what it lies on.
const turnToWork = rests =>
  requestAnimationFrame(() => {
    // by then one has heard of its last move
    if (rests !== thumb || thumb.walks || finger) return
    finger = thumb
    stand()
    work()
  })
const isWalking = (x, y) => x < innerWidth * 0.42 && y > innerHeight * 0.5
view.addEventListener('pointerdown', e => {
  if (e.pointerType === 'mouse' || !isFree()) return
  e.preventDefault()
  const { pointerId: id, clientX: x, clientY: y } = e
  if (!thumb && isWalking(x, y)) {
    const { left, right, top, bottom } = stick.getBoundingClientRect()
    thumb = { id, x, y, since: e.timeStamp, walks: x > left && x < right && y > top && y < bottom }
    if (!thumb.walks) setTimeout(turnToWork, REST, thumb) // or it may be a tap
    stick.style.left = x + 'px'
    stick.style.top = y + 'px'
    stick.classList.add('held')
  } else if (!finger) {
    finger = { id, x, y, since: e.timeStamp, waits: setTimeout(work, HOLD) }
  }
})
const move = e => {
  const { pointerId: id, clientX: x, clientY: y } = e
  if (thumb?.id === id) return walk(x, y)
  if (finger?.id !== id) return
  const goes = Math.hypot(x - finger.x, y - finger.y) > SLACK
  // a busy machine took it for held
  if (finger.works && goes && e.timeStamp < finger.since + HOLD) {
    finger.works = false
    say({ left: false })
    point(null)
  }
  if (!finger.works && !goes && !finger.drags) return
  if (!finger.works) finger.drags = true
  if (finger.drags) turn((finger.x - x) * 0.0055, (finger.y - y) * 0.0055)
  finger.x = x
  finger.y = y
  if (finger.works) point([x, y])
}
addEventListener('pointermove', move)
const tap = ({ x, y }) => {
  point([x, y])
  say({ tap: true })
  setTimeout(() => finger?.works || point(null), 120) // so that one sees what was meant
}
const lift = e => {
  const lifted = e.type === 'pointerup'
  if (lifted) move(e) // a busy browser tells only here how far it went
  if (thumb?.id === e.pointerId) {
    if (lifted && !thumb.walks && e.timeStamp - thumb.since < HOLD) tap(thumb)
    stand()
  } else if (finger?.id === e.pointerId) {
    const { drags, works, since, x, y } = finger
    rest()
    if (lifted && !drags && (!works || e.timeStamp - since < HOLD)) tap({ x, y }) // a busy machine took it for held
  }
}
addEventListener('pointerup', lift)
addEventListener('pointercancel', lift)

// Buttons: some are held, others do what a key does once the finger is lifted. One that slides on only meant to look.
for (const button of document.querySelectorAll('#buttons button')) {
  const { hold: letter, key, toggle } = button.dataset
  const isHeld = letter && !toggle
  let x
  let y
  button.addEventListener('pointerdown', e => {
    e.preventDefault()
    x = e.clientX
    y = e.clientY
    button.setPointerCapture(e.pointerId)
    if (isHeld) hold(letter, true)
  })
  button.addEventListener('pointerup', e => {
    if (!button.hasPointerCapture(e.pointerId)) return // it came down elsewhere
    if (isHeld) hold(letter, false)
    else if (Math.hypot(e.clientX - x, e.clientY - y) > SLACK) return
    else if (key) press(key)
    else hold(letter, !held.has(letter))
  })
  button.addEventListener('pointercancel', () => isHeld && hold(letter, false))
}
// who has sneaked to get off walks on upright
on('rides', what => {
  if (!what && byTouch) hold('n', false)
})
on('spyglass', has => (document.getElementById('zoom').hidden = !has))

// A tap is meant for what was there when it began, not for what has opened under the finger since.
const layer = element => element.closest?.('#back, #buttons, #chat, .panel')
let began = null
addEventListener('pointerdown', e => (began = layer(e.target)), true)
// without detail it was a key
addEventListener(
  'click',
  e => {
    if (e.detail && layer(e.target) !== began) {
      e.stopPropagation()
      e.preventDefault()
    }
  },
  true,
)

// Neither zooming nor the page's own menus come between.
for (const kind of ['gesturestart', 'dblclick', 'selectstart'])
  document.addEventListener(kind, e => {
    if (!e.target.matches?.('input, textarea')) e.preventDefault()
  })
document.addEventListener(
  'touchmove',
  e => {
    if (e.touches.length > 1) e.preventDefault()
  },
  { passive: false },
)
document.body.classList.toggle('touch', byTouch)
