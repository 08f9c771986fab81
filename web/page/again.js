// Without one of its files the page can't begin. Whoever has lost one, over a bad line or in a crowd, gets them anew as
// soon as the game answers.
const beginAgain = () =>
  setTimeout(() => fetch('').then(({ ok }) => (ok ? location.reload() : beginAgain()), beginAgain), 1000)
addEventListener(
  'error',
  ({ target }) => {
    if (target.matches?.('script, link') && (target.src ?? target.href).startsWith(location.origin)) beginAgain()
  },
  true,
)
