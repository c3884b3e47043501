local say, button = require("Corners").Open("Loom")

button("Hello", function() say("hello") end)
