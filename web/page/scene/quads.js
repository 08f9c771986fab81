// Draws quads as the game sends them: of land, bodies and what one holds.
import { frame, program } from './frame.js'

const SIZE = 32
const vertex = `
layout(location=0) in vec3 at; layout(location=1) in vec3 right; layout(location=2) in vec3 up;
layout(location=3) in uint picture; layout(location=4) in vec4 part; layout(location=5) in uvec4 lights; layout(location=6) in uvec4 look;
uniform vec3 origin; uniform mat3 turn; uniform vec2 shine; uniform vec4 flash;
out vec2 uv; flat out vec3 tile; flat out vec3 tint; out vec3 lit; out vec4 haze; out vec3 seen; flat out float wet, embers;

/// Light and lamps of a corner, the sun low and the lamps high; nooks are darker.
vec2 lightOf(int corner) {
  uint l = lights[corner];
  vec2 level = vec2(float(l & 15u), float(l >> 4)) / 15.0;
  return level * (1.0 - vec2(0.17, 0.12) * float(look.w >> (corner * 2) & 3u));
}
void main() {
  // Parted along the diagonal whose ends are more alike, so that shadows in corners are round.
  vec2 l0 = lightOf(0), l1 = lightOf(1), l2 = lightOf(2), l3 = lightOf(3);
  int id = gl_VertexID & 3;
  bool across = abs(l0.x + l0.y - l3.x - l3.y) < abs(l1.x + l1.y - l2.x - l2.y);
  int corner = across ? (id == 0 ? 1 : id == 1 ? 3 : id == 2 ? 0 : 2) : id;
  float r = float(corner & 1), u = float(corner >> 1);
  uint number = picture, moves = look.z, sways = moves & 3u, c = look.x | look.y << 8;
  vec3 local = at + right * r + up * u;
  if ((moves & 32u) != 0u) local.y += (float(c) - 32768.0) * r * u, c = 65535u;  // liquids slope to where they run
  vec3 pos = origin + turn * local / 512.0;
  float now = light.w;
  if (sways != 0u) {
    vec3 where = pos + place.xyz;
    float wind = sin(now * 1.1 + where.x * 0.5 + where.z * 0.35) + 0.5 * sin(now * 2.3 + where.x * 1.3 - where.z);
    if (sways == 1u) pos.xz += vec2(0.035, 0.02) * wind * u;
    else if (sways == 2u) pos += vec3(0.014, 0.008, 0.012) * wind;
    else pos.y += 0.018 * wind - 0.02;
  }
  if ((moves & 4u) != 0u) number += uint(now * 3.0) % 8u;
  if ((moves & 8u) != 0u) number += uint(now * 12.0) % 8u;
  uv = vec2(mix(part.x, part.z, r), mix(part.y, part.w, u)) / 128.0;
  tile = vec3(float(number & 15u), float(number >> 4 & 15u), float(number >> 8));
  tint = vec3(float(c >> 11) / 31.0, float(c >> 5 & 63u) / 63.0, float(c & 31u) / 31.0);
  vec2 level = (corner == 0 ? l0 : corner == 1 ? l1 : corner == 2 ? l2 : l3) * shine;
  vec3 n = normalize(turn * cross(up, right));
  float side = facing(n);
  if (sways == 1u) side = 0.94, n = vec3(0, 1, 0);  // plants are as bright as the ground
  vec3 fromSky = pow(level.x, 1.5) * light.rgb * (side + sun.w * dot(n, sun.xyz));
  vec3 fromLamps = byLamps(level.y) * (0.35 + 0.65 * side);
  lit = 1.0 - (1.0 - min(fromSky, 1.0)) * (1.0 - min(fromLamps, 1.0)) + lamps.w * side;
  lit *= patches(pos.xz + place.xz);
  lit *= 1.0 - 0.24 * place.w * smoothstep(0.8, 1.0, level.x) * max(0.0, n.y);
  if ((moves & 16u) != 0u) lit = vec3(1);
  gl_Position = eye * vec4(pos, 1);
  float far = length(pos);
  haze = vec4(0);
  if (far > fog.x) haze = vec4(air(pos / far), hazeAt(far));
  if (flash.a > 0.0) haze = flash;
  seen = pos;
  embers = float(moves >> 6 & 1u);
  wet = (moves & 4u) == 0u ? 0.0 : (moves & 16u) == 0u ? max(0.0, n.y) : -1.0;  // it runs; below 0 it is lava
}`
const fragment = `
in vec2 uv; flat in vec3 tile; flat in vec3 tint; in vec3 lit; in vec4 haze; in vec3 seen; flat in float wet, embers; out vec4 colour;
uniform sampler2DArray pictures;
void main() {
  vec4 c = texture(pictures, vec3((tile.xy + clamp(uv, 0.002, 0.998)) / 16.0, tile.z));
#ifdef CLEAR
  if (c.a < 0.02) discard;
  c.rgb *= tint * lit;
  if (wet > 0.0) {
    // Liquids mirror the sky where one looks along them, in small waves.
    vec3 dir = normalize(seen), at = seen + place.xyz;
    float now = light.w;
    vec2 wave = vec2(0), way = vec2(0.8, 0.6);
    float high = 0.045, wide = 0.9;
    for (int i = 0; i < 5; i++) {  // each finer and across the last, bent by it
      wave += way * high * cos(dot(at.xz, way) * wide + 9.0 * wave.x + now * (0.7 + 0.35 * float(i)));
      way = vec2(way.x * 0.28 - way.y * 0.96, way.x * 0.96 + way.y * 0.28), wide *= 1.73, high *= 0.86;
    }
    wave *= 1.0 / (1.0 + 0.02 * length(seen));
    vec3 n = normalize(vec3(wave.x, 1.0, wave.y)), back = reflect(dir, n);
    back.y = abs(back.y);
    float much = pow(1.0 - clamp(-dot(dir, n), 0.0, 1.0), 3.0);
    c.a = mix(c.a, 1.0, 0.5);  // the ground shows, but the surface is what one sees
    float bright = max(max(lit.r, lit.g), lit.b);
    c = mix(c, vec4(air(back) * bright, 1), 0.75 * much);
    c.rgb += glow.rgb * light.rgb * 0.8 * pow(max(0.0, dot(back, sun.xyz)), 220.0);
  }
#else
  if (c.a < 0.45) discard;
  float pale = min(min(c.r, c.g), c.b), bright = max(max(c.r, c.g), c.b);
  if (wet < 0.0) {
    // Here it comes up hot, there it has a crust.
    vec2 at = seen.xz + place.xz + seen.y + place.y;
    float now = light.w * 0.2, hot = 0.5 + 0.5 * sin(at.x * 0.47 + 2.1 * sin(at.y * 0.31 + now)) * sin(at.y * 0.53 + 1.9 * sin(at.x * 0.37 - now));
    c.rgb = mix(c.rgb * vec3(0.72, 0.45, 0.4), min(vec3(1), c.rgb * 1.12 + vec3(0.1, 0.07, 0.0)), hot);
  }
  c = vec4(c.rgb * tint * mix(lit, vec3(1), embers * smoothstep(0.45, 0.75, bright - pale)), 1);
#endif
  colour = vec4(mix(c.rgb, haze.rgb, haze.a), c.a);
}`
const straight = new Float32Array([1, 0, 0, 0, 1, 0, 0, 0, 1])

export class Quads {
  constructor(gl, pictures) {
    this.gl = gl
    this.pictures = pictures
    this.canvas = gl.canvas
    const names = ['origin', 'turn', 'shine', 'flash']
    this.solid = program(gl, vertex, fragment, ...names)
    this.clear = program(gl, vertex, '#define CLEAR\n' + fragment, ...names)
    this.order = gl.createBuffer()
    this.most = 0
  }
  matrix = frame // from places as told from the eye to the picture; its first 16 numbers

  /// Of the quads in `bytes`.
  array(bytes) {
    return this.arrays(bytes, [bytes.byteLength / SIZE])[0]
  }
  /// As many arrays as `counts` has numbers, whose quads follow each other. Each corner has all of its quad: as instances
  /// of four corners they would be drawn many times more slowly.
  arrays(bytes, counts) {
    const gl = this.gl
    const buffer = gl.createBuffer()
    const quads = new Int32Array(bytes.buffer, bytes.byteOffset, bytes.byteLength >> 2)
    const corners = new Int32Array(quads.length * 4)
    for (let i = 0; i < corners.length; i++) corners[i] = quads[((i >> 5) << 3) | (i & 7)]
    gl.bindBuffer(gl.ARRAY_BUFFER, buffer)
    gl.bufferData(gl.ARRAY_BUFFER, corners, gl.STATIC_DRAW)
    this.makeOrder(Math.max(...counts))
    let from = 0
    return counts.map(count => {
      if (!count) return null
      const vao = gl.createVertexArray()
      gl.bindVertexArray(vao)
      gl.bindBuffer(gl.ELEMENT_ARRAY_BUFFER, this.order)
      for (let i = 0; i < 7; i++) gl.enableVertexAttribArray(i)
      for (let i = 0; i < 3; i++) gl.vertexAttribPointer(i, 3, gl.SHORT, false, SIZE, from + i * 6)
      gl.vertexAttribIPointer(3, 1, gl.UNSIGNED_SHORT, SIZE, from + 18)
      gl.vertexAttribPointer(4, 4, gl.UNSIGNED_BYTE, false, SIZE, from + 20)
      gl.vertexAttribIPointer(5, 4, gl.UNSIGNED_BYTE, SIZE, from + 24)
      gl.vertexAttribIPointer(6, 4, gl.UNSIGNED_BYTE, SIZE, from + 28)
      from += count * SIZE * 4
      return { vao, buffer, count }
    })
  }
  /// Of the corners of so many quads: two triangles each.
  makeOrder(count) {
    if (count <= this.most) return
    const gl = this.gl
    const order = new Uint32Array((this.most = Math.max(4096, count * 2)) * 6)
    const corners = [0, 1, 2, 2, 1, 3]
    for (let i = 0; i < order.length; i++) order[i] = ((i / 6) | 0) * 4 + corners[i % 6]
    gl.bindVertexArray(null)
    gl.bindBuffer(gl.ELEMENT_ARRAY_BUFFER, this.order)
    gl.bufferData(gl.ELEMENT_ARRAY_BUFFER, order, gl.STATIC_DRAW)
  }
  free(arrays) {
    for (const array of arrays)
      if (array) {
        this.gl.deleteVertexArray(array.vao)
        this.gl.deleteBuffer(array.buffer)
      }
  }

  /// What follows is drawn by `shader`: `solid`, or `clear` for what one sees through.
  begin(shader) {
    this.gl.useProgram(shader.program)
    this.gl.bindTexture(this.gl.TEXTURE_2D_ARRAY, this.pictures.texture)
    this.still(shader)
  }
  /// Straight, and in the light that the quads tell themselves.
  still(shader) {
    this.gl.uniformMatrix3fv(shader.turn, false, straight)
    this.light(shader, 0xff, 0)
  }
  /// How the next pieces are lit, the sun low and the lamps high, and how red they are.
  light({ shine, flash }, light, red) {
    this.gl.uniform2f(shine, (light & 15) / 15, (light >> 4) / 15)
    this.gl.uniform4f(flash, 0.9, 0.1, 0.08, red)
  }
  /// An array in its place, told from the eye, its x, y and z led as the nine numbers say, column by column.
  piece(shader, array, x, y, z, turned) {
    this.gl.uniformMatrix3fv(shader.turn, false, turned)
    this.at[0] = x
    this.at[1] = y
    this.at[2] = z
    this.draw(shader, array, 0, array.count)
  }
  at = new Float32Array(3) // where `draw` puts an array, told from the eye; handed on, three numbers would be garbage
  draw(shader, { vao }, from, count) {
    this.gl.uniform3fv(shader.origin, this.at)
    this.gl.bindVertexArray(vao)
    this.gl.drawElements(this.gl.TRIANGLES, count * 6, this.gl.UNSIGNED_INT, from * 24)
  }
}
