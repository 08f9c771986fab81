// Without one of its files the page can't begin. Whoever has lost one, over a bad line or in a crowd, gets them anew as
// soon as the game answers: not all at once, and late enough to read what stands there meanwhile.
const beginAgain = () =>
  setTimeout(
    () => fetch('').then(({ ok }) => (ok ? location.reload() : beginAgain()), beginAgain),
    3000 + 5000 * Math.random(),
  )
let begins // a browser that is too old for `??=`, as for all of the page, doesn't begin again for ever
/// Nor does a picture stay away for good: it is asked for a few times more, later and later.
const askAgain = picture => {
  const tries = (picture.tries = (picture.tries ?? 0) + 1)
  const from = picture.getAttribute('src')
  const ask = () => picture.isConnected && picture.getAttribute('src') === from && (picture.src = from)
  if (tries <= 6) setTimeout(ask, 500 * 2 ** tries * (1 + Math.random()))
}
addEventListener(
  'error',
  ({ target }) => {
    if (target.matches?.('img')) askAgain(target)
    if (target.matches?.('script, link') && (target.src ?? target.href).startsWith(location.origin))
      begins ??= beginAgain()
  },
  true,
)
