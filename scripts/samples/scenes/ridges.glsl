// Mountain ridges one behind the other in the haze, with trees in front or a lake below.
#include sky
#ifndef NEAR
#define NEAR vec3(.01, .02, .035)
#endif
#ifndef HAZE
#define HAZE SKY_LOW
#endif
#ifndef HORIZON
#define HORIZON -.08
#endif
#ifndef HEIGHT
#define HEIGHT .22
#endif
#ifndef LAKE
#define LAKE 0
#endif
#ifndef MIST
#define MIST .6
#endif
#ifndef TREES
#define TREES 0.
#endif
#ifndef LAYERS
#define LAYERS 7
#endif
#ifndef SEED
#define SEED 0.
#endif

float ridge(float x, float k) {
  float sum = 0., size = .55, f = 1.6 + k * .35;
  for (int i = 0; i < 7; i++) {
    float n = noise(vec2(x * f + k * 13.7 + SEED, k));
    sum += size * (i < 3 ? 1. - abs(n * 2. - 1.) : n);
    f *= 2.1; size *= .46;
  }
  return sum;
}

/** Spruces: a saw of narrowing branches on a trunk, a new one in each cell. */
float spruces(vec2 p, float scale) {
  float top = -1.;
  for (int i = -2; i <= 2; i++) {
    float cell = floor(p.x * scale) + float(i);
    float x = (cell + .2 + .6 * hash(cell + SEED)) / scale;
    float tall = (.8 + 2.1 * hash(cell * 1.3 + SEED)) / scale;
    float down = tall - p.y;
    float branch = .17 * down * (.72 + .5 * fract(down * scale * 5.5)) * (1. + .25 * noise(p * scale * 14.));
    top = max(top, min(branch - abs(p.x - x), down));
  }
  return top;
}

vec3 land(vec2 p) {
  vec3 rd = normalize(vec3(p.x, p.y - HORIZON, 1.1));
  vec3 c = sky(rd);
  float blur = 1.5 / min(uSize.x, uSize.y);
  for (int i = 0; i < LAYERS; i++) {
    float k = float(i) / float(LAYERS - 1);
    float base = HORIZON - (LAKE == 1 ? .0 : k * k * .42) + .01;
    float top = base + HEIGHT * (1.15 - k * .75) * (ridge(p.x * (1. - k * .3), float(i) + 1.) - .22);
    float depth = top - p.y;
    vec3 tone = mix(HAZE, NEAR, pow(k, .7) * .93 + .07);
    float relief = noise(vec2(p.x * 26. + depth * 30., depth * 38. + float(i) * 7.)) * noise(p * 60. + float(i));
    tone *= 1. + (relief - .25) * .55 * k;
    tone += SUN_COLOUR * .06 * (1. - k) * exp(-depth * 40.);
    float mist = sat(depth / (.05 + HEIGHT * .55)) * (1. - k * .55);
    mist *= .65 + .7 * fbm(vec2(p.x * 2.5 + uTime * .05 * (k + .3), p.y * 7. + float(i)));
    tone = mix(tone, HAZE, sat(mist) * MIST);
    c = mix(c, tone, smoothstep(-blur, blur, depth));
  }
  if (TREES > 0.) {
    for (int i = 0; i < 3; i++) {
      float k = float(i), ground = (LAKE == 1 ? HORIZON + .004 : HORIZON - .16 - k * .11) + .05 * noise(vec2(p.x * 2. + k * 9. + SEED, k));
      if (LAKE == 1 && i > 0) break;
      float tree = spruces(vec2(p.x + k * 3.3, p.y - ground), (26. - k * 9.) / TREES);
      tree = max(tree, ground - p.y);
      vec3 tone = mix(HAZE, NEAR, .93 + k * .03);
      c = mix(c, tone, smoothstep(-blur, blur, tree));
    }
  }
  return c;
}

#ifndef SNOWFALL
#define SNOWFALL 0.
#endif
float flakes(vec2 p) {
  float sum = 0.;
  for (int i = 0; i < 6; i++) {
    float k = float(i), size = 16. - k * 2.3;
    vec2 q = p * size + vec2(sin(uTime * .7 + k + p.y * 3.) * .35, uTime * (1.5 + k * .22) + k * 9.), cell = floor(q);
    sum += smoothstep(.1 + k * .012, .02, length(fract(q) - .2 - .6 * hash2(cell + k))) * step(.35, hash(cell)) * (.8 - k * .08);
  }
  return sum * SNOWFALL;
}

vec3 water(vec2 p) {
#if LAKE
  if (p.y < HORIZON) {
    float d = HORIZON - p.y;
    vec2 q = vec2(p.x / (d + .05), 1. / (d + .03));
    float calm = smoothstep(.35, .75, noise(vec2(p.x * 1.5, d * 9. + 4.)));
    vec2 wave = vec2(noise(q * vec2(3, 5) + uTime * .4) - .5, noise(q * vec2(2, 9) - uTime * .7) - .5) * (.02 + .11 * calm) * (d + .02);
    vec3 c = land(vec2(p.x + wave.x, HORIZON + d * .96 + abs(wave.y) * 1.6));
    c = mix(c, NEAR * 1.5 + SKY_TOP * .1, .12 + d * .75);
    return c + HAZE * .25 * exp(-d * 60.);
  }
#endif
  return land(p);
}

vec3 scene(vec2 p) { return mix(water(p), vec3(.85, .9, 1), sat(flakes(p))); }
