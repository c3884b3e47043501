local say, button = require("Corners").Open("Tree")

button("Hello", function() say("hello") end)
