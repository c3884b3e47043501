// Flat pictures with soft edges that stand among others in a scene. They are drawn from far to near and hide what comes
// later behind them, but not where they are nearly transparent.
#pragma blend alpha
#pragma default _BaseColor 1 1 1 1
#pragma default _BaseMapScale 1 1 0 0
#pragma default _Cutoff 0.05

SHARED vec2 at;
#ifdef VERTEX
uniform vec4 _BaseMapScale;  // how often it repeats, and how far it is moved

void main() {
  gl_Position = _ViewProjection * _ObjectToWorld * vec4(position, 1.0);
  at = uv * _BaseMapScale.xy + _BaseMapScale.zw;
}
#else
uniform sampler2D _BaseMap;
uniform float _BaseMapPremultiplied;
uniform vec4 _BaseColor;
uniform float _Cutoff;

void main() {
  fragment = Premultiply(texture(_BaseMap, at), _BaseMapPremultiplied) * Premultiply(_BaseColor);
  if (fragment.a < _Cutoff) discard;
}
#endif
