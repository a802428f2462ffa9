// Open water up to the horizon, reflecting the sky.
#include sky
#ifndef DEEP
#define DEEP vec3(.005, .04, .06)
#endif
#ifndef SWELL
#define SWELL .16
#endif
#ifndef LOOK
#define LOOK .14
#endif

float swell(vec2 p, int detail) {
  float sum = 0., size = 1., f = .55, speed = 1.1, total = 0.;
  vec2 way = vec2(.3, 1);
  for (int i = 0; i < detail; i++) {
    float wave = sin(dot(p, way) * f + uTime * speed + noise(p * f * .4 + float(i)) * 3.);
    sum += size * (1. - pow(abs(wave), .75)) ;
    total += size;
    way = turn(1.17 + float(i) * .3) * way; f *= 1.72; size *= .57; speed *= 1.25;
  }
  return sum / total * SWELL * 2.;
}

vec3 scene(vec2 p) {
  vec3 ro = vec3(0, 1.15, 0), rd = normalize(vec3(p.x, p.y + LOOK, 1.1)), sun = normalize(SUN);
  if (rd.y > -.0015) return sky(normalize(vec3(rd.x, max(rd.y, .001), rd.z)));
  float t = (ro.y - SWELL * 2.) / -rd.y;
  for (int i = 0; i < 40; i++) {
    vec3 q = ro + rd * t;
    float h = q.y - swell(q.xz, 5);
    if (h < .001 * t) break;
    t += h * .7;
  }
  vec3 at = ro + rd * t;
  vec2 e = vec2(.002 + t * .0012, 0);
  vec3 n = normalize(vec3(swell(at.xz - e, 10) - swell(at.xz + e, 10), 2. * e.x, swell(at.xz - e.yx, 10) - swell(at.xz + e.yx, 10)));
  n = normalize(mix(n, vec3(0, 1, 0), sat(t * .012)));
  vec3 back = reflect(rd, n);
  back.y = abs(back.y) + .01;
  float mirror = .03 + .97 * pow(1. - max(dot(-rd, n), 0.), 5.);
  float crest = swell(at.xz, 5) / (SWELL * 2.);
  vec3 body = DEEP + SKY_LOW * DEEP * 6. * pow(crest, 2.);
  vec3 c = mix(body, sky(normalize(back)), mirror);
  c += SUN_COLOUR * pow(max(dot(normalize(back), sun), 0.), 140.) * 2.5;
  float foam = smoothstep(.72, .95, crest + .25 * fbm(at.xz * 7.) - .05);
  c = mix(c, SKY_LOW * .9 + .05, foam * .5 * exp(-t * .06));
  return mix(c, SKY_LOW, 1. - exp(-t * t * .00035));
}
