// Creatures, players and things.

export class Bodies {
  /// `quads` (quads.js) makes arrays, and draws them where they are and as they are turned.
  constructor(quads, names) {}
  /// After the world's whole quads.
  draw(shader, me, now) {}
}
