// Without one of its files the page can't begin. Whoever has lost one, over a bad line or in a crowd, gets them anew as
// soon as the game answers: not all at once, and late enough to read what stands there meanwhile.
const beginAgain = () =>
  setTimeout(
    () => fetch('').then(({ ok }) => (ok ? location.reload() : beginAgain()), beginAgain),
    3000 + 5000 * Math.random(),
  )
let begins // a browser that is too old for `??=`, as for all of the page, doesn't begin again for ever
addEventListener(
  'error',
  ({ target }) => {
    if (target.matches?.('script, link') && (target.src ?? target.href).startsWith(location.origin))
      begins ??= beginAgain()
  },
  true,
)
