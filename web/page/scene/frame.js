// What every shader knows of the present frame, and how shaders are made.

/// Places in `frame`, in numbers from its start.
export const Frame = {
  eye: 0,
  zenith: 16,
  horizon: 20,
  glow: 24,
  sun: 28,
  light: 32,
  lamps: 36,
  murk: 40,
  place: 44,
  fog: 48,
  size: 52,
}
export const frame = new Float32Array(Frame.size)

const shared = `#version 300 es
precision highp float; precision highp int; precision highp sampler2DArray;
layout(std140) uniform Frame {
  mat4 eye;
  vec4 zenith, horizon;  // colours of the sky
  vec4 glow;             // where the sun stands low, and how much of it there is
  vec4 sun;              // where it stands; how much its side of a thing is lighter than the other
  vec4 light;            // of the sky at its brightest; w: the time in seconds
  vec4 lamps;            // their colour; w: how much one sees without any light
  vec4 murk;             // colour of the liquid around the eye; w: how far one sees in it, 0 in the air
  vec4 place;            // the eye's, the whole thousands left out; w: how wet the land is
  vec4 fog;              // where it begins and ends; width and height of the picture
};
/// The sky without clouds, which is also what far land fades into.
vec3 air(vec3 dir) {
  if (murk.w > 0.0) return murk.rgb;
  vec3 colour = mix(horizon.rgb, zenith.rgb, smoothstep(-0.02, 0.55, dir.y));
  vec3 haze = mix(vec3(0.87, 0.91, 0.91), vec3(0.95, 0.94, 0.92), place.w);
  colour *= mix(haze, vec3(1), smoothstep(-0.09, 0.0, dir.y));  // land and sea too far to be told
  float towards = max(0.0, dot(dir, sun.xyz));
  return mix(colour, glow.rgb, glow.w * (0.25 + 0.75 * towards * towards) * (1.0 - smoothstep(-0.1, 0.4, dir.y)));
}
/// How much of the air one sees in place of what is so far away.
float hazeAt(float far) {
  float part = clamp((far - fog.x) / (fog.y - fog.x), 0.0, 1.0);
  return part * part;
}
/// How bright a side is, by where it looks.
float facing(vec3 n) { return dot(n * n, vec3(0.86, n.y > 0.0 ? 1.0 : 0.62, 0.77)); }
/// No meadow is equally green all over.
float patches(vec2 at) {
  return 1.0 + 0.06 * sin(at.x * 0.31 + 1.7 * sin(at.y * 0.17)) * sin(at.y * 0.27 + 1.3 * sin(at.x * 0.21));
}
/// What lies in the light of lamps, from 0 to 1. Far from them it is warmer, but a stone stays grey.
vec3 byLamps(float level) {
  return lamps.rgb * mix(vec3(0.97, 0.85, 0.71), vec3(1), level) * pow(level, 1.1);
}
`

/// A shader of two parts that see the frame; `names` are the uniforms of its own, which become members.
export const program = (gl, vertex, fragment, ...names) => {
  const made = gl.createProgram()
  for (const [type, text] of [
    [gl.VERTEX_SHADER, vertex],
    [gl.FRAGMENT_SHADER, fragment],
  ]) {
    const shader = gl.createShader(type)
    gl.shaderSource(shader, shared + text)
    gl.compileShader(shader)
    if (!gl.getShaderParameter(shader, gl.COMPILE_STATUS)) throw new Error(gl.getShaderInfoLog(shader))
    gl.attachShader(made, shader)
  }
  gl.linkProgram(made)
  if (!gl.getProgramParameter(made, gl.LINK_STATUS)) throw new Error(gl.getProgramInfoLog(made))
  gl.uniformBlockBinding(made, gl.getUniformBlockIndex(made, 'Frame'), 0)
  const at = { program: made }
  for (const name of names) at[name] = gl.getUniformLocation(made, name)
  return at
}

export const makeFrame = gl => {
  const buffer = gl.createBuffer()
  gl.bindBuffer(gl.UNIFORM_BUFFER, buffer)
  gl.bufferData(gl.UNIFORM_BUFFER, frame.byteLength, gl.DYNAMIC_DRAW)
  gl.bindBufferBase(gl.UNIFORM_BUFFER, 0, buffer)
}
export const tellFrame = gl => gl.bufferSubData(gl.UNIFORM_BUFFER, 0, frame)

/// Fills in the matrix. East is x, up is y, north is z; at yaw 0 one looks north. `high` is the angle between the
/// lower edge of the picture and the upper, in degrees.
export const lookFrom = (yaw, pitch, aspect, high) => {
  const s = Math.sin(yaw)
  const c = Math.cos(yaw)
  const sp = Math.sin(pitch)
  const cp = Math.cos(pitch)
  const fy = 1 / Math.tan((high * Math.PI) / 360)
  const fx = fy / aspect
  const near = 0.08
  const far = 1500
  const a = (far + near) / (far - near)
  const m = frame
  m[0] = c * fx
  m[4] = 0
  m[8] = s * fx
  m[12] = 0
  m[1] = s * sp * fy
  m[5] = cp * fy
  m[9] = -c * sp * fy
  m[13] = 0
  m[3] = -s * cp
  m[7] = sp
  m[11] = c * cp
  m[15] = 0
  m[2] = m[3] * a
  m[6] = m[7] * a
  m[10] = m[11] * a
  m[14] = (-2 * far * near) / (far - near)
}
