import { connect, on } from './line.js'
import { me, glide } from './me.js'
import { World } from './world.js'
import './hands.js'
import './glass.js'
import './veil.js'
import './forms.js'
import './menu.js'

const notice = text => document.getElementById('notice').textContent = text
on('refused', notice)
on('gone', () => notice('The game has ended.'))
let view
try {
  view = new World(document.getElementById('view'))
  connect({ join: new URLSearchParams(location.search).get('name') ?? '' })
} catch (error) {
  notice(error.message)
  throw error
}

let last = 0
const frame = now => {
  glide(Math.min(0.1, (now - last) / 1000))
  last = now
  view.draw(me, now / 1000)
  requestAnimationFrame(frame)
}
requestAnimationFrame(frame)
window.game = { me, view }  // for tests
