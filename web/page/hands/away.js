// Whoever plays alone is waited for while he reads the keys or looks at something else.
import { hideKeys } from '../glass/keys.js'
import { catchMouse } from './hands.js'
import { on, say } from '../line.js'

const list = document.getElementById('keys')
let away
const tell = () => {
  const now = !list.hidden || document.hidden
  if (now !== away) say({ away: (away = now) })
}
// With empty hands one wonders how to begin.
on('bar', bar => list.classList.toggle('bare', !bar.some(stack => stack?.[0])))
// Whoever walks has read them.
addEventListener('keydown', ({ code }) => {
  if (!list.hidden && /^(Key[WASDE]|Space|Arrow.*|Digit.)$/.test(code)) {
    hideKeys()
    catchMouse()
  }
})
new MutationObserver(tell).observe(list, { attributeFilter: ['hidden'] })
document.addEventListener('visibilitychange', tell)
on('welcome', ({ alone }) => {
  document.body.classList.toggle('alone', !!alone)
  away = undefined
  tell()
})
