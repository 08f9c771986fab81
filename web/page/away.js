// Whoever plays alone is waited for while he reads the keys or looks at something else.
import { on, say } from './line.js'

const list = document.getElementById('keys')
let away
const tell = () => {
  const now = !list.hidden || document.hidden
  if (now !== away) say({ away: away = now })
}
new MutationObserver(tell).observe(list, { attributeFilter: ['hidden'] })
document.addEventListener('visibilitychange', tell)
on('welcome', ({ alone }) => {
  document.body.classList.toggle('alone', !!alone)
  away = undefined, tell()
})
