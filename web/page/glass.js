// What lies on the glass.
import { on } from './line.js'

const $ = id => document.getElementById(id)
on('hp', hp => $('bars').textContent = '❤'.repeat(Math.ceil(hp / 2)))
on('me', ({ slot }) => [...$('hotbar').children].forEach((box, i) => box.classList.toggle('held', i + 1 === slot)))
on('bar', bar => $('hotbar').replaceChildren(...bar.map(stack => {
  const slot = document.createElement('div')
  slot.className = 'slot'
  if (stack) slot.textContent = stack[0] + ' ' + stack[1]
  return slot
})))
on('chat', line => {
  const row = document.createElement('div')
  row.textContent = line
  $('chat').append(row)
})
