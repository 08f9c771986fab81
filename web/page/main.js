import { connect, on } from './line.js'
import { me, glide } from './me.js'
import { World } from './world.js'
import './hands.js'
import './glass.js'

const view = new World(document.getElementById('view'))
on('refused', why => document.getElementById('notice').textContent = why)
on('gone', () => document.getElementById('notice').textContent = 'The game has ended.')
connect({ join: new URLSearchParams(location.search).get('name') ?? '' })

let last = 0
const frame = now => {
  glide(Math.min(0.1, (now - last) / 1000))
  last = now
  view.draw(me, now / 1000)
  requestAnimationFrame(frame)
}
requestAnimationFrame(frame)
window.game = { me, view }  // for tests
