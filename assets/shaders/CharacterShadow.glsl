// Where people and pets stand on the floor: a circle in the square from -1 to 1.
#pragma blend alpha
#pragma depth test
#pragma default _BaseColor 0.227 0.063 0.251 0.24

#pragma source Flat
#ifndef VERTEX
uniform vec4 _BaseColor;

void main() {
  float way = length(at);
  fragment = Premultiply(_BaseColor) * clamp((1.0 - way) / fwidth(way) + 0.5, 0.0, 1.0);
}
#endif
