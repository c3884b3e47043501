// The same, behind everything: later things lie over earlier ones, and there is no fog before them.
#pragma cull back
#pragma blend alpha
#pragma depth none
#define SKY
#pragma source Painted
