// Keys and mouse.
import { say } from './line.js'
import { me } from './me.js'

const view = document.getElementById('view')
const keys = { KeyW: 'w', KeyS: 's', KeyA: 'a', KeyD: 'd', Space: 'j', ShiftLeft: 'n', KeyE: 'e', KeyZ: 'z' }
const held = new Set()
const press = (code, down) => {
  if (!keys[code]) return
  down ? held.add(keys[code]) : held.delete(keys[code])
  say({ keys: [...held].join('') })
}
addEventListener('keydown', e => {
  if (/^Digit[1-8]$/.test(e.code)) say({ select: +e.code[5] })
  if (!e.repeat) press(e.code, true)
})
addEventListener('keyup', e => press(e.code, false))
addEventListener('blur', () => { held.clear(); say({ keys: '', left: false }) })
view.addEventListener('click', () => document.pointerLockElement || view.requestPointerLock())
addEventListener('mousemove', e => {
  if (!document.pointerLockElement) return
  me.yaw -= e.movementX * 0.003
  me.pitch = Math.max(-1.55, Math.min(1.55, me.pitch - e.movementY * 0.003))
})
addEventListener('mousedown', e => { if (document.pointerLockElement) say(e.button ? { right: true } : { left: true }) })
addEventListener('mouseup', e => { if (!e.button) say({ left: false }) })
