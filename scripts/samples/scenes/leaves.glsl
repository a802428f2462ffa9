// Backlit leaves, out of focus near the camera and in the distance.
#ifndef LEAF
#define LEAF 0
#endif
#ifndef TONE
#define TONE vec3(.2, .42, .05)
#endif
#ifndef TONE2
#define TONE2 vec3(.5, .62, .1)
#endif
#ifndef BACK
#define BACK vec3(.09, .2, .06)
#endif

float outline(vec2 q) {
#if LEAF == 0
  float y = q.y + .5;
  return (abs(q.x) - .32 * pow(sat(y), .62) * pow(sat(1. - y), .8) * 1.9) * .75 + max(0., abs(y - .5) - .5);
#elif LEAF == 1
  q.y += .42;
  float a = atan(q.x, q.y), l = length(q);
  float edge = .86 + .035 * sin(a * 13.) + .02 * sin(a * 31.) - .13 * exp(-abs(a) * 16.);
  return max(l - edge, (abs(a) - 1.05) * l) ;
#else
  q.y += .25;
  float a = atan(q.x, q.y), l = length(q), lobe = 1e3;
  for (int i = -3; i <= 3; i++) {
    float at = float(i) * .72, reach = .72 - .055 * float(i * i);
    vec2 b = turn(at) * q;
    float along = sat(b.y / reach), w = .15 * sin(along * 2.9 + .12) * (1. + .16 * abs(fract(along * 7.) - .5)) * reach * 1.35;
    lobe = min(lobe, max(abs(b.x) - w, max(b.y - reach, -b.y)));
  }
  return min(lobe, l - .1);
#endif
}

float veins(vec2 q) {
#if LEAF == 0
  float side = abs(fract((q.y - abs(q.x) * .9) * 9.) - .5);
  return max(smoothstep(.014, .004, abs(q.x)), smoothstep(.06, .0, side) * .55);
#elif LEAF == 1
  q.y += .42;
  return .6 * pow(.5 + .5 * sin(atan(q.x, q.y) * 75.), 3.);
#else
  q.y += .25;
  float v = 0.;
  for (int i = -3; i <= 3; i++) { vec2 b = turn(float(i) * .72) * q; v = max(v, smoothstep(.012, .003, abs(b.x)) * step(0., b.y)); }
  return v;
#endif
}

vec3 scene(vec2 p) {
  vec3 c = BACK * (.7 + 1.1 * fbm(p * 2. + 4.)) + TONE2 * .9 * exp(-length(p - vec2(.3, .42)) * 2.6);
  for (int i = 0; i < 26; i++) {
    float k = float(i);
    vec2 at = (hash2(vec2(k, 3)) - .5) * vec2(1.7, 1.7);
    float r = .035 + .075 * hash(k + 9.), d = length(p - at);
    c += mix(TONE2, vec3(1, .95, .7), .45 * hash(k)) * smoothstep(r, r - .012, d) * (.1 + .1 * smoothstep(r * .6, r, d)) * (.3 + hash(k + 4.));
  }
  for (int i = 0; i < 64; i++) {
    float k = float(i), depth = k / 63., size = .15 + depth * .22;
    vec2 at = (fract(vec2(.7549, .5698) * k + .31) - .5) * vec2(1.5, 1.7);
    at += depth > .92 ? sign(at) * .32 : vec2(0);
    float swing = .07 * sin(uTime * .9 + k);
    float angle = hash(k + 2.) * 2.2 - 1.1 + swing + (LEAF == 2 ? 0. : 3.14 * step(.5, hash(k + 3.)));
    vec2 q = turn(angle) * (p - at) / size;
    q.x /= .55 + .45 * hash(k + 5.);
    q.x += q.y * q.y * (hash(k + 6.) - .5) * .5;
    if (length(q) > 1.25) continue;
    float focus = abs(depth - .68), edge = .006 + .5 * pow(max(0., focus - .13), 1.5);
    float d = min(outline(q), max(abs(q.x + .05 * q.y) - .012, abs(q.y + .62) - .35));
    vec3 tone = mix(TONE, TONE2, hash(k + 7.)) * (.2 + .7 * depth);
    tone *= .72 + .55 * fbm(q * 3. + k) + .5 * q.x * sign(hash(k) - .5);
    tone = mix(tone, tone * 1.7 + .02, veins(q) * smoothstep(.22, .04, edge));
    tone += TONE2 * .3 * sat(.45 + (p.x + p.y) * .7);
    vec3 before = c;
    lay(before, c * .55, outline(q + vec2(.05, .09)), edge + .12);
    c = mix(before, c, .4);
    lay(c, tone, d, edge);
  }
  return c;
}
