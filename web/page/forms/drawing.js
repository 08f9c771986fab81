// Draws a form from its elements. What looks as it did in the drawing before stays the same element of the page, so that
// nothing flickers, and whoever types goes on typing.
import { kinds } from './elements.js'
import { formSize, place } from './layout.js'
import { carries, showSlots } from './slots.js'
import { world } from '../text.js'
import { explain } from './tips.js'
import { value } from './values.js'

const u = n => `calc(var(--u) * ${+n.toFixed(4)})`
const box = name => {
  const element = document.createElement('div')
  element.className = name
  return element
}

/// Puts exactly these elements there, and moves none that stands right.
const put = (parent, children) => {
  const wanted = new Set(children)
  for (const child of [...parent.children]) if (!wanted.has(child)) child.remove()
  children.forEach((child, i) => {
    if (parent.children[i] !== child) parent.insertBefore(child, parent.children[i] ?? null)
  })
}

export class Drawing {
  columns = null
  tableOptions = {}
  scrollOptions = {}
  paper = null
  isOnPaper = false
  focus = []
  lists = []
  ring = []
  tips = new Map()
  bars = new Map()
  factors = new Map()
  made = new Map()
  types = {}
  names = {}
  at = [0, 0]
  stack = []
  wants = [] // what is around; and for each parent its children
  boxes = [] // of the elements outside of scrolled parts: [element, x, y, width, height, matters]

  constructor(told, former, { answer, slowly, unit }) {
    Object.assign(this, {
      former,
      answer,
      slowly,
      unit,
      items: told.items,
      bodies: told.bodies,
      answers: told.answers,
      root: former?.root ?? box('elements'),
    })
    const find = type => told.elements.find(([name]) => name === type)
    this.stays = new Set(
      told.elements
        .filter(([type, , on]) => type === 'field_close_on_enter' && on?.[0] === 'false')
        .map(([, name]) => name.join(',')),
    )
    const size = find('size')?.[1].map(Number)
    this.isReal = +(find('form_version')?.[1][0] ?? 1) > 1 && find('real_coordinates')?.[1][0] !== 'false'
    if (!size) {
      this.isReal = true
      this.free = 0.6
    }
    this.size = size ? formSize(this.isReal, size) : [8, 0.6]
    this.position = find('position')?.[1].map(Number) ?? [0.5, 0.5]
    this.anchor = find('anchor')?.[1].map(Number) ?? [0.5, 0.5]
    this.parent = { element: this.root, children: [] }
    this.wants.push(this.parent)
    for (const [type, ...args] of told.elements) {
      const e = {
        type,
        args,
        text: i => args[i]?.join(',') ?? '',
        list: i => (args[i]?.length === 1 && !args[i][0] ? [] : (args[i] ?? [])),
        pair: i => (args[i] ?? []).map(part => (part === '' ? NaN : +part)),
      }
      kinds[type]?.(this, e)
    }
    if (this.free) this.finishFree()
    for (const { element, children } of this.wants) put(element, children)
    for (const [name, [text, paper, ink]] of this.tips)
      for (const element of this.made.values()) if (element.dataset.name === name) explain(element, text, paper, ink)
    for (const [name, bar] of this.bars) {
      this.scrolled(name, +value(name))
      bar.show(+value(name))
    }
    showSlots(told.name, this.root.querySelectorAll('.slot'), this.ring.length ? [this.ring] : [])
    // What stays remembers the drawing that made it, which would keep all that has gone since, and so on.
    this.former = this.parent = null
    this.wants = []
    this.bars.clear()
    if (former) {
      former.made.clear()
      former.boxes = []
    }
  }

  // ---- Around the elements

  enter([x, y]) {
    this.stack.push([this.at, this.parent])
    this.at = [this.at[0] + x, this.at[1] + y]
  }
  leave() {
    if (this.stack.length) [this.at, this.parent] = this.stack.pop()
  }
  scrolls(e) {
    const bar = e.text(2)
    const isUp = !e.text(3).startsWith('h')
    this.factors.set(bar, +e.text(4) || 0.1)
    const frame = this.add(
      e,
      'area',
      '',
      () => {
        const frame = box('scrolls')
        const inside = box('inside')
        frame.append(inside)
        frame.bar = bar
        frame.isUp = isUp
        frame.addEventListener('wheel', event => this.find(bar)?.step(Math.sign(event.deltaY) * 3), { passive: true })
        let finger = null
        frame.addEventListener('pointerdown', event => {
          if (event.pointerType !== 'mouse' && !carries()) finger = [event.clientX, event.clientY]
        })
        frame.addEventListener('pointermove', event => {
          if (!finger || !event.buttons) return
          const now = [event.clientX, event.clientY]
          if (Math.hypot(now[0] - finger[0], now[1] - finger[1]) < 4) return
          this.find(bar)?.roll(finger[isUp ? 1 : 0] - now[isUp ? 1 : 0])
          finger = now
        })
        for (const end of ['pointerup', 'pointercancel']) frame.addEventListener(end, () => (finger = null))
        return frame
      },
      undefined,
      ['scrolls', ...e.args.slice(0, 5)],
    )
    this.stack.push([this.at, this.parent])
    this.at = [0, 0]
    this.parent = { element: frame.firstChild, children: [], inside: true }
    this.wants.push(this.parent)
  }
  find(bar) {
    return document.querySelector(`#form .scrollbar[data-name="${CSS.escape(bar)}"]`)
  }
  scrolled(name, now) {
    for (const frame of this.root.querySelectorAll('.scrolls')) {
      if (frame.bar !== name) continue
      const far = u(-now * this.factors.get(name))
      frame.firstChild.style.transform = frame.isUp ? `translateY(${far})` : `translateX(${far})`
    }
  }

  // ---- Looks

  dress(where, e) {
    const options = Object.fromEntries(
      e.args
        .slice(1)
        .map(arg => arg.join(','))
        .map(text => [text.slice(0, text.indexOf('=')), text.slice(text.indexOf('=') + 1)]),
    )
    for (const name of e.args[0]) this[where][name] = { ...this[where][name], ...options }
  }
  styleOf(type, name, state = '') {
    const mark = state && ':' + state
    return { ...this.types['*' + mark], ...this.types[type + mark], ...(name && this.names[name + mark]) }
  }
  closesOnEnter(name) {
    return !this.stays.has(name)
  }

  // ---- Elements

  add(e, way, name, make, update, key = [e.type, ...e.args]) {
    const [x, y, w, h] = place(
      this.isReal,
      way,
      e.pair(0).map((v, i) => v + this.at[i]),
      e.pair(1).length > 1 ? e.pair(1) : [e.pair(1)[0] || 0, 0],
    )
    return this.set(e, [x, y, w, h], way, name, make, update, key)
  }
  set(e, [x, y, w, h], way, name, make, update, key) {
    const style = this.styleOf(e.type, name)
    let mark = JSON.stringify([world, key, x, y, w, h, style, this.styleOf(e.type, name, 'hovered')])
    while (this.made.has(mark)) mark += '+'
    let element = this.former?.made.get(mark)
    if (!element) {
      element = make(style)
      element.classList.add('element')
      if (name) element.dataset.name = name
      const isLine = way === 'line' || way === 'check'
      element.style.left = u(x)
      element.style[way === 'tabs' ? 'bottom' : 'top'] =
        way === 'tabs' ? `calc(100% - var(--u) * ${y.toFixed(4)})` : u(y)
      if (isLine) element.classList.add('centred')
      // it is a mark for the game alone
      if (way === 'line' && x < -0.5 && style.noclip !== 'true') element.hidden = true
      // older forms have pictures behind all else
      if (!this.isReal && /^(box|.*image)$/.test(e.type)) element.style.zIndex = -1
      if (y + h <= 0 && !this.parent.inside) element.classList.add('outside')
      if (w) element.style.width = u(w)
      if (h && way !== 'tabs') element.style.height = u(h)
    }
    this.made.set(mark, element)
    this.parent.children.push(element)
    update?.(element)
    const matters = /button|list$|field|tabheader|scrollbar|table|dropdown|background/.test(e.type)
    if (!this.parent.inside)
      this.boxes.push(way === 'tabs' ? [element, x, y - 0.85, 0, 0.85, true] : [element, x, y, w, h, matters && w > 0])
    return element
  }
  /// As far as it reaches, tabs beside it included. `cut` tells where it is folded, if it is.
  reach(cut = Infinity) {
    const high = [Math.min(cut, this.size[0]), this.size[1]]
    const low = [0, 0]
    if (cut < Infinity) {
      high[0] = Math.max(cut, this.size[0] - cut)
      high[1] += this.drop
    }
    for (const [, x, y, w, h, matters] of this.boxes) {
      if (!matters) continue
      const by = this.moved(x, y + h, cut)
      const at = [x + by[0], y + by[1]]
      ;[x < cut ? Math.min(w, cut - x) : w, h].forEach((v, i) => {
        low[i] = Math.min(low[i], at[i])
        high[i] = Math.max(high[i], at[i] + v)
      })
    }
    return { low, high }
  }
  /// Where a wide form can be parted without cutting anything; nothing when it can't.
  seam() {
    const wide = this.size[0]
    const inside = this.boxes.filter(([, x, , w]) => !(x <= 0.1 && w >= wide - 0.2))
    const whole = x => inside.every(([, left, , w]) => left >= x - 0.01 || left + w <= x + 0.01)
    return [wide / 2, ...inside.map(([, x]) => x)]
      .filter(x => x > wide * 0.35 && x < wide * 0.7 && whole(x))
      .sort((a, b) => Math.abs(a - wide / 2) - Math.abs(b - wide / 2))[0]
  }
  /// So far, with what lies behind it.
  get drop() {
    return Math.max(
      this.size[1],
      ...this.boxes.map(([{ classList }, , , , h]) => (classList.contains('ground') ? h : 0)),
    )
  }
  /// So far folding moves what begins at `x` and ends at `bottom`: what is right of the seam goes below the rest; what
  /// stands above the form stays there, at the right.
  moved(x, bottom, cut) {
    if (x < cut - 0.01) return [0, 0]
    return bottom > 0 ? [-cut, this.drop] : [Math.max(cut - this.size[0], -cut), 0]
  }
  fold(cut = Infinity) {
    const below = `${u(-cut)} ${u(this.drop)}`
    for (const copy of this.root.querySelectorAll('.copy')) copy.remove()
    for (const [element, x, y, w, h] of this.boxes) {
      const { style, classList } = element
      const parted = x < cut - 0.01 && cut < Infinity
      const by = this.moved(x, y + h, cut)
      style.translate = by.some(Boolean) ? by.map(u).join(' ') : ''
      if (classList.contains('line')) {
        style.width = parted ? u(cut - x) : ''
        style.whiteSpace = parted ? 'pre-wrap' : ''
      }
      if (!classList.contains('ground')) continue
      style.clipPath = ''
      if (!parted || x + w < cut + 1) continue
      const copy = element.cloneNode(true) // of a book's two pages each half has its own
      copy.classList.add('copy')
      copy.style.translate = below
      copy.style.clipPath = `inset(0 0 0 ${u(cut - x)})`
      style.clipPath = `inset(0 ${u(x + w - cut)} 0 0)`
      element.after(copy)
    }
  }
  /// Behind everything else; it may cover the whole form.
  ground(e, make) {
    if (e.text(2) === 'gui_formbg.png') return void (this.isOnPaper = true) // as nearly all forms are
    const [x, y, w, h] = place(
      this.isReal,
      'ground',
      e.pair(0).map((v, i) => v + this.at[i]),
      e.pair(1),
    )
    const whole = e.text(3) === 'true'
    const [dx, dy] = e.pair(0)
    const element = this.set(
      e,
      whole ? [-dx, -dy, this.size[0] + 2 * dx, this.size[1] + 2 * dy] : [x, y, w, h],
      'ground',
      '',
      () => {
        const behind = box('picture ground')
        behind.append(make())
        return behind
      },
      undefined,
      [e.type, ...e.args],
    )
    this.parent.children.splice(this.parent.children.indexOf(element), 1)
    const last = this.parent.children.map(child => child.classList.contains('ground')).lastIndexOf(true)
    this.parent.children.splice(last + 1, 0, element)
  }

  // A form without a size has its fields one below the other.
  unplaced(e, draw) {
    this.free += 0.5
    draw({ ...e, pair: i => (i ? [7, 0.8] : [0.5, this.free]) })
    this.free += 1.1
  }
  finishFree() {
    const first = this.root.querySelector('input')?.name ?? ''
    const y = this.free + 0.1
    const args = [['2.5', String(y)], ['3', '0.8'], [''], ['Proceed']]
    this.set(
      { type: 'button', args },
      [2.5, y, 3, 0.8],
      'button',
      '',
      () => {
        const button = document.createElement('button')
        button.type = 'button'
        button.className = 'button'
        button.textContent = 'Proceed'
        const field =
          [...this.made.values()].map(element => element.querySelector('input')?.name).find(Boolean) ?? first
        button.addEventListener('click', () => this.answer({ key_enter: 'true', key_enter_field: field, quit: 'true' }))
        return button
      },
      undefined,
      args,
    )
    this.size = [8, y + 1.3]
  }
}
