// A small body of boxes that turns: who a form is about.

// x y z of the middle, then how wide, high and deep; in points of 32 for a person's height, y from the feet.
const skin = '#d9a47c', shirt = '#4d7ea8', trousers = '#3d4a66', fur = '#9b7653', dark = '#6f5138'
const person = [[0, 28, 0, 8, 8, 8, skin], [0, 31.4, -0.4, 8.6, 3, 8.6, dark], [0, 18, 0, 8, 12, 4, shirt], [-6, 18, 0, 4, 12, 4, skin], [6, 18, 0, 4, 12, 4, skin], [-2, 6, 0, 4, 12, 4, trousers], [2, 6, 0, 4, 12, 4, trousers]]
const beast = [[0, 15, 0, 9, 9, 18, fur], [0, 22, 12, 7, 8, 8, fur], [0, 20, 17, 4, 4, 4, dark], [-3, 5, 7, 3, 11, 3, dark], [3, 5, 7, 3, 11, 3, dark], [-3, 5, -7, 3, 11, 3, dark], [3, 5, -7, 3, 11, 3, dark]]
const sides = [[0, 0, 1], [180, 0, 0.75], [90, 0, 0.86], [-90, 0, 0.86], [0, 90, 1.15], [0, -90, 0.6]]  // turned, tilted, how light

export const figure = (mesh, high) => {
  const body = document.createElement('div'), size = high / 36
  const u = n => `calc(var(--u) * ${(n * size).toFixed(4)})`
  body.className = 'figure'
  for (const [x, y, z, wide, tall, deep, colour] of /character|player|skin|person|villager/.test(mesh) ? person : beast) {
    for (const [turn, tilt, light] of sides) {
      const face = document.createElement('i'), [w, h, far] = tilt ? [wide, deep, tall] : turn % 180 ? [deep, tall, wide] : [wide, tall, deep]
      face.style.width = u(w), face.style.height = u(h), face.style.margin = `${u(-h / 2)} 0 0 ${u(-w / 2)}`
      face.style.background = colour, face.style.filter = `brightness(${light})`
      face.style.transform = `translate3d(${u(x)}, ${u(16 - y)}, ${u(z)}) rotateY(${turn}deg) rotateX(${tilt}deg) translateZ(${u(far / 2)})`
      body.append(face)
    }
  }
  return body
}
