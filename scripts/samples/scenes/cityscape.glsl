// A city by the river at night with lit windows.
#include sky
#ifndef WARM
#define WARM vec3(1, .62, .25)
#endif
#ifndef BANK
#define BANK -.14
#endif
#ifndef SEED
#define SEED 0.
#endif

vec3 town(vec2 p) {
  vec3 c = sky(normalize(vec3(p.x, p.y - BANK, 1.1)));
  c += WARM * .13 * exp(-max(p.y - BANK, 0.) * 7.);
  float edge = .9 / min(uSize.x, uSize.y);
  for (int i = 0; i < 5; i++) {
    float k = float(i), near = k / 4., w = .05 + .022 * k;
    float x = p.x + k * 3.37 + SEED, cell = floor(x / w), q = x / w - cell;
    float id = hash(vec2(cell, k + SEED)), tall = (.07 + .42 * pow(id, 2.2)) * (1.15 - near * .62) * (.55 + .75 * exp(-pow(p.x * 1.3 + .15, 2.) * 2.));
    float side = (.5 - abs(q - .5)) * w - .002 - .006 * hash(cell + 3.), step2 = (hash(cell + 8.) - .4) * .02;
    float roof = BANK + tall - (side < .011 ? max(step2, 0.) * 2. : 0.) - p.y;
    float spire = min(BANK + tall + .06 * step(.72, id) - p.y, .0012 - abs(q - .5) * w);
    vec3 wall = mix(SKY_LOW * .55, vec3(.012, .016, .03), .35 + near * .6) * (.75 + .5 * q);
    vec2 grid = vec2(q * floor(w * 210.), (p.y - BANK) * 120.), at = floor(grid), f = fract(grid);
    float lit = step(.56 + .2 * hash(cell), hash(at + cell * 7.3 + k)) * step(.18, f.x) * step(f.x, .82) * step(.25, f.y) * step(f.y, .8) * step(.004, side);
    lit *= .7 + .3 * sin(uTime * (.3 + hash(at)) + hash(at + 2.) * 40.);
    vec3 lamp = mix(WARM, mix(vec3(.55, .75, 1), vec3(1, .9, .7), hash(at + 5.)), step(.7, hash(cell + k)));
    wall += lamp * lit * (.35 + .9 * near) * (.4 + hash(at + 11.));
    if (id > .8) wall += mix(vec3(.1, .4, 1), vec3(1, .1, .5), hash(cell + 31.)) * smoothstep(.004, 0., abs(side - .003)) * .8;
    lay(c, wall, -min(side, roof), edge);
    lay(c, wall * .3, -spire, edge);
    if (id > .72) c += vec3(1, .08, .04) * exp(-length(vec2((q - .5) * w, p.y - BANK - tall - .06)) * 320.) * (1. + sin(uTime * 2. + cell));
    c = mix(c, SKY_LOW * .7 + WARM * .05, .13 * (1. - near) * sat(1. - (p.y - BANK) * 4.));
  }
  for (int i = -2; i <= 2; i++) {
    float cell = floor(p.x * 17.) + float(i), x = (cell + .5) / 17.;
    c += WARM * .0016 / (dot(p - vec2(x, BANK + .012), p - vec2(x, BANK + .012)) * 40. + .0007) * .1;
  }
  return c;
}

vec3 river(vec2 p) {
  if (p.y > BANK) return town(p);
  float d = BANK - p.y;
  vec3 sum = vec3(0);
  for (int i = 0; i < 6; i++) {
    float k = float(i) / 6. + .08;
    float wave = noise(vec2(p.x * 9. / (d + .2), 3.2 / (d + .05) + uTime * .9 + k * 3.)) - .5;
    sum += town(vec2(p.x + wave * .035 * (d + .12), BANK + d * (.55 + k * .9) + abs(wave) * .08 + .002)) / 6.;
  }
  return sum * (.75 - d * .7) + SKY_TOP * .06;
}
