"""Draws moments of people with the tools of art/avatar, for comparison: draw.py FOLDER LOOK:MOVEMENT:SECONDS:SIDE ...
Each becomes FOLDER/LOOK:MOVEMENT:SECONDS:SIDE.svg. With CHARACTER=pets/cat the look is "usual",
in the first colours."""
import importlib.machinery
import os
import sys
art = os.path.join(os.path.dirname(os.path.abspath(__file__)), '../../art/avatar')
sys.dont_write_bytecode = True
sys.path.insert(0, art)
draw = importlib.machinery.SourceFileLoader('draw', os.path.join(art, 'draw')).load_module()
for name in sys.argv[2:]:
    look, movement, seconds, side = name.split(':')
    if look == 'usual':
        worn, size = draw.outfit([]), None
        colours = {piece.type: 0 for piece in worn}
    else:
        worn, colours, size, _ = draw.look(look)
    person = draw.person(worn, colours, side, movement, float(seconds), size)
    with open(os.path.join(sys.argv[1], name + '.svg'), 'w') as file:
        file.write('<svg xmlns="http://www.w3.org/2000/svg" viewBox="-110 -310 220 330">%s</svg>' % person)
