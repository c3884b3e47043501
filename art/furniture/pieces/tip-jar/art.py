from iso import *

def art(state, back):
    s = ''.join(leg(a, b, 0, .44, 'oak', 10) for a, b in ((.68, .72), (.26, .62), (.62, .24))) + cyl(.5, .5, .29, .42, .5, 'oak')
    x, y = P(.5, .5, .5); coin = lambda a, b, r=9: fill(oval(x + a, y + b, r, r * .62), 'gold.light', edge='gold.deep', w=1.2)
    glass = curve([(x - 24, y - 3), (x, y + 5), (x + 24, y - 3), (x + 33, y - 22), (x + 33, y - 52), (x + 21, y - 68), (x + 21, y - 77, 1), (x - 21, y - 77, 1), (x - 21, y - 68), (x - 33, y - 52), (x - 33, y - 22)])
    s += fill(glass, 'sky.light', o=.5)
    s += fill(curve([(x - 22, y - 4), (x, y + 3), (x + 22, y - 4), (x + 30, y - 20), (x + 29, y - 38, 1), (x + 8, y - 46), (x - 12, y - 42), (x - 29, y - 34, 1), (x - 30, y - 20)]), 'gold.base', edge='gold.deep', w=1.2)
    for a, b in ((-19, -34), (-4, -42), (13, -44), (23, -36), (4, -36), (-10, -31)): s += coin(a, b)
    # it looks at whoever comes
    s += fill(oval(x - 10, y - 20, 3), 'walnut.deep') + fill(oval(x + 10, y - 20, 3), 'walnut.deep') + line([('M', (x - 7, y - 11)), ('C', (x - 3, y - 6), (x + 3, y - 6), (x + 7, y - 11))], 'walnut.deep', 2.2)
    s += fill(taper([(x - 24, y - 14, 0, 0), (x - 27, y - 36, 0, 6), (x - 19, y - 58, 0, 0)]), '#ffffff', o=.7) + fill(glass, 'sky.base', o=.12, edge='sky.deep', w=LINE)
    s += fill(oval(x, y - 77, 21, 8), 'sky.shade', edge='sky.deep', w=LINE) + fill(oval(x, y - 75, 16, 5), 'sky.deep')
    s += fill(curve([(x - 2, y - 66, 1), (x - 17, y - 73), (x - 17, y - 58), (x + 2, y - 64, 1), (x + 17, y - 58), (x + 17, y - 73)]), 'coral.base', edge='coral.deep', w=1.2) + fill(oval(x, y - 65.5, 4), 'coral.light', edge='coral.deep', w=1.2)
    return s + fill(oval(x + 3, y - 88, 10, 9), 'gold.light', edge='gold.deep', w=LINE) + line(oval(x + 3, y - 88, 6, 5.4), 'gold.shade', 1.4)
