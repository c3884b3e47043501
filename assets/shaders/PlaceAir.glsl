// The same, seen through: halos of lamps, pools of light on the ground.
#pragma cull back
#pragma blend alpha
#pragma depth test
#pragma source Painted
