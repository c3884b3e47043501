// A tile of the floor that is meant: a square from -1 to 1, brighter at its edge.
#pragma blend alpha
#pragma depth test
#pragma default _BaseColor 0.318 1.0 0.647 1.0

#pragma source Flat
#ifndef VERTEX
uniform vec4 _BaseColor;

void main() {
  vec2 corner = max(abs(at) - 0.78, 0.0);
  float way = length(corner) / 0.22;
  float inside = clamp((1.0 - way) / fwidth(way) + 0.5, 0.0, 1.0);
  float edge = smoothstep(0.78, 0.86, max(abs(at.x), abs(at.y)));
  fragment = Premultiply(_BaseColor) * inside * mix(0.35, 0.9, edge);
}
#endif
