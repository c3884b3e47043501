// The same, shining.
#pragma blend add
#pragma depth test
#pragma default _BaseColor 1 1 1 1
#define LIGHT
#pragma source Flake
