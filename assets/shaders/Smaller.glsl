// A picture at half its size: the mean of four pixels.
#pragma depth none

#pragma source Flat
#ifndef VERTEX
uniform sampler2D _BaseMap;

void main() { fragment = texture(_BaseMap, at); }  // between the pixels, all four count alike
#endif
