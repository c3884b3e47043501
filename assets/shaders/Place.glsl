// Things that are painted at their corners, by day and by night. The light lies in the paint.
#pragma cull back
#pragma source Painted
