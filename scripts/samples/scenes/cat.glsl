// A cat on the window sill.
#include sky
#ifndef FUR
#define FUR vec3(.82, .36, .09)
#endif
#ifndef STRIPE
#define STRIPE vec3(.5, .16, .03)
#endif
#ifndef BELLY
#define BELLY vec3(.9, .8, .68)
#endif
#ifndef EYES
#define EYES vec3(.35, .55, .12)
#endif
#ifndef LOWER
#define LOWER 0.
#endif
#ifndef ROOM
#define ROOM vec3(.5, .32, .2)
#endif

float furry(vec2 p) { return (noise(p * 120.) - .5) * .006 + (noise(p * vec2(260, 90)) - .5) * .004; }
float oval(vec2 p, vec2 r) { return (length(p / r) - 1.) * min(r.x, r.y); }

vec3 outside(vec2 p) {
  vec3 c = sky(normalize(vec3(p.x, p.y + .12, 1.)));
  for (int i = 0; i < 3; i++) {
    float k = float(i), hill = -.15 - k * .06 + .12 * fbm(vec2(p.x * (2. + k) + k * 7., k));
    lay(c, mix(SKY_LOW, SKY_TOP * .35, .35 + k * .25), p.y - hill, .012);
  }
  return c;
}

vec3 scene(vec2 p) {
  p.y += LOWER;
  vec3 c = outside(p);
  vec2 w = abs(p - vec2(0, .14));
  float frame = min(abs(w.x - .0) - .014, abs(p.y - .3) - .012);
  frame = min(frame, .46 - w.x);
  lay(c, ROOM * (1.25 + p.y * .4), frame, .003);
  float curtain = abs(p.x) - .37 - .035 * sin(p.y * 3. + 1.);
  lay(c, mix(ROOM, vec3(.95, .88, .78), .72) * (.62 + .3 * sin(p.x * 95. + sin(p.y * 4.) * 1.5) + SUN_COLOUR * .12), -curtain, .004);
  float sill = p.y + .3;
  lay(c, ROOM * 1.7 * (.85 + .25 * fbm(vec2(p.x * 2., p.y * 34.))) * (.6 + .5 * smoothstep(-.5, -.3, p.y)), sill, .003);
  lay(c, ROOM * .55, abs(sill + .1) - .003, .004);
  c *= 1. - .5 * smoothstep(.12, -.1, oval(p - vec2(.03, -.35), vec2(.3, .05)));

  float breath = .004 * sin(uTime * 2.), blink = smoothstep(.93, .99, sin(uTime * 1.6 + 1.));
  vec2 q = p + vec2(0, .02);
  float f = furry(q), tail = 1e3;
  for (int i = 0; i < 9; i++) {
    float a = float(i) / 9., b = (float(i) + 1.) / 9., move = .04 * sin(uTime * 1.3);
    vec2 from = vec2(.13 + .19 * sin(a * 2.4), -.31 + a * a * (.16 + move)), to = vec2(.13 + .19 * sin(b * 2.4), -.31 + b * b * (.16 + move));
    tail = min(tail, segment(q, from, to) - .03);
  }
  vec3 coat = mix(FUR, STRIPE, smoothstep(.1, .5, sin(q.y * 75. + 7. * noise(q * 9.))) * smoothstep(.02, .09, abs(q.x)) * .8);
  coat *= .8 + .4 * fbm(q * vec2(50, 20)) ;
  vec3 rim = SUN_COLOUR * .5;
  lay(c, coat * .8, tail + f, .003);
  float body = join(oval(q - vec2(0, -.2), vec2(.155 + breath, .155)), oval(q - vec2(0, -.06), vec2(.105 + breath, .15)), .09) + f;
  vec3 fur = coat * (.72 + .5 * smoothstep(-.35, .1, q.y)) * (1. - .5 * smoothstep(-.06, .0, body) * step(q.x, .0));
  lay(c, fur + rim * smoothstep(-.022, 0., body) * (.4 + .6 * step(0., q.x)), body, .003);
  lay(c, BELLY * (.7 + .35 * fbm(q * vec2(60, 24))), oval(q - vec2(0, -.1), vec2(.055, .13)) + f * 3., .014);
  for (int s = -1; s <= 1; s += 2) {
    float side = float(s), leg = min(segment(q, vec2(side * .045, -.13), vec2(side * .045, -.3)) - .034, oval(q - vec2(side * .05, -.318), vec2(.048, .026))) + f;
    lay(c, mix(coat, BELLY, smoothstep(-.24, -.3, q.y)) * (.78 + .4 * smoothstep(0., -.03, leg)), leg, .003);
    lay(c, STRIPE * .4, max(abs(abs(q.x - side * .05) - .014) - .0015, abs(q.y + .327) - .01), .0015);
  }
  vec2 h = turn(.05 * sin(uTime * .8)) * (q - vec2(0, .12));
  for (int s = -1; s <= 1; s += 2) {
    vec2 e = turn(float(s) * -.12) * (h - vec2(float(s) * .085, .085));
    float ear = max(abs(e.x) * 1.75 + e.y - .085, -e.y - .06) * .55 - .008;
    lay(c, coat * .85 + rim * smoothstep(-.01, 0., ear), ear + f, .003);
    lay(c, vec3(.75, .38, .33) * (.7 + e.y * 4.), ear + .018 + f * 2., .006);
  }
  float head = join(oval(h, vec2(.135, .112)), oval(h - vec2(0, -.035), vec2(.148, .075)), .03) + f;
  vec3 face = mix(FUR, STRIPE, smoothstep(.3, .7, sin(abs(h.x) * 130. - 1.2)) * smoothstep(.035, .07, h.y) * step(abs(h.x), .06));
  face = mix(face, STRIPE, smoothstep(.2, .6, sin(h.y * 120. + abs(h.x) * 50.)) * smoothstep(.085, .11, abs(h.x)) * .8);
  face *= .88 + .3 * fbm(h * 50.) ;
  lay(c, face * (.82 + h.y * 2.) + rim * smoothstep(-.018, 0., head) * step(-.05, h.x + h.y), head, .003);
  vec2 m = vec2(abs(h.x), h.y);
  lay(c, BELLY, join(oval(m - vec2(.027, -.052), vec2(.036, .028)), oval(h - vec2(0, -.02), vec2(.02, .04)), .02) + f * 2., .007);
  vec2 eye = m - vec2(.058, .004);
  float open = mix(.03, .002, blink), ball = oval(turn(-.15) * eye, vec2(.031, open));
  lay(c, STRIPE * .15, ball - .005, .002);
  lay(c, EYES * (1.1 + eye.y * 22.), ball, .002);
  lay(c, vec3(.004), max(oval(eye, vec2(.0155, .026)), ball), .002);
  lay(c, vec3(1.3), max(length(h - vec2(sign(h.x) * .058 + .009, .014)) - .0065, ball), .0015);
  lay(c, vec3(.7, .25, .22), max(abs(h.x) * 1.2 - (h.y + .043), h.y + .026) - .002, .002);
  lay(c, STRIPE * .3, max(abs(length(m - vec2(.013, -.05)) - .013) - .0014, h.y + .052), .0015);
  for (int i = 0; i < 3; i++) {
    float k = float(i) - 1., line = abs(m.y + .048 - k * .009 - (m.x - .05) * (k * .22 + .03) + pow(max(0., m.x - .05), 2.) * 2.);
    lay(c, vec3(.95), max(line - .0009, max(.05 - m.x, m.x - .19)), .001);
  }
  return c;
}
