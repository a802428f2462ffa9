// Knitted wool with a pattern, lit from the side.
#ifndef WOOL
#define WOOL vec3(.55, .06, .06)
#endif
#ifndef YARN
#define YARN vec3(.85, .8, .7)
#endif
vec3 stitch(vec2 p) {
  p *= vec2(25, 19);
  float column = floor(p.x), x = fract(p.x) - .5, y = p.y + abs(x) * 1.25;
  float row = floor(y), v = fract(y) - .5;
  float bend = abs(abs(x) - .25) * 3.6;
  return vec3(sqrt(max(0., 1. - bend * bend)) * sqrt(max(0., 1. - v * v * 3.7)), column, row);
}
float wool(vec2 p) { return stitch(p).x + .1 * noise(vec2(p.x * 500. + p.y * 260., p.y * 90.)); }
vec3 scene(vec2 p) {
  p = turn(.12) * p + .012 * vec2(noise(p * 4.), noise(p * 4. + 9.));
  float fold = fbm(p * 1.7 + 3.);
  vec3 s = stitch(p);
  vec2 e = vec2(.0012, 0);
  vec3 n = normalize(vec3(wool(p - e) - wool(p + e), wool(p - e.yx) - wool(p + e.yx), .16));
  vec2 m = mod(s.yz, vec2(12, 14)) - vec2(6, 7);
  float star = min(abs(abs(m.x) - abs(m.y)), min(abs(m.x), abs(m.y)));
  bool motif = (star < .6 && abs(m.x) + abs(m.y) < 8. && abs(m.x) + abs(m.y) > .5) || (abs(m.y) > 6.5 && mod(s.y, 2.) < 1.);
  vec3 c = motif ? YARN : WOOL;
  float light = sat(dot(n, normalize(vec3(-.6, .5, .65))));
  return c * (.12 + 1.4 * light) * (.35 + .65 * s.x) * (.55 + .9 * fold);
}
