// The elements of forms, a function each. `form` is the drawing that is being made; `e` holds the arguments, each a list
// of its parts: `e.text(i)`, `e.pair(i)`, `e.list(i)`.
import { figure } from './figure.js'
import { byTouch } from '../hands/hands.js'
import { letters, points, slotGap } from './layout.js'
import { fillMarkup } from './markup.js'
import { makeSlot } from './slots.js'
import { play } from '../sound/sound.js'
import { fill, itemPicture, texture } from '../text.js'
import { explain } from './tips.js'
import { change, keep, value } from './values.js'

const make = (tag, name = '', ...inside) => {
  const element = document.createElement(tag)
  element.className = name
  element.append(...inside)
  return element
}
const u = n => `calc(var(--u) * ${+n.toFixed(4)})`
const picture = (name, className = '') => {
  const image = new Image()
  image.src = texture(name)
  image.alt = ''
  image.draggable = false
  image.className = className
  image.onload = () => (image.hidden = false)
  image.onerror = () => (image.hidden = true)
  return image
}
const edges = middle => {
  // one number for all, two for sides and top, four for each
  const [a, b = a, c = a, d = b] = middle.split(',').map(Number)
  return [b, Math.abs(c), Math.abs(d), a].map(Math.abs)
}
/// A picture whose edges keep their width however large it is drawn.
const framed = (name, middle, className = '') => {
  if (!middle) return picture(name, className)
  const box = make('div', className + ' framed')
  const wide = edges(middle)
  const probe = new Image()
  probe.onload = probe.onerror = () => {
    // What the game paints has no frame of its own: the page draws one.
    if (probe.naturalWidth <= 16)
      return box.classList.add('sheet', ...['hover', 'pressed', 'tab', 'btn'].filter(word => name.includes('_' + word)))
    box.style.borderImage = `url("${texture(name)}") ${wide.join(' ')} fill / ${wide.map(points).join(' ')} stretch`
  }
  probe.src = texture(name)
  return box
}

const fonts = (element, style) => {
  const { textcolor, font = '', font_size: size } = style
  if (textcolor) element.style.color = textcolor
  if (font.includes('bold')) element.style.fontWeight = 700
  if (font.includes('italic')) element.style.fontStyle = 'italic'
  if (font.includes('mono')) element.style.fontFamily = 'ui-monospace, monospace'
  if (size)
    element.style.fontSize =
      size[0] === '*'
        ? `calc(var(--font) * ${+size.slice(1)})`
        : /^[+-]/.test(size)
          ? `calc(var(--font) + ${points(size)})`
          : letters(size)
}

// ---- Buttons

const button = (form, e, way, name, label, { ground, front, item, closes, pressed } = {}) =>
  form.add(e, way, name, style => {
    const box = make('button', 'button')
    box.type = 'button'
    fonts(box, style)
    const hovered = form.styleOf(e.type, name, 'hovered')
    if (hovered.textcolor && hovered.textcolor !== style.textcolor) {
      box.style.setProperty('--hover', hovered.textcolor)
      box.classList.add('lights')
    }
    if (style.bgcolor) box.style.setProperty('--paper', style.bgcolor)
    const isBare = style.border === 'false' || style.bgimg || (ground && style.border !== 'true')
    if (isBare) box.classList.add('bare')
    const layers = (usual, above, middle, className) => {
      if (usual) box.append(framed(usual, middle, className + ' usual'))
      if (above && above !== usual) {
        box.append(framed(above, middle, className + ' above'))
        box.classList.add(className + 's')
      }
    }
    layers(style.bgimg, style.bgimg_hovered ?? hovered.bgimg, style.bgimg_middle, 'ground')
    const padding = (style.padding ?? '').split(',').map(Number)
    layers(style.fgimg || ground, style.fgimg_hovered ?? hovered.fgimg ?? pressed, '', 'front')
    if (item) box.append(itemPicture(item))
    for (const image of box.querySelectorAll('img:not(.ground)'))
      if (padding[0] || item) image.style.setProperty('--pad', points(Math.max(item ? 2 : -6, padding[0])))
    if (label) box.append(fill(make('span', 'label'), label))
    else if (!box.querySelector('img, .framed')) box.classList.add('clear')
    if (item && form.items[item]) explain(box, form.items[item])
    box.addEventListener('click', () => {
      if (style.sound) play(style.sound)
      form.answer({ [name]: 'true', ...(closes && { quit: 'true' }) })
    })
    return box
  })

// ---- Texts

const LONGEST = 20000 // letters, of whatever script: more is no message to the game
const typed = (form, e, way, tag, name, caption, given) => {
  if (!name)
    return form.add(e, way, '', style => {
      const box = make('div', 'text reading')
      fonts(box, style)
      fill(box, given || caption)
      return box
    })
  return form.add(
    e,
    way,
    name,
    style => {
      const box = make('div', 'text')
      const input = make(tag)
      if (style.border === 'false') box.classList.add('bare')
      if (caption) box.append(fill(make('label'), caption))
      fonts(input, style)
      if (e.type === 'pwdfield') input.type = 'password'
      input.name = name
      input.autocomplete = 'off'
      input.spellcheck = false
      input.enterKeyHint = tag === 'input' ? 'go' : 'enter'
      input.maxLength = LONGEST
      input.addEventListener('input', () => change(name, input.value))
      if (tag === 'input')
        input.addEventListener('keydown', event => {
          if (event.key !== 'Enter' || event.isComposing) return
          event.preventDefault()
          form.answer({ key_enter: 'true', key_enter_field: name, ...(form.closesOnEnter(name) && { quit: 'true' }) })
          if (byTouch) input.blur() // a phone's letters lie over what was asked for
        })
      box.append(input)
      return box
    },
    box => {
      const now = keep(name, given, form.answers)
      const input = box.querySelector(tag)
      if (input.value !== now) input.value = now
    },
    [e.type, e.text(0), e.text(1), name, caption],
  )
}

// ---- Lists of texts

const rows = (form, e, name, cells, picked, columns, options = {}) =>
  form.add(
    e,
    'area',
    name,
    style => {
      const box = make('div', 'rows')
      fonts(box, style)
      if (options.background) box.style.background = options.background
      if (options.color) box.style.color = options.color
      if (options.border === 'false') box.style.border = 0
      if (options.highlight) box.style.setProperty('--lit', options.highlight)
      if (options.highlight_text) box.style.setProperty('--lit-text', options.highlight_text)
      const wide = columns.length || 1
      const seen = columns.filter(c => !/^(color|indent|tree)/.test(c[0])).length
      box.style.gridTemplateColumns = 'max-content '.repeat(Math.max(0, seen - 1)) + 'auto'
      for (let at = 0, number = 1; at < cells.length; at += wide, number++) {
        const row = make('div', 'row')
        let colour = ''
        let indent = 0
        let column = 0
        columns.forEach(([kind, ...about], i) => {
          const cell = cells[at + i] ?? ''
          if (kind === 'color') return (colour = cell)
          if (kind === 'indent' || kind === 'tree') return (indent = +cell)
          const part = make('span')
          if (kind === 'image') {
            const which = about.find(option => option.startsWith(cell + '='))
            if (which) part.append(picture(which.slice(cell.length + 1)))
          } else fill(part, cell)
          if (colour) part.style.color = colour
          if (indent) {
            part.style.paddingLeft = indent + 'em'
            indent = 0
          }
          const align = about.find(option => option.startsWith('align='))
          if (align) part.style.textAlign = align.slice(6)
          part.dataset.column = i + 1
          row.append(part)
          column++
        })
        row.dataset.row = number
        box.append(row)
      }
      const tell = (event, how) => {
        const row = event.target.closest('.row')
        if (!row) return
        for (const other of box.querySelectorAll('.picked')) other.classList.remove('picked')
        row.classList.add('picked')
        const column = e.type === 'table' ? ':' + (event.target.closest('[data-column]')?.dataset.column ?? 1) : ''
        form.answer({ [name]: `${how}:${row.dataset.row}${column}` })
      }
      if (name) box.addEventListener('click', event => tell(event, event.detail > 1 ? 'DCL' : 'CHG'))
      return box
    },
    box => {
      box.querySelector('.picked')?.classList.remove('picked')
      const row = box.children[picked - 1]
      if (!row) return
      row.classList.add('picked')
      if (box.dataset.picked !== String(picked)) {
        box.dataset.picked = picked
        queueMicrotask(() => row.scrollIntoView({ block: 'nearest' }))
      }
    },
    [e.type, ...e.args.slice(0, 4), columns, options],
  )
const coloured = line => {
  // `#rrggbb` in front of a line
  const [, colour, text] = line.match(/^(#[0-9a-fA-F]{6})([^]*)$/) ?? []
  return colour ? [colour, text] : ['', line.startsWith('##') ? line.slice(1) : line]
}

// ---- Scroll bars

const scrollbar = (form, e) => {
  const isUp = !e.text(2).startsWith('h')
  const name = e.text(3)
  const { min = 0, max = 1000, smallstep = 10, largestep = 100, thumbsize = 0 } = form.scrollOptions
  const low = +min
  const high = Math.max(low, +max)
  const thumb = Math.min(0.9, Math.max(0.08, thumbsize > 0 ? thumbsize / (high - low + +thumbsize) : 0.12))
  form.add(
    e,
    'area',
    name,
    () => {
      const box = make('div', 'scrollbar' + (isUp ? ' up' : ''), make('i'))
      const handle = box.firstChild
      handle.style[isUp ? 'height' : 'width'] = thumb * 100 + '%'
      box.show = now => {
        handle.style[isUp ? 'top' : 'left'] = ((now - low) / (high - low || 1)) * (1 - thumb) * 100 + '%'
        form.scrolled(name, now)
      }
      const set = (now, quietly) => {
        now = Math.round(Math.max(low, Math.min(high, now)))
        if (now === +value(name)) return
        change(name, now)
        box.show(now)
        if (!quietly) form.slowly({ [name]: `CHG:${now}` })
      }
      box.step = steps => set(+value(name) + steps * Math.max(1, +smallstep))
      box.roll = pixels => {
        // so far does what scrolls with it go
        const wide = form.factors.get(name) ?? 0.1
        set(+value(name) + pixels / (wide * form.unit()))
      }
      let grip = null
      const at = event => {
        const { left, top, width, height } = box.getBoundingClientRect()
        return isUp ? (event.clientY - top) / height : (event.clientX - left) / width
      }
      const drag = event => set(low + ((at(event) - grip) / (1 - thumb)) * (high - low))
      box.addEventListener('pointerdown', event => {
        event.preventDefault()
        box.setPointerCapture(event.pointerId)
        const begin = ((+value(name) - low) / (high - low || 1)) * (1 - thumb)
        const place = at(event)
        grip = place > begin && place < begin + thumb ? place - begin : thumb / 2
        drag(event)
      })
      box.addEventListener('pointermove', event => {
        if (grip !== null) drag(event)
      })
      for (const end of ['pointerup', 'pointercancel']) box.addEventListener(end, () => (grip = null))
      box.addEventListener('wheel', event => box.step(Math.sign(event.deltaY) * (largestep > smallstep * 4 ? 3 : 1)))
      return box
    },
    box => {
      const now = Math.max(low, Math.min(high, keep(name, +e.text(4) || 0)))
      form.bars.set(name, box)
      change(name, now)
      box.show(now)
    },
    [e.type, ...e.args.slice(0, 4), form.scrollOptions],
  )
}

// ---- All of them

const body = (form, e, of) =>
  form.add(e, 'picture', e.type === 'model' ? e.text(2) : '', () => make('div', 'model', figure(form.bodies[of])))
const image = (form, e, middle) =>
  form.bodies[e.text(2)] >= 0
    ? body(form, e, e.text(2))
    : form.add(e, 'picture', '', () => {
        const box = make('div', 'picture')
        if (e.text(2)) box.append(framed(e.text(2), middle))
        return box
      })
const quiet = () => {}

export const kinds = {
  form_version: quiet,
  size: quiet,
  position: quiet,
  anchor: quiet,
  padding: quiet,
  no_prepend: quiet,
  real_coordinates: quiet,
  container: (form, e) => form.enter(e.pair(0)),
  container_end: form => form.leave(),
  scroll_container: (form, e) => form.scrolls(e),
  scroll_container_end: form => form.leave(),

  bgcolor: (form, e) => {
    form.paper = e.args
  },
  background: (form, e) => form.ground(e, () => framed(e.text(2), '')),
  background9: (form, e) => form.ground(e, () => framed(e.text(2), e.text(4))),
  box: (form, e) =>
    form.add(e, 'area', '', () => {
      const box = make('div', 'box')
      const [above, , below] = e.list(2)
      box.style.background = below ? `linear-gradient(${above}, ${below})` : above
      return box
    }),
  image: (form, e) => image(form, e, e.text(3)),
  animated_image: (form, e) =>
    form.add(e, 'picture', e.text(2), () => {
      const strip = picture(e.text(3))
      strip.hidden = true
      const box = make('div', 'picture strip', strip)
      strip.onload = () => {
        box.style.backgroundImage = `url("${strip.src}")`
        // They stand below each other, as many as there are: what the game paints is one.
        const frames = Math.max(1, Math.min(e.text(4), Math.floor(strip.naturalHeight / strip.naturalWidth)))
        box.style.backgroundSize = `100% ${frames * 100}%`
        if (frames > 1 && +e.text(5))
          box.animate([{ backgroundPositionY: '0%' }, { backgroundPositionY: (frames / (frames - 1)) * 100 + '%' }], {
            duration: frames * e.text(5),
            iterations: Infinity,
            easing: `steps(${frames})`,
          })
      }
      return box
    }),
  item_image: (form, e) =>
    form.add(e, 'picture', '', () => {
      const box = make('div', 'picture', itemPicture(e.text(2).split(' ')[0]))
      const [, count] = e.text(2).split(' ')
      if (count > 1) box.append(make('span', 'count', count))
      explain(box, form.items[e.text(2)])
      return box
    }),
  model: (form, e) => body(form, e, e.text(3) + e.text(4)),

  label: (form, e) =>
    form.add(e, 'line', '', style => {
      const box = make('div', 'line')
      fonts(box, style)
      return fill(box, e.text(1))
    }),
  vertlabel: (form, e) =>
    form.add(e, 'line', '', style => {
      const box = make('div', 'line upright')
      fonts(box, style)
      return fill(box, e.text(1))
    }),
  hypertext: (form, e) =>
    form.add(e, 'text', e.text(2), () => {
      const box = make('div', 'markup')
      fillMarkup(box, e.text(3), action => form.answer({ [e.text(2)]: 'action:' + action }))
      return box
    }),
  textarea: (form, e) => typed(form, e, 'text', 'textarea', e.text(2), e.text(3), e.text(4)),
  field: (form, e) =>
    e.args.length < 4 || isNaN(e.pair(0)[0])
      ? form.unplaced(e, moved => typed(form, moved, 'field', 'input', e.text(0), e.text(1), e.text(2)))
      : typed(form, e, 'field', 'input', e.text(2), e.text(3), e.text(4)),
  pwdfield: (form, e) => typed(form, e, 'field', 'input', e.text(2), e.text(3), ''),
  field_close_on_enter: quiet,

  button: (form, e) => button(form, e, 'button', e.text(2), e.text(3)),
  button_exit: (form, e) => button(form, e, 'button', e.text(2), e.text(3), { closes: true }),
  button_url: (form, e) => button(form, e, 'button', e.text(2), e.text(3)),
  image_button: (form, e) => button(form, e, 'tile', e.text(3), e.text(4), { ground: e.text(2), pressed: e.text(7) }),
  image_button_exit: (form, e) => button(form, e, 'tile', e.text(3), e.text(4), { ground: e.text(2), closes: true }),
  item_image_button: (form, e) => button(form, e, 'tile', e.text(3), e.text(4), { item: e.text(2).split(' ')[0] }),
  checkbox: (form, e) =>
    form.add(
      e,
      'check',
      e.text(1),
      style => {
        const box = make('label', 'check')
        const tick = make('input')
        fonts(box, style)
        tick.type = 'checkbox'
        tick.addEventListener('change', () => form.answer({ [e.text(1)]: String(tick.checked) }))
        box.append(tick, fill(make('span'), e.text(2)))
        return box
      },
      box => {
        box.firstChild.checked = e.text(3) === 'true'
      },
    ),
  dropdown: (form, e) => {
    const name = e.text(2)
    const byNumber = e.text(5) === 'true'
    const items = e.list(3)
    form.add(
      e,
      'choice',
      name,
      style => {
        const box = make('select', e.pair(1)[0] < 1 ? 'narrow' : '')
        fonts(box, style)
        box.append(
          ...items.map((item, i) => {
            const option = make('option')
            option.value = i + 1
            option.textContent = item.replace(/\x1b[^\x1e]*\x1e/g, '')
            return option
          }),
        )
        box.addEventListener('change', () => form.answer({ [name]: byNumber ? box.value : items[box.value - 1] }))
        return box
      },
      box => {
        box.value = e.text(4)
      },
      [e.type, ...e.args.slice(0, 4)],
    )
  },
  text_list: (form, e) =>
    rows(
      form,
      e,
      e.text(2),
      e.list(3).flatMap(coloured),
      +e.text(4),
      [['color'], ['text']],
      e.text(5) === 'true' ? { background: 'none', border: 'false' } : {},
    ),
  table_columns: (form, e) => {
    form.columns = e.args
  },
  table_options: (form, e) => {
    form.tableOptions = Object.fromEntries(e.args.map(arg => arg.join(',').split('=')))
  },
  table: (form, e) => rows(form, e, e.text(2), e.list(3), +e.text(4), form.columns ?? [['text']], form.tableOptions),
  tabheader: (form, e) => {
    const shift = isNaN(e.pair(1)[0]) || e.args[1].length > 2 || e.args.length < 4 ? 0 : 1
    const name = e.text(1 + shift)
    form.add(e, 'tabs', name, () => {
      const box = make('div', 'tabs')
      box.append(
        ...e.list(2 + shift).map((caption, i) => {
          const tab = fill(make('button'), caption)
          tab.type = 'button'
          tab.classList.toggle('current', i + 1 === +e.text(3 + shift))
          tab.addEventListener('click', () => form.answer({ [name]: String(i + 1) }))
          return tab
        }),
      )
      return box
    })
  },
  scrollbaroptions: (form, e) => {
    form.scrollOptions = { ...form.scrollOptions, ...Object.fromEntries(e.args.map(arg => arg.join(',').split('='))) }
  },
  scrollbar,

  list: (form, e) => {
    const [wide, high] = e.pair(3)
    const start = +e.text(4) || 0
    const room = +e.text(5) || wide // for so many in a row
    const style = form.styleOf('list', '')
    const size = (style.size ?? '1').split(',').map(Number)
    const gap = style.spacing ? style.spacing.split(',').map(Number) : slotGap(form.isReal)
    const step = [0, 1].map(i => (size[i] ?? size[0]) + (gap[i] ?? gap[0]))
    if (room < wide) step[0] *= (room - 1) / (wide - 1)
    form.add(
      {
        ...e,
        pair: i => (i ? [(wide - 1) * step[0] + size[0], (high - 1) * step[1] + (size[1] ?? size[0])] : e.pair(2)),
      },
      'picture',
      '',
      () => {
        const box = make('div', 'list')
        for (let i = 0; i < wide * high; i++) {
          const slot = makeSlot(e.text(0), e.text(1), start + i + 1)
          slot.style.left = u((i % wide) * step[0])
          slot.style.top = u(Math.floor(i / wide) * step[1])
          slot.style.width = u(size[0])
          slot.style.height = u(size[1] ?? size[0])
          box.append(slot)
        }
        return box
      },
    )
    form.lists.push([e.text(0), e.text(1)])
  },
  listring: (form, e) => {
    e.args.length > 1 ? form.ring.push([e.text(0), e.text(1)]) : form.ring.push(...form.lists.slice(-2))
  },
  list_colors: quiet,
  tooltip: (form, e) => {
    const [x, y] = e.pair(0)
    if (e.args[0].length === 2 && !isNaN(x) && !isNaN(y) && e.args[1]?.length === 2)
      return form.add(e, 'tile', '', () => {
        const box = make('div', 'area')
        explain(box, e.text(2), e.text(3), e.text(4))
        return box
      })
    form.tips.set(e.text(0), [e.text(1), e.text(2), e.text(3)])
  },
  style: (form, e) => form.dress('names', e),
  style_type: (form, e) => form.dress('types', e),
  set_focus: (form, e) => {
    form.focus.unshift({ name: e.text(0), force: e.text(1) === 'true' })
  },
}
