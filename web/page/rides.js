// How to get off again, told to whoever has got on; and for the first time on a dragon or a wyvern, how to fly.
import { byTouch } from './hands.js'
import { on } from './line.js'
import { tell } from './news.js'

const [jump, back, hold, more] = byTouch ? ['Jump', 'pulling back', 'a finger', ''] : ['Space', 'S', 'the left button', ' E changes the view.']
const flights = {
  dragon: `${jump} rises, ${back} sinks and lands. Hold ${hold} to breathe.${more}`,
  wyvern: `${jump} takes off, then fly where you look; ${back} lands. Hold ${hold} to bite and to dive.${more}`
}
on('rides', what => {
  if (flights[what]) tell(flights[what]), delete flights[what]
  tell(what === 'seat' ? 'Jump to get off.' : 'Sneak to get off.')
})
