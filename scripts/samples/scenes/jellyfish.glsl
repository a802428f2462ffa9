// Jellyfish in deep water.
vec3 jelly(vec2 p, float id, float size) {
  float t = uTime * (1.5 + .5 * hash(id)) + id * 7., beat = sin(t), near = smoothstep(.1, .4, size);
  vec2 q = turn(.25 * sin(id * 5. + uTime * .2)) * p / size;
  float w = .42 + .05 * beat, dome = length(q / vec2(w, .36 - .03 * beat)) - 1.;
  float rim = .03 * sin(atan(q.x, q.y) * 16.), bell = max(dome, -(q.y + .06 + rim));
  vec3 tone = mix(vec3(.25, .55, 1), vec3(1, .3, .65), hash(id + 3.)), sum = vec3(0);
  float soft = .015 + .05 * (1. - near), on = smoothstep(soft, -soft, bell * .4);
  float ribs = .6 + .4 * cos(asin(clamp(q.x / w / sqrt(max(.05, 1. - q.y * q.y * 5.)), -1., 1.)) * 12.);
  sum += tone * on * (.12 + .75 * pow(sat(1. + dome), 5.) + .16 * ribs);
  sum += vec3(1, .75, .6) * on * .55 * exp(-pow(length((q - vec2(0, .1)) * vec2(1, 1.5)) - .12, 2.) * 500.);
  for (int i = 0; i < 11; i++) {
    float k = float(i) / 10. - .5, down = -q.y - .03;
    if (down < 0.) continue;
    bool frill = i % 3 == 1;
    float sway = (.05 + .1 * down) * sin(down * (frill ? 9. : 5.) - t + k * 5.), x = q.x - k * w * (frill ? .7 : 1.75) * (1. - down * .25) - sway;
    float thick = frill ? .022 + .012 * sin(down * 45. - t) : .005;
    sum += tone * smoothstep(thick + soft * .4, 0., abs(x)) * exp(-down * (frill ? 1.9 : 1.2)) * (frill ? .55 : .42) * smoothstep(1.7 + .4 * hash(float(i)), .9, down);
  }
  return (sum + tone * .07 * exp(-length(q) * 3.)) * (.4 + .9 * near);
}
vec3 scene(vec2 p) {
  vec3 c = mix(vec3(.002, .008, .04), vec3(.01, .1, .22), pow(sat(p.y * .5 + .5), 2.));
  float ray = fbm(vec2((p.x + .2) / (1.9 - p.y) * 9. + uTime * .08, uTime * .1));
  c += vec3(.05, .2, .3) * ray * pow(sat(p.y * .55 + .45), 3.);
  for (int i = 0; i < 7; i++) {
    float k = float(i), size = .13 + .06 * k, rise = mod(uTime * (.035 + .012 * k) + hash(k + 2.) * 2.6, 2.9) - 1.3;
    c += jelly(p - vec2((fract(k * .618 + .2) - .5) * .9 + .03 * sin(uTime * .5 + k), rise), k, size);
  }
  for (int i = 0; i < 3; i++) {
    float k = float(i);
    vec2 q = p * (9. + k * 7.) + vec2(.2 * sin(uTime * .4 + k), -uTime * .25), cell = floor(q);
    c += vec3(.25, .5, .6) * smoothstep(.05, 0., length(fract(q) - .2 - .6 * hash2(cell))) * step(.6, hash(cell + k)) * .5;
  }
  return c;
}
