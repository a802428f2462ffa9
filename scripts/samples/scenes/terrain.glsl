// A ray-marched landscape: rocks with snow and meadows, or dunes, with water in low places.
#include sky
#ifndef DUNES
#define DUNES 0
#endif
#ifndef ROCK
#define ROCK vec3(.19, .16, .14)
#endif
#ifndef MEADOW
#define MEADOW vec3(.1, .16, .035)
#endif
#ifndef SNOW
#define SNOW 1.6
#endif
#ifndef FOG
#define FOG .03
#endif
#ifndef EYE
#define EYE vec3(0, 1.1, 0)
#endif
#ifndef LOOK
#define LOOK .0
#endif
#ifndef TALL
#define TALL 3.2
#endif
#ifndef SHORE
#define SHORE .75
#endif
#ifndef SEA
#define SEA 1
#endif

float ground(vec2 p, int detail) {
#if DUNES
  p += .35 * vec2(noise(p * .5), noise(p * .5 + 9.));
  float sum = 0., size = .9, f = .32;
  for (int i = 0; i < 3; i++) {
    float x = fract(p.x * f + noise(p * f * .9 + float(i) * 5.) * 1.5 + .17 * float(i));
    sum += size * (x < .68 ? smoothstep(0., 1., x / .68) : 1. - smoothstep(0., 1., (x - .68) / .32));
    p = turn(.5) * p; f *= 1.9; size *= .36;
  }
  return sum + (detail > 6 ? .004 * sin((p.x + noise(p * 2.) * .6) * 55.) : 0.);
#else
  vec2 q = p * .28, slope = vec2(0);
  float sum = 0., size = 1.;
  for (int i = 0; i < detail; i++) {
    vec3 n = slopeNoise(q);
    slope += n.yz;
    sum += size * n.x / (1. + dot(slope, slope));
    q = mat2(1.6, 1.2, -1.2, 1.6) * q; size *= .5;
  }
  float valley = smoothstep(.3, 5.5, length(p - vec2(0, 5)) + p.y * .12);
  return sum * TALL * (.35 + .65 * valley) - SHORE;
#endif
}

float travel(vec3 ro, vec3 rd, int steps) {
  float t = .05;
  for (int i = 0; i < steps; i++) {
    vec3 p = ro + rd * t;
    float h = p.y - ground(p.xz, 6);
    if (h < .0012 * t) return t;
    if (t > 42. || p.y > 6.) break;
    t += h * .42 + .001 * t;
  }
  return -1.;
}

vec3 shade(vec3 ro, vec3 rd, float t) {
  vec3 sun = normalize(SUN), p = ro + rd * t;
  vec2 e = vec2(.0011 * t + .0006, 0);
  vec3 n = normalize(vec3(ground(p.xz - e, 11) - ground(p.xz + e, 11), 2. * e.x, ground(p.xz - e.yx, 11) - ground(p.xz + e.yx, 11)));
  float rough = fbm(p.xz * 9.);
#if DUNES
  vec3 c = ROCK * (.85 + .3 * rough);
#else
  vec3 c = ROCK * (.55 + .9 * noise(vec2(p.y * 9. + rough * 5. + p.x * 2., p.x * 3.)));
  c = mix(c, MEADOW * (.5 + rough), smoothstep(.62, .85, n.y + rough * .15 - .07) * smoothstep(SNOW, SNOW * .4, p.y));
  c = mix(c, vec3(.85, .88, .95), smoothstep(SNOW - .25, SNOW + .3, p.y + rough * .6 - .3) * smoothstep(.42, .66, n.y));
#endif
  float light = max(dot(n, sun), 0.);
  if (light > 0.) {
    float far = .03;
    for (int i = 0; i < 20; i++) {
      vec3 q = p + sun * far;
      float h = q.y - ground(q.xz, 5);
      light *= smoothstep(-.02, .03 * far + .004, h) * .5 + .5 * step(0., h);
      far *= 1.32;
      if (light < .01) break;
    }
  }
  vec3 lit = c * (SUN_COLOUR * 2.6 * light + mix(SKY_LOW, SKY_TOP, .5) * (.5 + .5 * n.y) * .75 + SUN_COLOUR * .12 * max(dot(n, -sun), 0.));
  float haze = 1. - exp(-FOG * t * exp(-max(p.y, 0.) * .35));
  return mix(lit, SKY_LOW + SUN_COLOUR * .35 * pow(max(dot(rd, sun), 0.), 6.), haze);
}

vec3 view(vec3 ro, vec3 rd, int steps) {
  float t = travel(ro, rd, steps);
  return t > 0. ? shade(ro, rd, t) : sky(rd);
}

vec3 scene(vec2 p) {
  vec3 ro = EYE, rd = normalize(vec3(p.x, p.y + LOOK, 1.05));
#if !DUNES && SEA
  float water = rd.y < 0. ? -ro.y / rd.y : 1e3;
  float t = travel(ro, rd, 260);
  if (water < 60. && (t < 0. || t > water)) {
    vec3 at = ro + rd * water;
    vec2 q = at.xz * vec2(5, 9);
    vec3 n = normalize(vec3((noise(q + uTime * .3) - .5) * .035, 1, (noise(q.yx * 1.3 - uTime * .4) - .5) * .07));
    vec3 back = reflect(rd, n);
    back.y = abs(back.y);
    float mirror = .12 + .88 * pow(1. - max(dot(-rd, n), 0.), 3.);
    float deep = sat(-ground(at.xz, 6) * 3.);
    vec3 c = mix(mix(ROCK * .7, vec3(.01, .07, .09), deep), view(at + vec3(0, .01, 0), back, 130), mirror);
    return mix(c, SKY_LOW, 1. - exp(-FOG * water));
  }
  return t > 0. ? shade(ro, rd, t) : sky(rd);
#else
  return view(ro, rd, 260);
#endif
}
