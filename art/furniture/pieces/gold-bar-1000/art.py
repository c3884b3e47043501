from iso import *

def art(state, back):
    """two lie, one lies on both"""
    return shadow(.18, .14, .82, .86, .06) + ingot(.22, .52, 0) + ingot(.22, .18, 0) + ingot(.22, .35, .13)

def ingot(a, b, h):
    s = extrude([(b, h), (b + .055, h + .13), (b + .245, h + .13), (b + .3, h)], a, a + .56, 'gold')
    top = Plane((a, b + .055, h + .13), (a + .56, b + .055, h + .13), (a, b + .245, h + .13))
    return s + fill(rect(24, 24, 52, 52, 12), 'gold.base', top, edge='gold.shade', w=1.2) + line(open_curve('9,14 9,86'), 'cream.light', 2.2, top)
