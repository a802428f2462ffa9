// Repeating facades: balconies in the sun, or a row of arches.
#include still
#ifndef WALL
#define WALL vec3(.82, .48, .36)
#endif
#ifndef ARCHES
#define ARCHES 0
#endif
vec2 map(vec3 p) {
#if ARCHES
  float z = mod(p.z, 2.2) - 1.1;
  vec2 q = vec2(abs(p.x), p.y);
  float opening = min(length(q - vec2(0, 2.3)) - 1.25, max(q.x - 1.25, q.y - 2.3));
  float frame = max(max(-opening, abs(z) - .28), q.x - 1.75);
  frame = max(frame, p.y - 4.2);
  float roof = max(abs(p.y - 4.2) - .12, q.x - 1.9);
  float wall = max(abs(p.x - 1.75) - .12, -(p.x < 0. ? 1. : 0.));
  float side = min(length(vec2(z + 1.1 - 2.2 * step(0., z), p.y - 2.1)) - .72, max(abs(abs(z) - 1.1) - .72, p.y - 2.1));
  float left = max(abs(p.x + 1.75) - .14, -side);
  return nearer(nearer(vec2(p.y, 1), vec2(min(min(frame, roof), min(wall, left)) * .85, 2)), vec2(12. - p.z, 4));
#else
  vec2 cell = floor(p.xy / vec2(2.4, 2.)), q = p.xy - (cell + .5) * vec2(2.4, 2.);
  float wall = max(-p.z, -box(vec3(q.x, q.y + .05, p.z), vec3(.62, .72, .5), .02));
  vec2 d = vec2(wall, 2);
  d = nearer(d, vec2(box(vec3(q.x, q.y + .86, p.z + .5), vec3(.95, .06, .55), .02), 3));
  float bars = max(max(abs(fract(q.x * 7.) - .5) / 7. - .018, abs(p.z + .98) - .02), abs(q.y + .52) - .32);
  bars = min(bars, box(vec3(q.x, q.y + .2, p.z + .98), vec3(.95, .03, .035), .01));
  d = nearer(d, vec2(max(bars, abs(q.x) - .95) * .7, 5));
  vec3 pot = vec3(q.x - (hash(cell) - .5) * 1.1, q.y + .5, p.z + .72);
  d = nearer(d, vec2((length(pot * vec3(1, .9, 1.2)) - .24 - .09 * noise(pot.xy * 16.) + step(hash(cell + 2.), .45)) * .6, 6));
  d = nearer(d, vec2(.4 - p.z, 4));
  return d;
#endif
}
vec4 paint(float kind, vec3 p, inout vec3 n) {
  vec2 cell = floor(p.xy / vec2(2.4, 2.));
  if (kind < 1.5) return vec4(vec3(.56, .44, .33) * (.8 + .3 * noise(p.xz * 3.)) * (.7 + .3 * step(.03, min(fract(p.x * 1.3), fract(p.z * 1.3)))), .3);
  if (kind < 2.5) return vec4(WALL * (.82 + .3 * fbm(p.xy * 1.4 + p.z) + .05 * noise(p.xy * 40.)), .05);
  if (kind < 3.5) return vec4(.8, .77, .7, .05);
  if (kind < 4.5) return vec4(ARCHES == 1 ? vec3(1.3, 1.5, 1.7) : mix(vec3(.05, .1, .14), vec3(.6, .55, .42), step(.55, hash(cell + 9.)) * (.7 + .3 * sin(p.x * 30.))), .6);
  if (kind < 5.5) return vec4(.05, .07, .08, .5);
  return vec4(mix(vec3(.05, .2, .03), vec3(.85, .08, .16), smoothstep(.6, .68, noise(p.xy * 22.))), .1);
}
