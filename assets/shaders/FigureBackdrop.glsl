// What is behind figures in a scene of their own: a picture in the middle, and a colour that goes on around it. A new
// one fades in over the last.
#pragma depth none
#pragma default _BaseColor 1 1 1 1
#pragma default _LastColor 1 1 1 1
#pragma default _Fade 1

#pragma source Flat
#ifndef VERTEX
uniform sampler2D _BaseMap;
uniform vec4 _BaseColor;
uniform vec4 _Around;
uniform sampler2D _LastMap;
uniform vec4 _LastColor;
uniform vec4 _LastAround;
uniform float _Fade;

vec3 Paint(sampler2D picture, vec4 tint, vec4 around) {
  vec3 color = texture(picture, clamp(at, 0.0, 1.0)).rgb * tint.rgb;
  return clamp(at, 0.0, 1.0) == at ? color : around.rgb;
}

void main() {
  vec3 color = Paint(_BaseMap, _BaseColor, _Around);
  fragment = vec4(mix(Paint(_LastMap, _LastColor, _LastAround), color, _Fade), 1.0);
}
#endif
