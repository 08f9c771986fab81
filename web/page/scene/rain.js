// Rain and snow, where there is no roof. The drops need no memory: each falls through its column again and again.
import { program } from './frame.js'
import { on } from '../line.js'

const SIDE = 24
const TALL = 20 // cells
const vertex = `
uniform highp sampler2D roofs; uniform ivec2 from; uniform vec4 eyes; uniform float snow;
out float much;
float chance(float n) { return fract(sin(n * 12.9898) * 43758.5453); }
void main() {
  int drop = gl_VertexID / 6, end = gl_VertexID % 6;  // two triangles each
  float id = float(drop), now = light.w, speed = snow > 0.0 ? 1.6 + chance(id + 0.7) : 15.0 + 4.0 * chance(id + 0.7);
  vec3 at = vec3(chance(id + 0.1), chance(id + 0.3), chance(id + 0.5)) * vec3(24, 20, 24);
  at.y -= now * speed;
  if (snow > 0.0) at.xz += 0.5 * vec2(sin(now * 0.7 + id), cos(now * 0.6 + id * 1.7));
  // Always somewhere around the eye, but each in its place of the world.
  at = mod(at - eyes.xyz, vec3(24, 20, 24)) - vec3(12, 10, 12);
  ivec2 column = ivec2(floor(at.xz + eyes.xz + 0.5)) - from;
  bool outside = any(lessThan(column, ivec2(0))) || any(greaterThanEqual(column, ivec2(24)));
  float roof = outside ? 1e5 : texelFetch(roofs, column, 0).r - 0.5;
  vec2 corner = vec2(0x32 >> end & 1, 0x2c >> end & 1);
  vec3 right = normalize(vec3(eye[0][0], eye[1][0], eye[2][0]));
  vec2 size = snow > 0.0 ? vec2(0.05) : vec2(0.02, 0.75);
  float far = length(at);
  much = smoothstep(12.0, 8.0, far) * smoothstep(1.0, 3.5, far) * (snow > 0.0 ? 0.85 : 0.5);
  if (snow == 0.0 && drop % 3 == 0) {  // where a drop fell, it springs up again
    float age = fract(now * 2.5 + chance(id + 0.9));
    at.y = roof - eyes.y + 0.02;
    size = vec2(0.05 + 0.08 * age, 0.07 * (1.0 - age)), much *= 1.0 - age;
  }
  vec3 pos = at + right * (corner.x - 0.5) * size.x + vec3(0, corner.y * size.y, 0);
  gl_Position = at.y + eyes.y < roof ? vec4(2, 2, 2, 1) : eye * vec4(pos, 1);
}`
const fragment = `
in float much; out vec4 colour;
uniform float snow;
void main() { colour = vec4(mix(vec3(0.72, 0.8, 0.9), vec3(1), snow) * (light.rgb * 0.9 + 0.1), much); }`

export class Rain {
  constructor(gl) {
    this.gl = gl
    this.shader = program(gl, vertex, fragment, 'roofs', 'from', 'eyes', 'snow')
    this.none = gl.createVertexArray()
    this.texture = gl.createTexture()
    gl.activeTexture(gl.TEXTURE2)
    gl.bindTexture(gl.TEXTURE_2D, this.texture)
    gl.texStorage2D(gl.TEXTURE_2D, 1, gl.R32F, SIDE, SIDE)
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.NEAREST)
    gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, gl.NEAREST)
    gl.activeTexture(gl.TEXTURE0)
    gl.useProgram(this.shader.program)
    gl.uniform1i(this.shader.roofs, 2)
    on('sky', ({ rain, snow, roofs }) => {
      if (rain !== undefined) {
        this.told = rain
        this.snow = snow ? 1 : 0
      }
      if (!roofs) return
      this.from = roofs.from
      gl.activeTexture(gl.TEXTURE2)
      gl.texSubImage2D(gl.TEXTURE_2D, 0, 0, 0, SIDE, SIDE, gl.RED, gl.FLOAT, new Float32Array(roofs.heights))
      gl.activeTexture(gl.TEXTURE0)
    })
  }
  told = 0
  now = 0
  snow = 0
  from = null
  draw(eye, seconds) {
    this.now += (this.told - this.now) * Math.min(1, seconds * 0.5)
    if (this.now < 0.03 || !this.from) return
    const { gl, shader, from } = this
    gl.useProgram(shader.program)
    gl.bindVertexArray(this.none)
    gl.uniform4f(shader.eyes, eye[0], eye[1], eye[2], 0)
    gl.uniform2i(shader.from, from[0], from[1])
    gl.uniform1f(shader.snow, this.snow)
    gl.drawArrays(gl.TRIANGLES, 0, (((0.5 + 0.5 * this.now) * (this.snow ? 2600 : 8000)) | 0) * 6)
  }
}
