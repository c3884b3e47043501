// The corners of a picture that lies where its object does. What names this file adds what is between them.
SHARED vec2 at;
#ifdef VERTEX
void main() {
  gl_Position = _ViewProjection * _ObjectToWorld * vec4(position, 1.0);
  at = uv;
}
#endif
