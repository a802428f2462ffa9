// Macarons in rows, the far ones out of focus.
#include still
vec3 shelf(vec3 p, out vec2 cell) {
  cell = vec2(floor(p.x / 1.25), clamp(floor(p.z / 1.5), -1., 5.));
  return vec3(p.x - (cell.x + .5) * 1.25, p.y, p.z - (cell.y + .5) * 1.5);
}
vec2 map(vec3 p) {
  vec2 cell;
  vec3 q = shelf(p, cell);
  q.xz += (hash2(cell) - .5) * .1;
  q.y -= .42;
  q.yz = turn((hash(cell + 8.) - .5) * .12) * q.yz;
  float r = length(q.xz), ruffle = .03 * noise(vec2(atan(q.x, q.z) * 9., q.y * 20.));
  float shell = length(vec2(max(r - .3, 0.), (abs(q.y) - .14) * .9)) - .23;
  shell = max(shell, .1 - abs(q.y));
  float foot = disc(vec3(q.x, abs(q.y) - .14, q.z), .53 + ruffle, .045, .03);
  vec2 d = nearer(vec2(p.y, 1), vec2(min(shell, foot) * .8, 2));
  return nearer(d, vec2(min(disc(q, .47, .1, .05), .6), 3));
}
vec4 paint(float kind, vec3 p, inout vec3 n) {
  vec2 cell;
  shelf(p, cell);
  if (kind < 1.5) return vec4(vec3(.78, .68, .62) * (.94 + .1 * fbm(p.xz * vec2(1, 7))), .3);
  float k = mod(cell.x * 2. + cell.y * 3. + 20., 6.);
  vec3 c = k < 1. ? vec3(.9, .32, .4) : k < 2. ? vec3(.5, .74, .42) : k < 3. ? vec3(.93, .72, .28) : k < 4. ? vec3(.55, .4, .74) : k < 5. ? vec3(.36, .17, .09) : vec3(.36, .65, .78);
  return vec4(kind < 2.5 ? c * (.92 + .12 * noise(p.xz * 40.)) : mix(c, vec3(.9, .84, .76), .7), .25);
}
