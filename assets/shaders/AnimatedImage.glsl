// One frame of an animated picture.
#pragma depth none

#pragma source Flat
#ifndef VERTEX
uniform sampler2DArray _Frames;
uniform int _Frame;

void main() { fragment = Premultiply(texture(_Frames, vec3(at, _Frame))); }
#endif
