// Flat pictures that make a room. They are drawn from far to near, so they need no depth. What is selected shines up
// again and again.
#pragma blend alpha
#pragma depth none
#pragma keyword SELECTED
#pragma default _BaseColor 1 1 1 1

SHARED vec2 at;
#ifdef VERTEX
void main() {
  gl_Position = _ViewProjection * _ObjectToWorld * vec4(position, 1.0);
  at = uv;
}
#else
uniform sampler2D _BaseMap;
uniform float _BaseMapPremultiplied;

#ifdef SELECTED
uniform vec4 _BaseColor;
uniform float _StartTime;  // in seconds, as the next one
uniform float _Time;

void main() {
  fragment = Premultiply(texture(_BaseMap, at), _BaseMapPremultiplied);
  float light = 0.3 - 0.2 * cos((_Time - _StartTime) * 4.0);
  fragment.rgb = mix(fragment.rgb, _BaseColor.rgb * fragment.a, light);
}
#else
void main() { fragment = Premultiply(texture(_BaseMap, at), _BaseMapPremultiplied); }
#endif
#endif
