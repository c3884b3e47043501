// Soft dots, each in its own colour.
#pragma blend alpha
#pragma depth test
#pragma default _BaseColor 1 1 1 1

SHARED vec2 at;
SHARED vec4 tint;
#ifdef VERTEX
in vec4 color;
uniform vec4 _BaseColor;

void main() {
  gl_Position = _ViewProjection * _ObjectToWorld * vec4(position, 1.0);
  at = uv * 2.0 - 1.0;
  tint = color * _BaseColor;
}
#else
void main() { fragment = Premultiply(tint) * smoothstep(1.0, 0.5, length(at)); }
#endif
