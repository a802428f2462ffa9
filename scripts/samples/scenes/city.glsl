// The city by the river at night, from cityscape.glsl, without additions.
#include cityscape
vec3 scene(vec2 p) { return river(p); }
