// A bowl of soup with glutinous rice balls, or with noodles, egg and greens.
#include still
#ifndef TABLE
#define TABLE vec3(.3, .055, .04)
#endif
#ifndef CHINA
#define CHINA vec3(.78, .79, .78)
#endif
#ifndef SOUP
#define SOUP vec3(.62, .34, .1)
#endif
#ifndef HERB
#define HERB vec3(.12, .34, .04)
#endif
#ifndef NOODLES
#define NOODLES 0.
#endif

vec2 noodleFlow(vec2 q) { return vec2(q.x + .5 * noise(q * 1.6) + .25 * sin(q.y * 1.7), q.y); }

vec2 map(vec3 p) {
  vec2 d = vec2(p.y, 1);
  vec3 q = p - vec3(0, .08, 0);
  float l = length(q.xz);
  d = nearer(d, vec2(vessel(q, .8, 1.9, 1.1, .055), 2));
  d = nearer(d, vec2(max(abs(q.y - .8) - .01, l - 1.82), 3));
  if (NOODLES > .5) {
    vec2 f = noodleFlow(q.xz);
    float strand = abs(fract(f.x * 8.) - .5) / 8.;
    float heap = .8 + .13 * smoothstep(1.5, .3, l) + .05 * noise(q.xz * 3.) + .045 * sqrt(max(0., 1. - pow(strand * 17., 2.)));
    d = nearer(d, vec2(max(q.y - heap, l - 1.5 - .1 * noise(q.xz * 4.)) * .45, 4));
    for (int i = 0; i < 2; i++) {
      vec3 e = q - vec3(-.55 + float(i) * .78, .93, .72 - float(i) * .12);
      d = nearer(d, vec2(max(length(e / vec3(1, 1, 1.28)) - .4, e.y - .1), 5. + float(i) * .1));
    }
    for (int i = 0; i < 4; i++) {
      vec3 g = q - vec3(.75 + .16 * float(i), 1. + .03 * float(i), -.45 + .25 * float(i));
      g.xz = turn(.7 + float(i) * .35) * g.xz;
      d = nearer(d, vec2((length(vec3(g.x, (g.y - .06 * sin(g.z * 5.)) * 7., g.z * .42)) - .22) * .13, 6));
    }
  }
  else {
    for (int i = 0; i < 8; i++) {
      float a = float(i) * 2.4;
      vec3 b = q - vec3(cos(a) * .43 * sqrt(float(i) + .4), .82, sin(a) * .43 * sqrt(float(i) + .4));
      d = nearer(d, vec2(length(b * vec3(1, 1.12, 1)) - .36, 7. + float(i) * .01));
    }
  }
  for (int i = 0; i < 2; i++) {
    vec3 s = p - vec3(2.3 + .2 * float(i), .13, 0);
    s.xz = turn(.1 + .05 * float(i)) * s.xz;
    d = nearer(d, vec2(max(length(s.xy) - .05 - .012 * s.z, abs(s.z) - 2.1), 8));
  }
  return d;
}

vec4 paint(float kind, vec3 p, inout vec3 n) {
  if (kind < 1.5) {
    vec2 w = p.xz * 22.;
    return vec4(TABLE * (.7 + .3 * sin(w.x) * sin(w.y) + .25 * noise(p.xz * 4.)), .1);
  }
  if (kind < 2.5) {
    float band = smoothstep(.03, .02, abs(p.y - .98)) + smoothstep(.05, .04, abs(p.y - .8)) * step(.2, sin(atan(p.x, p.z) * 30.));
    return vec4(mix(CHINA, vec3(.03, .1, .34), sat(band)), .8);
  }
  if (kind < 3.5) {
    float oil = smoothstep(.4, .65, fbm(p.xz * 4.)) * .5, herb = smoothstep(.83, .86, noise(p.xz * 17. + 3.));
    return vec4(mix(SOUP * (1. + .3 * oil), HERB, herb), .6);
  }
  if (kind < 4.5) return vec4(vec3(.86, .62, .25) * (.8 + .3 * noise(noodleFlow(p.xz) * vec2(20, 2))), .5);
  if (kind < 5.5) {
    float i = floor((kind - 5.) * 10. + .5);
    vec2 e = p.xz - vec2(-.55 + i * .78, .72 - i * .12);
    return vec4(mix(vec3(.9, .87, .8), vec3(.98, .4, .03), smoothstep(.235, .2, length(e / vec2(1, 1.15))) * step(.9, n.y)), .6);
  }
  if (kind < 6.5) return vec4(vec3(.035, .13, .02) * (.7 + .8 * noise(p.xz * 9.)), .3);
  if (kind < 7.5) {
    float i = floor((kind - 7.) * 100. + .5);
    return vec4(i == 2. || i == 5. ? vec3(.85, .42, .42) : i == 3. ? vec3(.6, .68, .3) : vec3(.9, .87, .82), .7);
  }
  return vec4(.2, .07, .03, .7);
}
