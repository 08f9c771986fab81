import { greeting } from './entry.js'
import { connect, on } from './line.js'
import { me } from './me.js'
import { glide } from './hands/walk.js'
import { World } from './scene/world.js'
import './hands/hands.js'
import './glass/glass.js'
import './hands/away.js'
import './glass/veil.js'
import './forms/forms.js'
import './menu.js'
import './hands/phone.js'
import './glass/rides.js'

document.getElementById('coming').remove()
const notice = document.getElementById('notice')
on('gone', () => (notice.textContent = 'The game is gone. It goes on here as soon as it answers.'))
on('refused', why => (notice.textContent = why + '\nPress here to come in again.'))
for (const answer of ['welcome', 'who', 'form']) on(answer, () => (notice.textContent = ''))
let view
try {
  view = new World(document.getElementById('view'))
  const again = connect(greeting)
  notice.addEventListener('click', again)
} catch (error) {
  notice.textContent = error.message
  throw error
}

const frame = now => {
  glide()
  view.draw(me, now / 1000)
  requestAnimationFrame(frame)
}
requestAnimationFrame(frame)
window.game = { me, view } // for tests
