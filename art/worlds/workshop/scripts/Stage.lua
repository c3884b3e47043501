local say, button = require("Corners").Open("Stage")

button("Hello", function() say("hello") end)
