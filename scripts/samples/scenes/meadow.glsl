// A field of flowers up to the horizon, with one row in focus.
#include sky
#ifndef FLOWER
#define FLOWER 0
#endif
#ifndef PETAL
#define PETAL vec3(.85, .06, .1)
#endif
#ifndef PETAL2
#define PETAL2 vec3(.95, .45, .08)
#endif
#ifndef GREEN
#define GREEN vec3(.07, .17, .03)
#endif
#ifndef HORIZON
#define HORIZON .12
#endif

/** Colour and cover of one flower around its head; the stem goes down. */
vec4 flower(vec2 q, float id, float edge) {
  vec3 c = GREEN * (.7 + .9 * hash(id + 2.));
  float sway = .06 * sin(uTime * 1.4 + id * 9.);
  q.x -= sway * (q.y + 1.) ;
  float cover = smoothstep(edge, -edge, max(abs(q.x + .05 * sin(q.y * 3. + id)) - .035, q.y)) * .9;
  vec2 leaf = turn(.5 - step(.5, hash(id)) * 1.) * (q + vec2(0, 1.15));
  float blade = smoothstep(edge, -edge, length(leaf * vec2(7, 1.15)) - .75);
  c = mix(c, GREEN * (1.1 + leaf.x * 4.), blade);
  cover = max(cover, blade);
  vec3 tone = mix(PETAL, PETAL2, step(.55, hash(id + 1.)) * hash(id + 4.)) * (.8 + .35 * hash(id + 3.));
#if FLOWER == 0
  for (int i = 0; i < 3; i++) {
    vec2 b = q - vec2(i == 2 ? 0. : i == 0 ? -.14 : .14, .1);
    b = turn(i == 2 ? 0. : i == 0 ? -.16 : .16) * b;
    float d = length(vec2(b.x * (1.9 + sat(b.y) * 2.2), b.y * 1.05)) - .42, on = smoothstep(edge, -edge, d);
    c = mix(c, tone * (.62 + .5 * sat(b.y + .5) + b.x * .9 + (i == 2 ? .16 : 0.)) * (.9 + .2 * sin(b.x * 60.)), on);
    cover = max(cover, on);
  }
#elif FLOWER == 1
  for (int i = 0; i < 9; i++) {
    float y = .55 - float(i) * .155, w = .1 + .09 * sin(float(i) * .38 + .3);
    for (int s = -1; s <= 1; s++) {
      vec2 b = q - vec2(float(s) * w, y + .05 * float(abs(s)));
      float on = smoothstep(edge, -edge, length(b * vec2(1, 1.25)) - .1);
      c = mix(c, tone * (.65 + 4. * b.y + .5 * hash(float(i * 3 + s) + id)), on);
      cover = max(cover, on);
    }
  }
#else
  q = turn(sway + (hash(id) - .5) * .6) * q * vec2(1, 1.18 + .3 * hash(id + 6.));
  float a = atan(q.x, q.y), l = length(q), petals = FLOWER == 2 ? 17. : 8.;
  for (int i = 0; i < 2; i++) {
    float turnBy = a / 6.2832 * petals + float(i) * .5, x = abs(fract(turnBy) - .5);
    float reach = .56 - float(i) * .07 - pow(x * 2., FLOWER == 2 ? 1.6 : 4.) * (FLOWER == 2 ? .22 : .3);
    float on = smoothstep(edge, -edge, l - reach);
    c = mix(c, tone * (.5 + .85 * l + .25 * float(i)) * (1.12 - x * .6) * (.9 + .2 * hash(floor(turnBy))), on);
    cover = max(cover, on);
  }
  float heart = FLOWER == 2 ? .27 : .12, on = smoothstep(edge, -edge, l - heart);
  vec3 seed = FLOWER == 2 ? vec3(.13, .055, .015) : vec3(.85, .5, .04);
  c = mix(c, seed * (.6 + .9 * noise(q * 34.) + l), on);
#endif
  return vec4(c, cover);
}

vec3 scene(vec2 p) {
  vec3 c = sky(normalize(vec3(p.x, p.y - HORIZON, 1.1)));
  float hill = HORIZON + .035 * fbm(vec2(p.x * 3., 2)) + .02 * fbm(vec2(p.x * 22., 5));
  lay(c, mix(SKY_LOW, GREEN, .55), p.y - hill, .004);
  float below = HORIZON + .002 - p.y;
  vec3 carpet = mix(GREEN, mix(PETAL, PETAL2, .3), .35 + .4 * noise(vec2(p.x / (below + .02) * 3., 1.4 / (below + .01))));
  lay(c, mix(carpet, SKY_LOW, .35 * exp(-below * 14.)), -below, .003);
  const int rows = 36;
  for (int i = 0; i < rows; i++) {
    float k = float(i) / float(rows - 1), z = 15. * pow(.03, k), size = .19 / z;
    float ground = HORIZON - .62 / z, x = p.x / size + float(i) * 17.3;
    float edge = .02 + .0022 / size + .2 * pow(abs(log(z / 1.25)) * .6, 2.);
    for (int j = -1; j <= 1; j++) {
      float cell = floor(x / 1.05) + float(j), id = hash(vec2(cell, float(i)));
      vec2 q = vec2(x - (cell + .5 + (id - .5) * .7) * 1.05, (p.y - ground) / size - 1.4 - .7 * hash(id + 8.));
      if (abs(q.x) > 1.1 || q.y > 1.1) continue;
      vec4 f = flower(q, id * 50., edge);
      vec3 tone = f.rgb * (.42 + .75 * sat(q.y * .5 + .8)) * (.8 + SUN_COLOUR * .7);
      c = mix(c, mix(tone, SKY_LOW, .3 * sat(z / 15.)), f.a);
    }
  }
  return c + SUN_COLOUR * .1 * pow(max(0., 1. - length(p - vec2(SUN.x, .5))), 2.);
}
