// How to get off again, told to whoever has got on; and for the first time on a dragon, a wyvern or a cart, how to steer.
import { byTouch } from '../hands/hands.js'
import { on } from '../line.js'
import { tell } from './news.js'

const [jump, back, hold, more] = byTouch
  ? ['Jump', 'pulling back', 'a finger', '']
  : ['Space', 'S', 'the left button', ' E changes the view.']
const lessons = {
  cart: 'Hit the cart, and it rolls where you look.',
  dragon: `${jump} rises, ${back} sinks and lands. Hold ${hold} to breathe.${more}`,
  wyvern: `${jump} takes off, then fly where you look; ${back} lands. Hold ${hold} to bite and to dive.${more}`,
}
on('rides', what => {
  if (!what) return
  if (lessons[what]) {
    tell(lessons[what])
    delete lessons[what]
  }
  tell(what === 'seat' || what === 'cart' ? 'Jump to get off.' : 'Sneak to get off.')
})
