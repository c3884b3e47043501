// The outline of a picture, filled from top to bottom: items that are still a secret.
#pragma depth none
#pragma default _TopColor 1 1 1 1
#pragma default _BottomColor 1 1 1 1

#pragma source Flat
#ifndef VERTEX
uniform sampler2D _BaseMap;
uniform vec4 _TopColor;
uniform vec4 _BottomColor;

void main() { fragment = Premultiply(mix(_BottomColor, _TopColor, at.y)) * texture(_BaseMap, at).a; }
#endif
