// A picture at half its size: the mean of four pixels.
#pragma depth none

SHARED vec2 at;
#ifdef VERTEX
void main() {
  gl_Position = _ViewProjection * _ObjectToWorld * vec4(position, 1.0);
  at = uv;
}
#else
uniform sampler2D _BaseMap;

void main() { fragment = texture(_BaseMap, at); }  // between the pixels, all four count alike
#endif
