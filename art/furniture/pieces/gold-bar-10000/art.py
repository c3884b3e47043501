from iso import *

def art(state, back):
    """three, two, one"""
    s = shadow(.18, .02, .82, .98, .06)
    for row in range(3):
        for place in reversed(range(3 - row)): s += ingot(.22, .04 + .31 * place + .155 * row, .13 * row)
    return s

def ingot(a, b, h):
    s = extrude([(b, h), (b + .055, h + .13), (b + .245, h + .13), (b + .3, h)], a, a + .56, 'gold')
    top = Plane((a, b + .055, h + .13), (a + .56, b + .055, h + .13), (a, b + .245, h + .13))
    return s + fill(rect(24, 24, 52, 52, 12), 'gold.base', top, edge='gold.shade', w=1.2) + line(open_curve('9,14 9,86'), 'cream.light', 2.2, top)
