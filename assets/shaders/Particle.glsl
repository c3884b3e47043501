// Small pictures that look at the viewer wherever they are.
#pragma blend alpha
#pragma depth test
#pragma default _BaseColor 1 1 1 1
#pragma source Flake
