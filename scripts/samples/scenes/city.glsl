// The city as it is.
#include cityscape
vec3 scene(vec2 p) { return river(p); }
