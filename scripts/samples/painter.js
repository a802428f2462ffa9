/*
 * Runs in the browser and renders a fragment shader. Each picture is the average of many jittered passes, which gives
 * smooth edges, depth of field and motion blur.
 */
const canvas = document.createElement('canvas')
/**
 * Encoding happens in a separate call after painting, and without this flag the browser may have
 * cleared the canvas by then.
 */
const gl = canvas.getContext('webgl2', { preserveDrawingBuffer: true })
// Makes 32-bit float textures drawable; the next extension allows blending into them. The sum of
// many passes goes beyond 1, which an 8-bit target would cut off.
gl.getExtension('EXT_color_buffer_float')
gl.getExtension('EXT_float_blend')

/**
 * The vertex numbers 0, 1 and 2 give the corners (-1, -1), (3, -1) and (-1, 3): one triangle that
 * covers the whole canvas without any vertex buffer.
 */
const vertex = `#version 300 es
void main() { gl_Position = vec4(vec2(gl_VertexID & 1, gl_VertexID >> 1) * 4. - 1., 0, 1); }`

/** Tone mapping, darker corners and a little grain. */
const develop = `#version 300 es
precision highp float;
uniform sampler2D uSum;
uniform vec2 uSize;
uniform float uPasses, uGrain, uTime;
out vec4 colour;
void main() {
  vec3 c = texelFetch(uSum, ivec2(gl_FragCoord.xy), 0).rgb / uPasses;
  vec2 q = gl_FragCoord.xy / uSize - .5;
  c *= 1. - dot(q, q) * .55;
  c = max(c, 0.);
  c = c * (2.4 * c + .05) / (c * (2.3 * c + .55) + .12);
  c = pow(clamp(c, 0., 1.), vec3(1. / 2.2));
  float noise = fract(sin(dot(gl_FragCoord.xy + fract(uTime) * 91., vec2(12.9898, 78.233))) * 43758.5453);
  colour = vec4(c + (noise - .5) * uGrain, 1);
}`

function compile(fragment) {
  const program = gl.createProgram()
  for (const [type, source] of [[gl.VERTEX_SHADER, vertex], [gl.FRAGMENT_SHADER, fragment]]) {
    const shader = gl.createShader(type)
    gl.shaderSource(shader, source)
    gl.compileShader(shader)
    // Scene shaders are compiled while the program runs, so a mistake in one surfaces here with
    // the driver's message.
    if (!gl.getShaderParameter(shader, gl.COMPILE_STATUS))
      throw new Error(gl.getShaderInfoLog(shader))
    gl.attachShader(program, shader)
  }
  gl.linkProgram(program)
  return program
}

const developer = compile(develop)
let scene

/**
 * Must run before painting. It leaves the new texture and framebuffer bound, and paint relies on
 * both bindings instead of on variables.
 */
function prepare(fragment, width, height) {
  canvas.width = width
  canvas.height = height
  gl.viewport(0, 0, width, height)
  scene = compile(fragment)
  gl.bindTexture(gl.TEXTURE_2D, gl.createTexture())
  gl.texStorage2D(gl.TEXTURE_2D, 1, gl.RGBA32F, width, height)
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.NEAREST)
  gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MAG_FILTER, gl.NEAREST)
  gl.bindFramebuffer(gl.FRAMEBUFFER, gl.createFramebuffer())
  // The texture was never stored in a variable, so it is read back from the current binding.
  gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, gl.getParameter(gl.TEXTURE_BINDING_2D), 0)
}

/** An evenly spread sequence without random numbers, so that each run gives the same picture. */
const spread = (i, step) => (i * step + 0.5) % 1

function paint(time, passes, grain) {
  // The framebuffer from prepare is remembered here and bound again at the end. Otherwise the next
  // frame would add its passes to the canvas.
  const target = gl.getParameter(gl.FRAMEBUFFER_BINDING)
  // The number of values picks the setter, so two values call uniform2f. A uniform that the shader
  // doesn't use has a null location, which WebGL ignores.
  const set = (program, name, ...values) => gl[`uniform${values.length}f`](gl.getUniformLocation(program, name), ...values)
  gl.clearColor(0, 0, 0, 0)
  gl.clear(gl.COLOR_BUFFER_BIT)
  gl.enable(gl.BLEND)
  // Each pass is added to the ones before it; the developing shader divides by their number.
  gl.blendFunc(gl.ONE, gl.ONE)
  gl.useProgram(scene)
  set(scene, 'uSize', canvas.width, canvas.height)
  set(scene, 'uTime', time)
  for (let i = 0; i < passes; i++) {
    const angle = spread(i, 0.618034) * 2 * Math.PI
    // The square root spreads the points evenly over the disc's area instead of crowding them at
    // the centre. Four passes give radii of about 0.35, 0.61, 0.79 and 0.94.
    const radius = Math.sqrt((i + 0.5) / passes)
    // Both offsets stay between -0.5 and 0.5 and are 0 in the first pass, so a single pass has no
    // jitter.
    set(scene, 'uJitter', spread(i, 0.754878) - 0.5, spread(i, 0.56984) - 0.5)
    set(scene, 'uLens', Math.cos(angle) * radius, Math.sin(angle) * radius)
    gl.drawArrays(gl.TRIANGLES, 0, 3)
    gl.finish()
  }
  gl.disable(gl.BLEND)
  // The sum can be read as a texture only once it is no longer the drawing target. It is still
  // bound to unit 0, where uSum looks by default.
  gl.bindFramebuffer(gl.FRAMEBUFFER, null)
  gl.useProgram(developer)
  set(developer, 'uSize', canvas.width, canvas.height)
  set(developer, 'uPasses', passes)
  set(developer, 'uGrain', grain)
  set(developer, 'uTime', time)
  gl.drawArrays(gl.TRIANGLES, 0, 3)
  gl.bindFramebuffer(gl.FRAMEBUFFER, target)
}

/**
 * Cuts off the "data:image/...;base64," prefix and returns the bare base64 text.
 */
const encode = (type, quality) => canvas.toDataURL(type, quality).split(',')[1]

window.painter = { encode, paint, prepare }
