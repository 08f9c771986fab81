// Turns in space: three columns, where east, up and north lead. All is written into `to`, so that a frame makes no garbage.
export const TURN = 2 * Math.PI

export const turned = (to, yaw, pitch, roll) => {
  const sy = Math.sin(yaw)
  const cy = Math.cos(yaw)
  const sp = Math.sin(pitch)
  const cp = Math.cos(pitch)
  const sr = Math.sin(roll)
  const cr = Math.cos(roll)
  to[0] = cy * cr + sy * sp * sr
  to[1] = cp * sr
  to[2] = sy * cr - cy * sp * sr
  to[3] = -cy * sr + sy * sp * cr
  to[4] = cp * cr
  to[5] = -sy * sr - cy * sp * cr
  to[6] = -sy * cp
  to[7] = sp
  to[8] = cy * cp
  return to
}
export const times = (to, a, b) => {
  for (let c = 0; c < 9; c += 3)
    for (let r = 0; r < 3; r++) to[c + r] = a[r] * b[c] + a[3 + r] * b[c + 1] + a[6 + r] * b[c + 2]
  return to
}
export const stretched = (to, x, y, z) => {
  for (let r = 0; r < 3; r++) {
    to[r] *= x
    to[3 + r] *= y
    to[6 + r] *= z
  }
  return to
}
/// `at` + the turned offset.
export const moved = (to, at, turn, x, y, z) => {
  for (let r = 0; r < 3; r++) to[r] = at[r] + turn[r] * x + turn[3 + r] * y + turn[6 + r] * z
  return to
}
/// The shorter way round from one direction to another.
export const between = (from, to) => {
  const d = (to - from) % TURN
  return d > Math.PI ? d - TURN : d < -Math.PI ? d + TURN : d
}
export const clamp = (x, far) => Math.max(-far, Math.min(far, x))
