// Street lights out of focus, behind a window with raindrops.
#ifndef RAIN
#define RAIN 1.
#endif
#ifndef DARK
#define DARK vec3(.012, .02, .045)
#endif
#ifndef TINT
#define TINT vec3(0, .12, .3)
#endif

vec3 street(vec2 p) {
  vec3 c = DARK * (1.6 - p.y) + vec3(.1, .05, .02) * exp(-pow(p.y + .12, 2.) * 14.);
  for (int layer = 0; layer < 4; layer++) {
    float k = float(layer), size = 3.2 + k * 1.7;
    vec2 q = p * size + vec2(uTime * (.05 + .04 * k) * (layer == 1 ? -1. : 1.), k * 7.), cell = floor(q);
    for (int i = 0; i < 9; i++) {
      vec2 at = cell + vec2(i % 3 - 1, i / 3 - 1), id = at + k * 31.;
      vec2 place = at + .2 + .6 * hash2(id);
      float height = (place.y - k * 7.) / size;
      if (hash(id + 5.) > .62 * exp(-pow(height + .08, 2.) * 7.)) continue;
      float r = .3 + .2 * hash(id + 2.), d = length(q - place);
      vec3 tone = .52 + .48 * cos(6.28 * (TINT + hash(id + 3.) * .42));
      c += tone * tone * smoothstep(r, r - .05, d) * (.3 + .35 * smoothstep(r * .5, r, d)) * (.4 + .8 * hash(id + 4.)) * (.85 + .15 * sin(uTime + hash(id) * 30.));
    }
  }
  return c;
}

/** The way light bends in the drops: standing ones, and a few that run down and leave a trail. */
vec3 drops(vec2 p) {
  vec2 bend = vec2(0);
  float wet = 0.;
  for (int layer = 0; layer < 3; layer++) {
    float size = 6. + float(layer) * 7.;
    vec2 q = p * size + float(layer) * 5.7, cell = floor(q), f = fract(q) - .5;
    vec2 off = (hash2(cell + 3.) - .5) * .5;
    float r = .32 * smoothstep(.45, 1., hash(cell)) * (.9 + .3 * noise(q * 4.)), d = length((f - off) * vec2(1, .85));
    if (d < r) { bend = (f - off) / r * .5; wet = 1. - pow(d / r, 6.); }
  }
  vec2 q = vec2(p.x * 7., p.y * 1.4), cell = floor(vec2(q.x, 0));
  float fall = uTime * (.12 + .2 * hash(cell)) + hash(cell + 7.), y = fract(q.y + fall) - .5;
  float x = fract(q.x) - .5 + .16 * sin(p.y * 22. + cell.x) * .6 + (hash(cell + 1.) - .5) * .3;
  float d = length(vec2(x, y * 5.));
  if (d < .17) { bend = vec2(x, y * 5.) / .17 * .5; wet = 1. - pow(d / .17, 6.); }
  else if (y > 0. && abs(x) < .07 * (1. - y * 1.6)) { bend += vec2(x * 3., 0); wet = max(wet, .25); }
  return vec3(bend, wet);
}

vec3 scene(vec2 p) {
  if (RAIN < .5) return street(p);
  vec3 drop = drops(p);
  vec3 c = street(p) * .8 + DARK * .7;
  vec3 inside = street(-drop.xy * .55 + p) * 1.15 + vec3(.05, .06, .08) * sat(-drop.y + .2);
  inside *= .55 + .9 * sat(.4 - drop.y);
  return mix(c, inside, drop.z) + drop.z * .7 * smoothstep(.12, .03, length(drop.xy - vec2(-.18, .25)));
}
