// A cup from above on a wooden table, with a spoon and two biscuits.
#include still
#ifndef TABLE
#define TABLE vec3(.36, .19, .09)
#endif
#ifndef CHINA
#define CHINA vec3(.82, .8, .75)
#endif
#ifndef DRINK
#define DRINK vec3(.3, .12, .035)
#endif
#ifndef LATTE
#define LATTE 1.
#endif

vec2 map(vec3 p) {
  vec2 d = vec2(p.y, 1);
  float plate = disc(p - vec3(0, .07, 0), 1.75, .05, .04);
  plate = max(plate, -(length(p - vec3(0, 7.1, 0)) - 7.));
  d = nearer(d, vec2(min(plate, disc(p - vec3(0, .03, 0), 1., .03, .02)), 2));
  vec3 q = p - vec3(0, .12, 0);
  float cup = vessel(q, .55, 1.1, .95, .045);
  vec3 h = q - vec3(1.2, .55, 0);
  h.xz = turn(.5) * h.xz;
  cup = join(cup, length(vec2(length(h.xy * vec2(1, .9)) - .3, h.z)) - .065, .1);
  if (length(q.xz) < 1.04) cup = min(cup, 9.);
  d = nearer(d, vec2(cup, 3));
  d = nearer(d, vec2(max(abs(q.y - .8) - .01, length(q.xz) - 1.06), 4));
  vec3 s = p - vec3(-1.42, .2, .1);
  s.xz = turn(.35) * s.xz;
  float spoon = min(segment(s.xz, vec2(0, -.9), vec2(0, .7)) - .035 - .02 * sat(-s.z), length((s.xz - vec2(0, .85)) / vec2(.75, 1)) - .2);
  d = nearer(d, vec2(max(spoon, abs(s.y) - .02) * .8, 5));
  for (int i = 0; i < 2; i++) {
    vec3 b = p - vec3(2.1 - float(i) * .35, .12 + .16 * float(i), -1.75 + float(i) * .3);
    d = nearer(d, vec2(disc(b, .52 + .012 * sin(atan(b.x, b.z) * 18.), .1, .07) - .012 * noise(b.xz * 16.), 6));
  }
  return d;
}

vec4 paint(float kind, vec3 p, inout vec3 n) {
  if (kind < 1.5) return vec4(wood(p.xz, TABLE), .35);
  if (kind < 3.5) return vec4(CHINA * (1. + .02 * noise(p.xz * 30.)), .8);
  if (kind < 4.5) {
    vec2 q = turn(.5) * p.xz / 1.02;
    q += .025 * vec2(noise(q * 7.), noise(q * 7. + 4.));
    float leaf = .62 * sqrt(max(0., 1. - pow((q.y + .05) / .78, 2.))) - abs(q.x);
    float veins = smoothstep(-.25, .25, sin((q.y - abs(q.x) * .75 - q.x * q.x * .3) * 27.));
    float heart = smoothstep(.02, -.02, length(vec2(abs(q.x) - .1, q.y - .6)) - .16);
    float milk = LATTE * max(smoothstep(0., .035, leaf) * veins * smoothstep(.02, .04, abs(q.x)), heart);
    vec3 c = mix(DRINK * (.9 + .35 * fbm(q * 5.)), vec3(.87, .74, .55), milk * .95);
    return vec4(mix(c, DRINK * 1.9, smoothstep(.86, 1., length(q)) * .6), .3);
  }
  if (kind < 5.5) return vec4(.55, .54, .52, 1.8);
  float chip = smoothstep(.64, .68, noise(p.xz * 9.));
  return vec4(mix(vec3(.62, .34, .13) * (.75 + .4 * noise(p.xz * 24.)), vec3(.09, .035, .015), chip), .15);
}
