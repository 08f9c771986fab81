// The form that is open: it comes and goes with the game's word, fits the window, and is answered here.
import { Drawing } from './drawing.js'
import { bind, byTouch, occupy, release, whenFree } from '../hands/hands.js'
import { on, say } from '../line.js'
import { tighten } from './markup.js'
import { carries, layDown, showSlots, toss } from './slots.js'
import { hideTip } from './tips.js'
import { forget, said, value } from './values.js'

const LARGEST = 60
const SMALL = 34
const MISSED = 28 // points for a slot
const UPPER = 9 // slots of a form's height that stay in sight
const FINGER = 16
const SOON = 600 // milliseconds
const back = document.createElement('div')
const paper = document.createElement('div')
back.id = 'back'
back.hidden = true
paper.id = 'form'
const cross = document.createElement('button')
cross.id = 'shut'
cross.textContent = '×'
cross.ariaLabel = 'Close'
back.append(paper, cross)
document.body.append(back)

let told = null
let open = null
let drawing = null
let unit = 48
let bag = null
let inBag = null // the inventory's drawing, which opens at once when it is known, and what was told of it

const fit = () => {
  if (!drawing) return
  const { position, anchor } = drawing
  const margin = Math.min(innerWidth, innerHeight) < 600 ? 6 : 20
  const [across, down] = [back.clientWidth, back.clientHeight]
  const largest = ({ low, high }) =>
    Math.min(LARGEST, (across - 2 * margin) / (high[0] - low[0]), (down - 2 * margin) / (high[1] - low[1]))
  // A wide form on a narrow screen is folded where that makes it larger.
  const whole = largest(drawing.reach())
  const cut = across < down && whole < SMALL ? drawing.seam() : undefined
  const folded = cut && largest(drawing.reach(cut)) > whole * 1.15
  drawing.fold(folded ? cut : undefined)
  const { low, high } = drawing.reach(folded ? cut : undefined)
  const size = folded ? [Math.max(cut, drawing.size[0] - cut), drawing.size[1] + drawing.drop] : drawing.size
  unit = largest({ low, high })
  // Where a finger would still miss the slots the form may end below the screen, and is rolled up.
  const misses = folded || (byTouch && drawing.lists.length && unit < MISSED)
  const upper = folded ? drawing.drop + 2 : UPPER
  const wider = misses ? Math.min(largest({ low, high: [high[0], upper] }), SMALL * 1.1) : 0
  const rolls = wider > unit * 1.1
  if (rolls) unit = wider
  back.classList.toggle('rolls', rolls)
  paper.style.setProperty('--u', unit + 'px')
  paper.classList.toggle('dense', drawing.isReal)
  paper.style.width = size[0] * unit + 'px'
  paper.style.height = size[1] * unit + 'px'
  // Where the form wants to be, but all of it in sight.
  const put = (i, room) =>
    Math.max(
      margin - low[i] * unit,
      Math.min(room - margin - high[i] * unit, position[i] * room - anchor[i] * size[i] * unit),
    )
  paper.style.left = put(0, across) + 'px'
  paper.style.top = put(1, down) + 'px'
  tighten(paper)
}
addEventListener('resize', fit)

/// What is in the form's fields goes along; whoever only scrolls hasn't done with it.
const answer = (fields, scrolls) => {
  if (!open) return
  const all = {}
  for (const input of paper.querySelectorAll('input[name], textarea[name]'))
    if (input.name) {
      all[input.name] = input.value
      scrolls || said(input.name)
    }
  for (const name of Object.keys(fields)) said(name)
  say({ form: open.name, drawn: open.drawn, submit: { ...all, ...fields } })
  clearTimeout(early?.ends)
  early = { keys: early?.keys ?? [], ends: setTimeout(spill, SOON) }
}
/// Whoever clicks and types at once means the field that the click opens. Until that is there, the letters wait.
let early = null
const typesIn = field => field?.matches?.('input:not([type=checkbox]), textarea')
const spill = () => {
  const { keys } = early
  const field = document.activeElement
  clearTimeout(early.ends)
  early = null
  if (!keys.length) return
  if (!typesIn(field)) return keys.some(({ code }) => code === 'KeyI') && close()
  field.setRangeText(keys.map(({ key }) => key).join(''), field.selectionStart, field.selectionEnd, 'end')
  field.dispatchEvent(new Event('input'))
}
/// No more than ten times a second, and the last one for certain.
let later = null
let waits = 0
const slowly = fields => {
  later = { ...later, ...fields }
  waits ||= setTimeout(() => {
    waits = 0
    const now = later
    later = null
    answer(now, true)
  }, 100)
}

/// Where the keys go: of what the form asks for the last that is there, else the first field.
const wants = asked => {
  const find = ({ name }) => {
    const at = `[data-name="${CSS.escape(name)}"]`
    return paper.querySelector(`${at} :is(input, textarea), button${at}`)
  }
  return asked.length ? asked.map(find).find(Boolean) : paper.querySelector('input[name], textarea[name]')
}
const focus = field => {
  if (paper.contains(document.activeElement)) return
  field?.focus()
  field?.select?.()
}
/// Where somebody was typing, scrolled lists, and the like.
const remember = () => {
  const field = document.activeElement
  const name = paper.contains(field) && field.name
  const range = name && field.selectionStart !== undefined && [field.selectionStart, field.selectionEnd]
  const rolled = [...paper.querySelectorAll('.rows, .text, .markup')]
    .filter(box => box.scrollTop)
    .map((box, i) => [box.dataset.name ?? '', i, box.scrollTop])
  return () => {
    if (name && document.activeElement !== field) {
      const now = paper.querySelector(`[name="${CSS.escape(name)}"]`)
      now?.focus({ preventScroll: true })
      if (range)
        try {
          now?.setSelectionRange(...range)
        } catch {
          /* a field without a cursor */
        }
    }
    for (const [name, , top] of rolled) {
      const box = name && paper.querySelector(`.rows[data-name="${CSS.escape(name)}"]`)
      if (box && !box.scrollTop) box.scrollTop = top
    }
  }
}

const shut = () => {
  if (!open) return
  if (open.name === '') bag = drawing
  open = drawing = null
  layDown()
  hideTip()
  forget()
  showSlots(null, [], [])
  back.hidden = true
  document.activeElement?.blur?.()
  document.body.classList.remove('reads')
  release('form')
}
on('form', now => {
  if (now?.name === '') now = inBag = now.again ? { ...inBag, drawn: now.drawn } : now
  told = now
  if (!told) shut()
  else open ? show() : whenFree(show)
})
const show = () => {
  if (!told) return // it's gone again
  const isNew = open?.name !== told.name
  if (isNew) {
    forget()
    drawing = told.name === '' ? bag : null
    layDown()
  }
  const restore = remember()
  const fields = new Set([...paper.querySelectorAll('[name]')].map(field => field.name))
  open = told
  back.hidden = false
  document.body.classList.add('reads')
  drawing = new Drawing(told, drawing, { answer, slowly, unit: () => unit })
  if (paper.firstChild !== drawing.root) {
    paper.replaceChildren(drawing.root)
    // While the inventory is away, nobody asks again for pictures that it has lost.
    for (const image of drawing.root.querySelectorAll('img'))
      if (image.complete && !image.naturalWidth) image.src = image.getAttribute('src')
  }
  const [colour, whole] = drawing.paper ?? []
  back.style.background = /^(true|both)$/.test(whole?.[0] ?? '') ? '' : 'none'
  paper.classList.toggle(
    'bare',
    /^#(...0|......00)$/.test(colour?.[0] ?? '') ||
      whole?.[0] === 'neither' ||
      (whole?.[0] === 'true' && !drawing.isOnPaper),
  )
  fit()
  // Nobody ends the whole game by a tap.
  if (isNew) {
    occupy('form', told.ends ? undefined : close)
    cross.hidden = !!told.ends
    back.scrollTop = 0
  }
  restore()
  // On a phone the keyboard covers half the form: it comes only for a field that a tap has opened, where it stands.
  const field = wants(drawing.focus)
  const force = drawing.focus.some(({ force }) => force)
  if (byTouch ? !isNew && force && field && !fields.has(field.name) && away(field, tapped) === 0 : isNew || force)
    focus(field)
  if (early && typesIn(document.activeElement)) spill()
}

const close = () => {
  if (open) say({ form: open.name, close: true })
}
cross.addEventListener('click', close)
bind('KeyI', 'inventory', () => say({ inventory: true }))
addEventListener(
  'keydown',
  e => {
    if (!open || back.hidden) return
    const types = typesIn(e.target) || e.target.matches?.('select')
    if (early && !types && e.key.length === 1 && !e.ctrlKey && !e.metaKey && !e.altKey) {
      early.keys.push(e)
      e.preventDefault()
      return e.stopPropagation()
    }
    if (e.key === 'Escape' || (e.code === 'KeyI' && !open.ends && !types && !e.repeat && !e.ctrlKey && !e.metaKey)) {
      e.preventDefault()
      e.stopPropagation()
      close()
    }
  },
  true,
)
back.addEventListener('pointerdown', e => {
  if (e.target === back && !byTouch) toss(e.button === 2 ? 1 : Infinity)
})
let tapped = {} // the middle of the last button
back.addEventListener(
  'click',
  ({ target }) => {
    const { x, y, width, height } = target.getBoundingClientRect()
    tapped = { clientX: x + width / 2, clientY: y + height / 2 }
  },
  true,
)
let typed = false // whether somebody was typing as a finger came down
back.addEventListener('pointerdown', () => (typed = typesIn(document.activeElement)), true)
const away = (element, { clientX, clientY }) => {
  const { left, top, right, bottom } = element.getBoundingClientRect()
  return Math.hypot(Math.max(left - clientX, 0, clientX - right), Math.max(top - clientY, 0, clientY - bottom))
}
// A finger is wider than many a button: it means the nearest. Beside the form it puts the keyboard away, and only then the form.
back.addEventListener('click', e => {
  if (!byTouch || e.target.closest('button, a, input, textarea, select, label, .slot, .row, .scrollbar')) return
  const [near] = [...paper.querySelectorAll('button')]
    .filter(button => away(button, e) < FINGER)
    .sort((a, b) => away(a, e) - away(b, e))
  if (near) near.click()
  else if (typed) document.activeElement.blur()
  else if (e.target === back) carries() ? layDown() : open.ends || close()
})
