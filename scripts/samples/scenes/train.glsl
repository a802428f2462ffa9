// The landscape passing a train window.
#include sky
vec3 country(vec2 p) {
  vec3 c = sky(normalize(vec3(p.x, p.y + .05, 1.1)));
  for (int i = 0; i < 9; i++) {
    float k = float(i) / 8., speed = .015 + 1.5 * pow(k, 3.2), x = p.x + uTime * speed + float(i) * 5.;
    float base = -.04 - .36 * k * k, edge = .002 + .018 * k * k * k;
    float top = base + (.16 * (1. - k) + .035) * fbm(vec2(x * (1.5 + 1.4 * k), float(i))) ;
    vec3 tone = mix(SKY_LOW * .8, mix(vec3(.13, .2, .035), vec3(.5, .38, .07), step(.55, noise(vec2(floor(x * 1.3), float(i))))), .15 + .85 * k);
    tone *= .75 + .5 * noise(vec2(x * 6. / (1. + k), p.y * 60.));
    if (i == 5 || i == 3) tone = mix(tone, SKY_LOW * .9, smoothstep(.025, .02, abs(p.y - base + .02)) * .7);
    lay(c, tone, p.y - top, edge);
    if (i > 2) {
      float wide = .12 + .5 * k * k, cell = floor(x / wide), id = hash(vec2(cell, float(i)));
      vec2 q = vec2(x - (cell + .3 + .4 * id) * wide, p.y - base - .015);
      float size = .015 + .085 * k * k;
      if (id > .45) {
        float crown = length((q - vec2(0, size * 1.5)) * vec2(1.1, .8)) - size + size * .55 * (noise(q / size * 3. + id * 9.) - .5);
        lay(c, vec3(.05, .035, .02), max(abs(q.x) - size * .07, abs(q.y - size * .4) - size * .6), edge);
        lay(c, mix(SKY_LOW * .6, vec3(.05, .12, .02), .35 + .6 * k) * (1. + q.x / size * .35 + q.y / size * .22), crown, edge);
      }
      else if (id < .1 && i < 7) {
        lay(c, vec3(.75, .68, .55), max(abs(q.x) - size * 1.1, abs(q.y - size * .4) - size * .5), edge);
        lay(c, vec3(.42, .1, .05), max(abs(q.x) + (q.y - size * .9) * 1.3 - size * 1.3, size * .85 - q.y), edge);
      }
    }
  }
  float pole = fract(p.x * .28 + uTime * .62) - .5;
  lay(c, vec3(.05), abs(pole) - .006, .012);
  lay(c, vec3(.06), abs(p.y - .3 - .16 * pole * pole) - .0012, .002);
  return c;
}
vec3 scene(vec2 p) {
  vec2 shake = vec2(.0015 * sin(uTime * 23.), .0025 * sin(uTime * 13.) * sin(uTime * 3.1)), q = p + shake;
  vec2 w = abs(q - vec2(0, .04)) - vec2(.76, .37);
  float window = length(max(w + .07, 0.)) + min(max(w.x, w.y) + .07, 0.) - .07;
  vec3 c = country(p);
  c += vec3(.06, .05, .04) * smoothstep(.02, .0, abs(fract(p.x * .9 - p.y * .5 + .2) - .5) - .1);
  vec3 wall = vec3(.42, .36, .29) * (.55 + .25 * p.y) + SUN_COLOUR * .06;
  lay(c, wall, -window, .002);
  lay(c, vec3(.12, .11, .1), abs(window) - .009, .002);
  float table = q.y + .39;
  lay(c, vec3(.3, .17, .08) * (.8 + .4 * fbm(vec2(p.x * 3., p.y * 60.))), table, .003);
  vec2 cup = q - vec2(.46, -.3);
  lay(c, vec3(.5) * smoothstep(.09, .0, abs(cup.x + .03)) + vec3(.22, .2, .18), max(abs(cup.x) - .058 - cup.y * .12, abs(cup.y) - .1), .002);
  lay(c, vec3(.62, .07, .05) * (1.1 - abs(cup.x + .02) * 9.), max(abs(cup.x) - .06 - cup.y * .12, abs(cup.y + .01) - .045), .002);
  lay(c, vec3(.75), max(abs(cup.x) - .075, abs(cup.y - .1) - .01), .002);
  return c;
}
