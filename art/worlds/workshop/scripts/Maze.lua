local say, button = require("Corners").Open("Maze")

button("Hello", function() say("hello") end)
