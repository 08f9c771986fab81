// The soft shine around flames and lamps: it faces the eye, and only adds to what is there.
import { program } from './frame.js'

const vertex = `
layout(location=0) in vec3 at; layout(location=1) in vec3 right; layout(location=5) in uvec4 lights; layout(location=6) in uvec4 look;
uniform vec3 origin;
out vec2 off; flat out vec3 shines;
void main() {
  off = vec2(gl_VertexID & 1, gl_VertexID >> 1 & 1) * 2.0 - 1.0;
  vec3 side = normalize(vec3(eye[0][0], eye[1][0], eye[2][0])), over = normalize(vec3(eye[0][1], eye[1][1], eye[2][1]));
  vec3 middle = origin + at / 512.0;
  float far = length(middle), day = float(lights.x & 15u) / 15.0 * light.g;
  uint c = look.x | look.y << 8;
  vec3 tint = vec3(float(c >> 11) / 31.0, float(c >> 5 & 63u) / 63.0, float(c & 31u) / 31.0);
  shines = tint * lamps.rgb * 0.5 * (1.0 - 0.8 * day) * (1.0 - smoothstep(fog.x, fog.y, far)) * smoothstep(0.3, 2.0, far);
  // Nearer than what carries the lamp, which would cut it off.
  gl_Position = eye * vec4((middle + (side * off.x + over * off.y) * right.x / 1024.0) * max(0.2, 1.0 - 0.6 / far), 1);
}`
const fragment = `
in vec2 off; flat in vec3 shines; out vec4 colour;
void main() {
  float near = max(0.0, 1.0 - length(off));
  colour = vec4(shines * near * near, 1);
}`

export class Shine {
  constructor(gl) {
    this.gl = gl
    this.shader = program(gl, vertex, fragment, 'origin')
  }
  begin() {
    this.gl.useProgram(this.shader.program)
    this.gl.blendFunc(this.gl.ONE, this.gl.ONE_MINUS_SRC_COLOR) // many of them dazzle no more than one
  }
}
