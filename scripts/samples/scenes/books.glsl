// A shelf of books in warm light, out of focus in the distance.
#include still
float bookCell(float x, out float middle, out float w) {
  float cell = floor(x / .9), cut = .3 + .3 * hash(cell + 5.), q = x / .9 - cell;
  bool first = q < cut;
  w = (first ? cut : 1. - cut) * .9;
  middle = (cell + (first ? cut * .5 : .5 + cut * .5)) * .9;
  return cell * 2. + (first ? 0. : 1.);
}
vec2 map(vec3 p) {
  vec2 d = vec2(min(abs(p.y + .1) - .1, min(abs(p.y - 3.3) - .1, abs(p.y + 3.3) - .1)), 1);
  d.x = max(d.x, -p.z - .35);
  d = nearer(d, vec2(1.6 - p.z, 1));
  float row = floor((p.y + 3.4) / 3.4), y = p.y - row * 3.4 + 3.4, middle, w;
  float id = bookCell(p.x + row * 31., middle, w);
  float tall = 2.05 + .85 * hash(id + 1.);
  vec3 q = vec3(p.x + row * 31. - middle, y - tall * .5, p.z - .9 - .15 * hash(id + 2.));
  float round = .07 * sqrt(max(0., 1. - pow(q.x / w * 2., 2.)));
  return nearer(d, vec2(min(box(q - vec3(0, 0, -round), vec3(w * .5 - .008, tall * .5, .9), .03) * .7, .25), 2));
}
vec4 paint(float kind, vec3 p, inout vec3 n) {
  if (kind < 1.5) return vec4(wood(p.yx * vec2(1, 1) + p.z * .3, vec3(.3, .15, .07)), .2);
  float row = floor((p.y + 3.4) / 3.4), y = p.y - row * 3.4 + 3.4, middle, w;
  float id = bookCell(p.x + row * 31., middle, w), k = hash(id + 7.), tall = 2.05 + .85 * hash(id + 1.);
  vec3 c = .5 + .5 * cos(6.28 * (k + vec3(0, .28, .52)));
  c = mix(mix(vec3(dot(c, vec3(.33))), c, .62) * vec3(.5, .34, .27), vec3(.72, .62, .47), step(.72, hash(id + 3.)));
  c *= .8 + .3 * fbm(p.xy * 20.);
  float x = p.x + row * 31. - middle, gold = 0.;
  gold += smoothstep(.016, .008, abs(abs(y - tall * .5) - tall * .38)) + smoothstep(.012, .004, abs(abs(y - tall * .5) - tall * .42));
  if (abs(x) < w * .2 && y > tall * .42 && y < tall * .8)
    gold += step(.45, hash(floor(vec2(x * 40., y * 26.)) + id)) * step(.25, fract(y * 4.3));
  return vec4(mix(c, vec3(.85, .6, .25), sat(gold) * .8), .25 + gold * .5);
}
