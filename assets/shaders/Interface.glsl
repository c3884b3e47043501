#pragma blend alpha
#pragma depth none
#pragma keyword TEXTURED
#pragma keyword CLIPPED

SHARED vec4 tint;
#ifdef TEXTURED
SHARED vec2 at;
#endif

#ifdef VERTEX
in vec4 color;
uniform mat3x2 _Transform;  // from the mesh to the target's -1..1
uniform vec4 _Tint;

void main() {
  gl_Position = vec4(_Transform * vec3(position.xy, 1.0), 0.0, 1.0);
  tint = Premultiply(color * _Tint);
#ifdef TEXTURED
  at = uv;
#endif
}
#else

#ifdef TEXTURED
uniform sampler2D _Texture;
uniform float _TexturePremultiplied;
#endif

#ifdef CLIPPED
const int MaxClips = 8;
uniform int _ClipCount;
uniform mat3x2 _Clips[MaxClips];  // from pixels to a box around the origin, y down, still in pixels
uniform vec2 _ClipSizes[MaxClips];  // half of the box
uniform vec4 _ClipRadii[MaxClips];  // from the top left, clockwise

float Coverage(int i) {
  vec2 p = _Clips[i] * vec3(gl_FragCoord.xy, 1.0);
  vec2 sides = p.y < 0.0 ? _ClipRadii[i].xy : _ClipRadii[i].wz;
  float radius = p.x < 0.0 ? sides.x : sides.y;
  vec2 q = abs(p) - _ClipSizes[i] + radius;
  return clamp(0.5 + radius - min(max(q.x, q.y), 0.0) - length(max(q, 0.0)), 0.0, 1.0);
}
#endif

void main() {
  fragment = tint;
#ifdef TEXTURED
  fragment *= Premultiply(texture(_Texture, at), _TexturePremultiplied);
#endif
#ifdef CLIPPED
  for (int i = 0; i < _ClipCount; ++i) fragment *= Coverage(i);
#endif
}
#endif
