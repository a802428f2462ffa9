#version 300 es
precision highp float;
uniform vec2 uSize, uJitter, uLens;
uniform float uTime;
out vec4 outColour;

#define sat(x) clamp(x, 0., 1.)
const float PI = 3.14159265;

mat2 turn(float a) { float c = cos(a), s = sin(a); return mat2(c, s, -s, c); }

float hash(vec2 p) {
  vec3 q = fract(p.xyx * .1031);
  q += dot(q, q.yzx + 33.33);
  return fract((q.x + q.y) * q.z);
}
float hash(float n) { return hash(vec2(n, n * 1.7 + 3.1)); }
vec2 hash2(vec2 p) { return vec2(hash(p), hash(p + 57.3)); }

/** Value noise with its slope in yz. */
vec3 slopeNoise(vec2 p) {
  vec2 i = floor(p), f = fract(p);
  vec2 u = f * f * f * (f * (f * 6. - 15.) + 10.), du = 30. * f * f * (f * (f - 2.) + 1.);
  float a = hash(i), b = hash(i + vec2(1, 0)), c = hash(i + vec2(0, 1)), d = hash(i + 1.);
  return vec3(a + (b - a) * u.x + (c - a) * u.y + (a - b - c + d) * u.x * u.y,
    du * (vec2(b - a, c - a) + (a - b - c + d) * u.yx));
}
float noise(vec2 p) { return slopeNoise(p).x; }
float fbm(vec2 p) {
  float sum = 0., size = .5;
  for (int i = 0; i < 6; i++) { sum += size * noise(p); p = turn(.6) * p * 2.03 + 7.1; size *= .5; }
  return sum;
}

float segment(vec2 p, vec2 a, vec2 b) {
  vec2 ab = b - a, ap = p - a;
  return length(ap - ab * sat(dot(ap, ab) / dot(ab, ab)));
}
float join(float a, float b, float k) { float h = max(k - abs(a - b), 0.) / k; return min(a, b) - h * h * k * .25; }

/** Lays a shape over what is there; a wide edge is out of focus. */
void lay(inout vec3 c, vec3 tone, float d, float edge) { c = mix(c, tone, smoothstep(edge, -edge, d)); }

vec3 scene(vec2 p);
/** The short side runs from -0.5 to 0.5. */
void main() { outColour = vec4(clamp(scene((gl_FragCoord.xy + uJitter - uSize * .5) / min(uSize.x, uSize.y)), 0., 20.), 1); }
