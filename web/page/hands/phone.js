// What a phone does by itself: it goes back, it falls asleep, and it goes into a pocket.
import { byTouch, endLast } from './hands.js'
import { hangUp, on } from '../line.js'
import { tell } from '../glass/news.js'

const POCKET = 10000 // milliseconds

// Its way back ends what is open. Where nothing is, it takes two to leave the game.
const stay = () => {
  if (byTouch && history.state !== 'here') history.pushState('here', '')
}
addEventListener('pointerup', stay, true) // browsers pass over places where nobody has touched anything
addEventListener('popstate', () => (endLast() ? stay() : tell('Once more, and you leave the game.')))

// Who watches and waits keeps his light.
let light = null
const wake = async () => {
  if (!document.hidden && light?.released !== false)
    light = await navigator.wakeLock?.request('screen').catch(() => null)
}
on('welcome', wake)

// Who doesn't look leaves the world, before something finds him there.
let leaves = 0
document.addEventListener('visibilitychange', () => {
  clearTimeout(leaves)
  if (document.hidden && byTouch) leaves = setTimeout(hangUp, POCKET)
  if (light) wake()
})
addEventListener('pagehide', hangUp)
