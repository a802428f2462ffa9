// Slices of citrus fruit on a bright table.
#include still
#ifndef TABLE
#define TABLE vec3(.16, .5, .5)
#endif
#ifndef MIX
#define MIX 1.
#endif

float kindOf(vec2 cell) { return MIX < .5 ? 0. : floor(hash(cell + 4.) * 3.99); }
vec3 place(vec3 p, out vec2 cell, out float r) {
  p.x += step(.5, fract(floor(p.z / 1.75) * .5)) * 1.05;
  cell = floor(vec2(p.x / 2.1, p.z / 1.75));
  vec3 q = vec3(p.x - (cell.x + .5) * 2.1, p.y - .14, p.z - (cell.y + .5) * 1.75);
  q.xz += (hash2(cell) - .5) * .22;
  r = .66 + .17 * hash(cell + 1.);
  q.xy = turn((hash(cell + 2.) - .5) * .2) * q.xy;
  q.xz = turn(hash(cell + 3.) * 6.) * q.xz;
  return q;
}
float pulp(vec2 q, float r) {
  float a = atan(q.x, q.y) / (2. * PI) * 10., l = length(q) / r;
  float edge = min(abs(fract(a) - .5) * -1. + .5, 1.) * l * 2.;
  return smoothstep(.03, .1, edge) * smoothstep(.86, .82, l) * smoothstep(.05, .13, l);
}

vec2 map(vec3 p) {
  vec2 cell; float r;
  vec3 q = place(p, cell, r);
  float d = disc(q, r, .1, .035) - (q.y > 0. ? .014 * pulp(q.xz, r) * (.5 + noise(q.xz * 22.)) : 0.);
  return nearer(vec2(p.y, 1), vec2(min(d * .8, .5), 2));
}

vec4 paint(float kind, vec3 p, inout vec3 n) {
  if (kind < 1.5) return vec4(TABLE * (.93 + .12 * fbm(p.xz * 3.)), .12);
  vec2 cell; float r;
  vec3 q = place(p, cell, r);
  float l = length(q.xz) / r, k = kindOf(cell), a = atan(q.x, q.z);
  vec3 flesh = k < 1. ? vec3(1, .36, .015) : k < 2. ? vec3(.95, .78, .08) : k < 3. ? vec3(.86, .1, .07) : vec3(.5, .72, .1);
  vec3 skin = k < 1. ? vec3(.95, .27, .01) : k < 2. ? vec3(.95, .66, .02) : k < 3. ? vec3(.96, .4, .1) : vec3(.16, .4, .03);
  float juice = pulp(q.xz, r), thread = noise(vec2(a * 26., l * 5.)) * .6 + noise(vec2(a * 60., l * 9.)) * .4;
  vec3 c = mix(vec3(.95, .88, .68), flesh * (.62 + .6 * thread), juice);
  return vec4(mix(c, skin, smoothstep(.93, .965, l)), .25 + juice * .6);
}
