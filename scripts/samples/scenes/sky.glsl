// Sky with sun or moon, clouds, stars and northern lights. The parameters of a picture select them.
#ifndef SKY_TOP
#define SKY_TOP vec3(.12, .3, .62)
#endif
#ifndef SKY_LOW
#define SKY_LOW vec3(.6, .75, .9)
#endif
#ifndef SUN
#define SUN vec3(.3, .25, 1)
#endif
#ifndef SUN_COLOUR
#define SUN_COLOUR vec3(1, .85, .6)
#endif
#ifndef DISC
#define DISC 8.
#endif
#ifndef DISC_SIZE
#define DISC_SIZE .0006
#endif
#ifndef CLOUDS
#define CLOUDS 0.
#endif
#ifndef CLOUD_COLOUR
#define CLOUD_COLOUR vec3(1)
#endif
#ifndef STARS
#define STARS 0.
#endif
#ifndef AURORA
#define AURORA 0.
#endif

float starLight(vec2 q) {
  vec2 cell = floor(q), at = .2 + .6 * hash2(cell);
  float bright = hash(cell + 9.);
  return pow(bright, 18.) * smoothstep(.11, 0., length(fract(q) - at)) * 6.;
}

vec3 aurora(vec3 rd) {
  vec3 sum = vec3(0);
  for (int i = 0; i < 4; i++) {
    float k = float(i);
    float fold = (noise(vec2(rd.x * 2.2 + k * 5.3, uTime * .12 + k)) - .5) * .35 + .06 * sin(rd.x * 9. + uTime * .5 + k * 2.);
    float y = rd.y - .16 - k * .075 - fold;
    float rays = .45 + .55 * noise(vec2(rd.x * 38. + fold * 40., uTime * .5 + k * 3.));
    float curtain = smoothstep(-.015, .02, y) * exp(-max(y, 0.) * 7.) * rays;
    sum += curtain * mix(vec3(.08, .95, .45), vec3(.5, .15, .9), sat(y * 3.6)) * (1. - k * .17);
  }
  return sum * AURORA * .4;
}

vec3 sky(vec3 rd) {
  vec3 sun = normalize(SUN);
  float up = max(rd.y, 0.), s = max(dot(rd, sun), 0.);
  vec3 c = mix(SKY_LOW, SKY_TOP, 1. - exp(-up * 3.8));
  if (STARS > 0.) {
    vec2 q = rd.xy / (rd.z + .6) * 90.;
    float way = exp(-pow((rd.x * .8 - rd.y + .25 + .1 * noise(rd.xy * 6.)) * 4.2, 2.));
    float dust = fbm(rd.xy * 7. + 3.);
    c += STARS * (starLight(q) + .6 * starLight(q * 2.1 + 40.) * (.3 + way * 2.)) * mix(vec3(.7, .8, 1), vec3(1, .85, .7), hash(floor(q))) * smoothstep(0., .15, up);
    c += STARS * way * pow(dust, 2.) * vec3(.14, .12, .2) * smoothstep(0., .3, up);
  }
  if (AURORA > 0.)
    c += aurora(rd);
  c += SUN_COLOUR * (pow(s, 5.) * .12 + pow(s, 60.) * .25 + pow(s, 900.) * .5);
  c += SUN_COLOUR * DISC * smoothstep(DISC_SIZE, DISC_SIZE * .75, 1. - s);
  if (CLOUDS > 0. && rd.y > 0.) {
    vec2 q = rd.xz / (rd.y + .12) * .9 + vec2(uTime * .06, 0);
    vec2 bend = vec2(fbm(q * 1.3), fbm(q * 1.3 + 8.));
    float d = fbm(q * 1.1 + bend), lit = d - fbm(q * 1.1 + bend + sun.xz * .12);
    float body = smoothstep(1.02 - CLOUDS, 1.32 - CLOUDS, d + .25) * smoothstep(0., .12, rd.y);
    vec3 cloud = CLOUD_COLOUR * (.55 + lit * 2.2) + SUN_COLOUR * (pow(s, 6.) * .6 + sat(lit * 3.) * .35);
    c = mix(c, max(cloud, 0.), body * .9);
  }
  return c;
}
