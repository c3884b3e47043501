// One frame of an animated picture.
#pragma depth none

SHARED vec2 at;
#ifdef VERTEX
void main() {
  gl_Position = _ViewProjection * _ObjectToWorld * vec4(position, 1.0);
  at = uv;
}
#else
uniform sampler2DArray _Frames;
uniform int _Frame;

void main() { fragment = Premultiply(texture(_Frames, vec3(at, _Frame))); }
#endif
