// Helpers for still lifes: a scene defines distance and material in map(), and colour and gloss in paint().
#ifndef EYE
#define EYE vec3(0, 7.4, -2.2)
#endif
#ifndef AT
#define AT vec3(0, .3, 0)
#endif
#ifndef ZOOM
#define ZOOM 1.6
#endif
#ifndef LENS
#define LENS .02
#endif
#ifndef LAMP
#define LAMP vec3(-.7, .9, .45)
#endif
#ifndef LAMP_COLOUR
#define LAMP_COLOUR vec3(1.9, 1.65, 1.35)
#endif
#ifndef FILL
#define FILL vec3(.53, .54, .57)
#endif
#ifndef FAR
#define FAR 30.
#endif
#ifndef BEHIND
#define BEHIND FILL
#endif

vec2 map(vec3 p);
vec4 paint(float kind, vec3 p, inout vec3 n);

vec2 nearer(vec2 a, vec2 b) { return a.x < b.x ? a : b; }
float box(vec3 p, vec3 b, float r) { vec3 q = abs(p) - b + r; return length(max(q, 0.)) + min(max(q.x, max(q.y, q.z)), 0.) - r; }
float disc(vec3 p, float radius, float h, float r) { vec2 q = vec2(length(p.xz) - radius, abs(p.y) - h) + r; return length(max(q, 0.)) + min(max(q.x, q.y), 0.) - r; }
/** A bowl or cup as a shell that opens upwards, between radius a at its foot and b at its rim. */
float vessel(vec3 p, float a, float b, float h, float thick) {
  vec2 q = vec2(length(p.xz), p.y);
  float wall = 1e3;
  vec2 last = vec2(a, 0);
  for (int i = 1; i <= 6; i++) {
    float k = float(i) / 6.;
    vec2 next = vec2(mix(a, b, sqrt(k * (2. - k))), h * k);
    wall = min(wall, segment(q, last, next));
    last = next;
  }
  return min(wall, segment(q, vec2(0), vec2(a, 0))) - thick;
}
vec3 wood(vec2 p, vec3 tone) {
  float plank = floor(p.x * .7), grain = fbm(vec2(p.x * 9. + plank * 7., p.y * .7 + plank * 3.));
  float ring = .5 + .5 * sin((grain * 5. + p.x * 2.) * 9.);
  float gap = smoothstep(0., .02, abs(fract(p.x * .7) - .5) * -1. + .5);
  return tone * (.62 + .35 * grain + .16 * ring + .18 * hash(plank)) * (.35 + .65 * gap);
}

vec3 scene(vec2 p) {
  vec3 f = normalize(AT - EYE), r = normalize(cross(vec3(0, 1, 0), f)), u = cross(f, r);
  float focus = length(AT - EYE);
  vec3 ro = EYE + (r * uLens.x + u * uLens.y) * LENS;
  vec3 rd = normalize(EYE + (f + (r * p.x + u * p.y) / ZOOM) * focus - ro);
  float t = 0., kind = -1.;
  for (int i = 0; i < 150; i++) {
    vec2 d = map(ro + rd * t);
    if (d.x < .0007 * (1. + t)) { kind = d.y; break; }
    t += d.x * .8;
    if (t > FAR) break;
  }
  if (kind < 0.) return BEHIND;
  vec3 at = ro + rd * t;
  vec2 e = vec2(.0012, 0);
  vec3 n = normalize(vec3(map(at + e.xyy).x - map(at - e.xyy).x, map(at + e.yxy).x - map(at - e.yxy).x, map(at + e.yyx).x - map(at - e.yyx).x));
  vec4 c = paint(kind, at, n);
  vec3 lamp = normalize(normalize(LAMP) + vec3(uLens.y, 0, uLens.x) * .13);
  float light = max(dot(n, lamp), 0.), far = .02;
  for (int i = 0; i < 36 && light > .01; i++) {
    float d = map(at + n * .006 + lamp * far).x;
    light *= d < .0008 ? 0. : min(1., .35 + d * 26. / (far + .15));
    far += clamp(d, .02, .3);
    if (far > 7.) break;
  }
  float open = 1.;
  for (int i = 1; i < 6; i++) { float h = float(i * i) * .025; open -= (h - map(at + n * h).x) * .42 / float(i); }
  open = sat(open);
  vec3 back = reflect(rd, n);
  float rim = pow(1. - max(dot(-rd, n), 0.), 4.);
  vec3 sum = c.rgb * (LAMP_COLOUR * light + FILL * open * (.65 + .35 * n.y) + LAMP_COLOUR * .1 * open * max(dot(n, -lamp * vec3(1, 0, 1)), 0.));
  float window = smoothstep(.83, .87, dot(back, normalize(LAMP)));
  sum += c.a * (LAMP_COLOUR * (pow(max(dot(back, lamp), 0.), 50.) * 1.5 + window * .35) * sat(light * 3. + .1) + FILL * open * (.06 + rim * .6));
  return sum * .5;
}
