// The line to the game. Messages are JSON, whose members say what they are about, or packets of numbers.

export const Packet = { land: 0, pictures: 1, places: 2, model: 3, map: 4, sound: 5, horizon: 6 }
const PATIENCE = 5000
const LONGEST = 65536 // milliseconds, bytes
const listeners = new Map()
const packets = new Map()
let socket
let isIn = false
let isAway = false
let due = 0 // since when the game owes an answer

/// Calls back with what a message's member of that name holds.
export const on = (name, listener) => listeners.set(name, [...(listeners.get(name) ?? []), listener])
export const onPacket = (kind, listener) => packets.set(kind, listener)
export const say = message => {
  const text = JSON.stringify(message)
  // The game would end the line, and what somebody has written would be gone.
  if (text.length > LONGEST / 3 && new Blob([text]).size > LONGEST)
    listeners.get('notices')?.forEach(tell => tell(['That is too long for the game. It stays here: make it shorter.']))
  else if (socket?.readyState === 1) socket.send(text)
}
/// What the game answers at once. Whoever isn't in has nothing to ask.
export const ask = message => {
  if (isIn) {
    say(message)
    due ||= performance.now()
  }
}

/// Ends the line until the page is looked at.
export const hangUp = () => {
  isAway = true
  socket?.close()
}

/// A lost line is taken up again by itself. Whoever has been told `refused` stays out until he asks anew.
export const connect = join => {
  let refused = false
  let lost = 0
  let begun
  const open = () => {
    if (isAway && document.hidden) return document.addEventListener('visibilitychange', open, { once: true })
    refused = isAway = false
    due = performance.now()
    socket = new WebSocket(`${location.protocol === 'https:' ? 'wss' : 'ws'}://${location.host}/`)
    socket.binaryType = 'arraybuffer'
    socket.onopen = () => say(join)
    socket.onmessage = ({ data }) => {
      due = 0
      if (data instanceof ArrayBuffer) return packets.get(new Int32Array(data, 0, 1)[0])?.(data)
      for (const [name, value] of Object.entries(JSON.parse(data)))
        for (const listener of listeners.get(name) ?? []) listener(value)
    }
    socket.onclose = () => {
      isIn = false
      due = 0
      if (refused) return
      for (const listener of listeners.get('gone') ?? []) listener()
      setTimeout(open, Math.min(2000, 200 * ++lost))
    }
  }
  on('welcome', ({ start }) => {
    lost = 0
    isIn = true
    // What another program says this page may not understand.
    if (start !== (begun ??= start)) {
      refused = true
      socket.onmessage = null
      socket.close()
      location.reload()
    }
  })
  // A line that is cut somewhere on its way doesn't say so.
  setInterval(() => {
    if (!due || performance.now() - due < PATIENCE) return
    const { onclose } = socket
    socket.onclose = socket.onmessage = null
    socket.close()
    onclose()
  }, 500)
  on('refused', () => (refused = true))
  open()
  return () => {
    if (refused && socket.readyState === 3) open()
  }
}
