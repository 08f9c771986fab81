// Who comes in from elsewhere says his name, and proves it by a password. Coming back takes neither.
import { on, say } from './line.js'

const panel = document.getElementById('entry')
const why = panel.querySelector('p')
const [name, password] = panel.querySelectorAll('input')
const kept = key => {
  try {
    return sessionStorage.getItem(key) ?? ''
  } catch {
    return ''
  }
}
const keep = (key, value) => {
  try {
    sessionStorage.setItem(key, value)
  } catch {
    /* then he says it again */
  }
}

/// What the page says first on each line.
export const greeting = { join: new URLSearchParams(location.search).get('name') ?? kept('name'), pass: kept('pass') }

on('who', asks => {
  panel.hidden = false
  why.textContent =
    asks.why || (asks.password ? 'Your name, and a password. Whoever is new here chooses both.' : 'Who are you?')
  password.hidden = !asks.password
  password.required = asks.password
  name.value ||= greeting.join
  ;(name.value && asks.password ? password : name).focus()
})
panel.addEventListener('submit', e => {
  e.preventDefault()
  greeting.join = name.value.trim()
  why.textContent = 'One moment …'
  say({ join: greeting.join, password: password.value })
})
on('welcome', ({ pass = '' }) => {
  panel.hidden = true
  password.value = ''
  keep('name', greeting.join)
  keep('pass', (greeting.pass = pass))
})
