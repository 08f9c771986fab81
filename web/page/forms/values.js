// What the player has typed, moved and chosen in a form. It stays when the game draws the form anew, unless that brings
// another value of its own.

const values = new Map()
export const forget = () => values.clear()
/// The value to show where the game gives this one. When it answers, what was said is done with, but not what one has
/// typed since.
export const keep = (name, given, answers) => {
  const known = values.get(name)
  if (known && (answers ? known.now !== known.said : given === known.given || given === known.said)) {
    known.given = given
    return known.now
  }
  values.set(name, { given, now: given })
  return given
}
export const value = name => values.get(name)?.now
export const change = (name, now) => {
  const known = values.get(name)
  if (known) known.now = now
  else values.set(name, { now })
}
/// It went to the game, which may give it back later than the player goes on.
export const said = name => {
  const known = values.get(name)
  if (known) known.said = known.now
}
