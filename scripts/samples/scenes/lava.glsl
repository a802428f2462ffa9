// A lava lamp in a dark room.
float wax(vec2 p) {
  float sum = 0.;
  for (int i = 0; i < 7; i++) {
    float k = float(i), r = .026 + .034 * hash(k + 3.);
    vec2 at = vec2(.085 * sin(uTime * (.25 + .2 * hash(k)) + k * 2.), .33 * sin(uTime * (.22 + .25 * hash(k + 1.)) + k * 1.7));
    sum += r * r / (dot(p - at, (p - at) * vec2(1, .75)) + .0004);
  }
  return sum + .012 / (p.y + .48) + .006 / max(.47 - p.y, .01);
}
vec3 scene(vec2 p) {
  vec3 glow = mix(vec3(1, .16, .05), vec3(.75, .06, .5), sat(p.y + .5));
  vec3 c = vec3(.03, .012, .04) * (.7 + .5 * noise(p * 300.)) + glow * .2 * exp(-length(p * vec2(1.1, .75)) * 3.2);
  if (p.y < -.62) c = vec3(.07, .03, .025) * (.7 + .7 * fbm(vec2(p.x * 3., p.y * 40.))) + glow * .25 * exp(-length(p - vec2(0, -.66)) * 4.);
  float w = .19 - .07 * p.y - .12 * smoothstep(.1, .7, p.y) - .05 * smoothstep(-.2, -.6, p.y);
  float glass = max(abs(p.x) - w, abs(p.y) - .45);
  vec2 q = vec2(p.x / w, p.y);
  vec3 liquid = mix(vec3(.5, .03, .1), vec3(.13, .012, .2), sat(p.y + .45)) * (1.2 - .8 * q.x * q.x);
  float f = wax(p), edge = smoothstep(.95, 1.12, f);
  vec3 blob = mix(vec3(1.5, .5, .06), vec3(1.1, .1, .08), sat(p.y + .5)) * (.7 + .35 * sat((f - 1.) * .6) + .1 * p.y);
  liquid = mix(liquid, max(blob, 0.), edge) + glow * .25 * smoothstep(.4, 1., f) * (1. - edge);
  liquid += .3 * smoothstep(.05, .0, abs(q.x + .72)) * smoothstep(.42, .2, abs(p.y)) + .1 * smoothstep(.04, .0, abs(q.x - .8));
  lay(c, liquid, glass, .002);
  float metal = min(max(abs(p.x) - (.1 + .62 * abs(p.y + .56)), abs(p.y + .565) - .12), max(abs(p.x) - .085 + (p.y - .45) * .2, abs(p.y - .51) - .065));
  float shine = p.x / (.1 + .62 * abs(p.y + .56));
  lay(c, vec3(.3, .27, .26) * (.25 + .9 * pow(.5 + .5 * sin(shine * 5. + 1.), 3.)) + glow * .14, metal, .002);
  return c;
}
