// A sky of two colours, from the middle of the picture to its corners.
#pragma depth none
#pragma default _Inside 1 1 1 1
#pragma default _Outside 1 1 1 1

SHARED vec2 at;
#ifdef VERTEX
void main() {
  gl_Position = _ViewProjection * vec4(position, 1.0);
  at = uv * 2.0 - 1.0;
}
#else
uniform vec4 _Inside;
uniform vec4 _Outside;

void main() {
  float distance = length(at * _TargetSize) / length(_TargetSize);
  fragment = Premultiply(mix(_Inside, _Outside, smoothstep(0.0, 1.0, distance)));
}
#endif
