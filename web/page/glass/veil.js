// What lies before the eye: red when one is hurt, darker edges under water, the stuff of a block that one is in, flames
// or ice of a dragon, the tubes of a spyglass.
import { on } from '../line.js'
import { texture } from '../text.js'

const veil = () => {
  const element = document.createElement('div')
  element.style.cssText = 'position: fixed; inset: 0; pointer-events: none; opacity: 0; transition: opacity 0.3s'
  document.getElementById('view').after(element)
  return element
}
const red = veil()
const water = veil()
const block = veil()
const harm = veil()
const tubes = veil()
red.style.background = 'radial-gradient(closest-side at center, #b0101000 40%, #b01010a0 140%)'

const tube = side => `radial-gradient(circle at calc(50% ${side} 25vmin) 50%, #0000 44vmin, #000 45vmin)`
const both = `${tube('-')}, ${tube('+')}`
// as browsers up to 2023 call it, too: they would show nothing but black
tubes.style.cssText += `; background: #06080b; -webkit-mask: ${both}; -webkit-mask-composite: source-in; mask: ${both}; mask-composite: intersect`
tubes.id = 'tubes'
on('me', ({ zoom }) => (tubes.style.opacity = zoom ? 1 : 0))

const breath = {
  fire: 'radial-gradient(90% 75% at 50% 115%, #ffc040d0, #f06018a0 45%, #c0280000)',
  ice: 'radial-gradient(closest-side, #d8f2ff30 30%, #c4e8ffd0 150%)',
}
let flickers
on('sky', ({ caught }) => {
  if (caught === undefined) return
  if (caught) harm.style.background = breath[caught]
  harm.style.opacity = caught ? 1 : 0
  flickers?.cancel()
  flickers =
    caught !== 'fire'
      ? null
      : harm.animate([{ opacity: 1 }, { opacity: 0.6 }, { opacity: 0.9 }, { opacity: 0.7 }], {
          duration: 420,
          iterations: Infinity,
          direction: 'alternate',
        })
})

let hp
on('hp', now => {
  if (now < hp)
    red.animate([{ opacity: Math.min(1, 0.45 + (hp - now) * 0.08) }, { opacity: 0 }], {
      duration: 600,
      easing: 'ease-out',
    })
  hp = now
})
let murky = false
on('sky', ({ buried, murk }) => {
  if (murk !== undefined) murky = !!murk
  const shade = murky ? '#e03a0866' : '#000b' // lava shines
  if (buried) {
    block.style.background = `linear-gradient(${shade}, ${shade}), url("${texture(buried)}") center / 70vmin`
    block.style.imageRendering = 'pixelated'
  }
  if (buried === '') block.style.background = '#000'
  if (buried !== undefined) block.style.opacity = buried === null ? 0 : 1
})
on('sky', ({ murk }) => {
  if (murk === undefined) return
  if (murk)
    water.style.background = `radial-gradient(closest-side at center, transparent 30%, rgb(${murk.slice(0, 3).map(v => (v / 2) | 0)}) 170%)`
  water.style.opacity = murk ? 0.7 : 0
})
