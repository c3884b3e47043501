// Flat pictures that make a room. They are drawn from far to near, so they need no depth. What is selected shines up
// again and again.
#pragma blend alpha
#pragma depth none
#pragma keyword SELECTED
#pragma default _BaseColor 1 1 1 1

#pragma source Flat
#ifndef VERTEX
uniform sampler2D _BaseMap;
uniform float _BaseMapPremultiplied;

vec4 Paint() {
  const float sharper = -0.5;  // than usual, when it is drawn small
  return Premultiply(texture(_BaseMap, at, sharper), _BaseMapPremultiplied);
}

#ifdef SELECTED
uniform vec4 _BaseColor;
uniform float _StartTime;  // in seconds, as the next one
uniform float _Time;

void main() {
  fragment = Paint();
  float light = 0.3 - 0.2 * cos((_Time - _StartTime) * 4.0);
  fragment.rgb = mix(fragment.rgb, _BaseColor.rgb * fragment.a, light);
  fragment *= _BaseColor.a;
}
#else
void main() { fragment = Paint(); }
#endif
#endif
