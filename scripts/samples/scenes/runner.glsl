// A cat running over the roofs by moonlight.
#include sky
float limb(vec2 p, vec2 hip, float swing, float fold, float size) {
  vec2 knee = hip + vec2(sin(swing), -cos(swing)) * .085 * size, foot = knee + vec2(sin(swing - fold), -cos(swing - fold)) * .085 * size;
  return min(segment(p, hip, knee) - .021 * size, min(segment(p, knee, foot) - .014 * size, segment(p, foot, foot + vec2(.022, 0) * size) - .013 * size));
}
vec3 scene(vec2 p) {
  vec3 c = sky(normalize(vec3(p.x, p.y + .2, 1.2)));
  for (int i = 0; i < 4; i++) {
    float k = float(i), speed = .05 + k * k * .07, w = .22 + .11 * k, x = p.x + uTime * speed + k * 3., cell = floor(x / w), q = x / w - cell, id = hash(vec2(cell, k));
    float top = .02 - k * .09 + .15 * id + .05 * (1. - abs(q - .5) * 2.) * step(.3, hash(cell + k));
    vec3 tone = mix(SKY_LOW * .7, vec3(.012, .016, .04), .25 + k * .22);
    vec2 g = vec2(q * 5., p.y * 20. / (1. + k * .25)), f = fract(g);
    float lit = step(.76, hash(floor(g) + cell * 5.)) * step(.25, f.x) * step(f.x, .75) * step(.2, f.y) * step(f.y, .75) * step(p.y, top - .05);
    lay(c, tone + vec3(1, .55, .18) * lit * (.25 + .15 * k), p.y - top, .003);
  }
  float x = p.x + uTime * .95, ridge = -.34 + .012 * abs(sin(x * 26.));
  vec3 tile = vec3(.05, .055, .1) * (.5 + .9 * abs(sin(x * 26. + (p.y + .34) * 3.))) * (1.2 - smoothstep(0., .06, fract((p.y + .34) * -9.)) * .5);
  lay(c, tile + SUN_COLOUR * .05 * smoothstep(-.06, 0., p.y + .34), p.y - ridge, .003);
  float t = uTime * 11., jump = .035 * abs(sin(t * .5)), stretch = sin(t);
  vec2 q = turn(.07 * cos(t)) * (p - vec2(-.02, -.16 + jump));
  float far = min(limb(q, vec2(.13, -.02), .95 * sin(t + .5), .5, 1.), limb(q, vec2(-.13, -.02), .95 * sin(t + 2.9), -.6, 1.));
  float near = min(limb(q, vec2(.12, -.02), .95 * sin(t), .5, 1.05), limb(q, vec2(-.14, -.02), .95 * sin(t + 2.4), -.6, 1.05));
  float arch = .03 * stretch, body = join(length((q - vec2(.1, 0)) / vec2(1.35, 1)) - .062, length((q - vec2(-.11, .002)) / vec2(1.3, 1)) - .06, .05);
  body = join(body, segment(q, vec2(-.1, arch * .5), vec2(.1, arch * .5)) - .052, .04);
  vec2 h = q - vec2(.235, .075);
  float head = min(length(h * vec2(.92, 1.05)) - .058, length(h - vec2(.045, -.018)) - .028);
  for (int i = 0; i < 2; i++) { vec2 e = turn(.25 - float(i) * .35) * (h - vec2(-.028 + float(i) * .042, .05)); head = min(head, max(abs(e.x) * 2. + e.y - .042, -e.y - .02) * .5); }
  body = join(body, segment(q, vec2(.13, .02), vec2(.21, .06)) - .036, .03);
  float tail = 1e3;
  for (int i = 0; i < 8; i++) {
    float a = float(i) / 8., b = a + .125;
    tail = min(tail, segment(q, vec2(-.17 - a * .2, .02 + .1 * a + .045 * sin(a * 4. - t * .5) * a), vec2(-.17 - b * .2, .02 + .1 * b + .045 * sin(b * 4. - t * .5) * b)) - .017 + a * .005);
  }
  vec3 fur = vec3(.62, .24, .06), dark = fur * .45;
  float hair = (noise(q * 130.) - .5) * .005;
  lay(c, dark, min(far, tail) + hair, .002);
  float all = min(min(body, near), head) + hair;
  vec3 coat = mix(fur, dark, smoothstep(.2, .7, sin(q.x * 90. + q.y * 18.)) * smoothstep(-.03, .02, q.y) * .8) * (.55 + 5. * sat(q.y + .06));
  coat = mix(coat, vec3(.8, .72, .62) * .6, smoothstep(.0, -.05, q.y) * .6);
  lay(c, coat + SUN_COLOUR * .35 * smoothstep(-.014, 0., all) * step(0., q.y), all, .002);
  lay(c, vec3(.75, .95, .2), length((h - vec2(.022, .008)) * vec2(1, 1.2)) - .0105, .0015);
  lay(c, vec3(0), length((h - vec2(.025, .008)) * vec2(1.9, 1)) - .009, .0015);
  lay(c, vec3(.4, .1, .1), length(h - vec2(.072, -.01)) - .006, .0015);
  return c;
}
