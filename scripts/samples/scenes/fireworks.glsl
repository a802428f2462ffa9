// Fireworks over the city.
#include cityscape
vec3 bursts(vec2 p) {
  vec3 sum = vec3(0);
  for (int i = 0; i < 7; i++) {
    float k = float(i), span = 2.6 + .5 * hash(k), clock = uTime + k * .83 + 1.4, age = mod(clock, span), id = floor(clock / span) + k * 17.;
    vec2 at = vec2((hash(id) - .5) * 1.5, .17 + .26 * hash(id + 1.));
    vec3 tone = .55 + .45 * cos(6.28 * (hash(id + 2.) + vec3(0, .33, .67)));
    if (age < .7) {
      float rise = age / .7;
      sum += vec3(1, .7, .35) * .00022 / (length((p - mix(vec2(at.x * .9, BANK), at, sqrt(rise))) * vec2(3, .6)) + .002) * (1. - rise * .5);
      continue;
    }
    float t = age - .7, fade = exp(-t * 1.9);
    sum += tone * .09 * exp(-length(p - at) * 7.) * exp(-t * 5.);
    for (int ring = 0; ring < 3; ring++) {
      float reach = (.13 + .08 * float(ring)) * (1. - exp(-t * 2.6));
      vec2 q = p - at + vec2(0, t * t * .05);
      float sparks = 18. + 8. * float(ring), a = atan(q.x, q.y) / 6.2832 * sparks + hash(id + float(ring)), cell = floor(a);
      float r = reach * (.88 + .2 * hash(mod(cell, sparks) + id)), l = length(q);
      float across = (fract(a) - .5) * l * 6.2832 / sparks;
      float tail = l < r ? exp((l - r) * (16. + t * 12.)) : exp((r - l) * 480.);
      sum += mix(tone, vec3(1, .85, .6), .3 * float(ring)) * tail * exp(-across * across * 260000.) * fade * (2.6 + sin(t * 50. + cell * 9.));
    }
  }
  return sum;
}
vec3 scene(vec2 p) {
  float d = BANK - p.y;
  vec3 c = river(p);
  if (d < 0.) return c + bursts(p) * smoothstep(0., .1, -d);
  float wave = (noise(vec2(p.x * 8., 3. / (d + .05) + uTime)) - .5) * .06;
  return c + bursts(vec2(p.x + wave, BANK + d * 1.1 + wave)) * .35;
}
