// Dumplings in a bamboo steamer, seen from the side of the table.
#include still
#ifndef FILLING
#define FILLING vec3(.86, .8, .69)
#endif

vec3 dumpling(vec3 p, out float index) {
  float best = 1e3; vec3 at = p; index = 0.;
  for (int i = 0; i < 7; i++) {
    float a = float(i) * PI / 3. + .3;
    vec3 q = p - (i == 6 ? vec3(0) : vec3(cos(a), 0, sin(a)) * 1.22);
    if (length(q.xz) < best) { best = length(q.xz); at = q; index = float(i); }
  }
  return at;
}

vec2 map(vec3 p) {
  vec2 d = vec2(p.y, 1);
  float l = length(p.xz);
  float wall = max(abs(l - 2.05) - .07, abs(p.y - .5) - .5) - .02;
  wall = min(wall, max(abs(l - 2.13) - .05, abs(abs(p.y - .5) - .36) - .1) - .015);
  d = nearer(d, vec2(wall, 2));
  d = nearer(d, vec2(max(abs(p.y - .28) - .03, l - 2.), 3));
  float index;
  vec3 q = dumpling(p - vec3(0, .33, 0), index);
  float a = atan(q.x, q.z) + index, r = length(q.xz), up = sat(q.y / .62);
  float pleat = sin((a + up * 1.1) * 15.) * .017 * smoothstep(.12, .75, up) * smoothstep(0., .12, r);
  float body = length(vec2(r, (q.y - .2) * 1.12)) - .52;
  body = join(body, length(vec2(r, q.y - .6)) - .13, .26);
  body += pleat + .03 * smoothstep(.09, .0, r) * step(.5, q.y);
  d = nearer(d, vec2(max(body, -q.y) * .62, 4));
  vec3 b = p - vec3(3.1, .2, -1.1);
  d = nearer(d, vec2(vessel(b, .35, .72, .38, .04), 5));
  d = nearer(d, vec2(max(abs(b.y - .26) - .01, length(b.xz) - .64), 6));
  return d;
}

vec4 paint(float kind, vec3 p, inout vec3 n) {
  float a = atan(p.x, p.z);
  if (kind < 1.5) return vec4(wood(p.zx * 1.1, vec3(.16, .085, .05)), .3);
  if (kind < 2.5) return vec4(vec3(.62, .38, .15) * (.68 + .5 * noise(vec2(a * 3., p.y * 34.))) * (1. - .4 * smoothstep(.96, 1., sin(a * 8.))), .3);
  if (kind < 3.5) return vec4(vec3(.6, .42, .2) * (.45 + .55 * smoothstep(.06, .16, abs(fract(p.x * 5.) - .5))), .1);
  if (kind < 4.5) return vec4(FILLING * (.94 + .08 * noise(p.xz * 11.)) + vec3(.07, .03, 0) * smoothstep(.75, .4, p.y), .45);
  if (kind < 5.5) return vec4(.1, .22, .34, .9);
  return vec4(.05, .012, .004, 1.2);
}
