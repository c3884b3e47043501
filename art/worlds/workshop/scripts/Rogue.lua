local say, button = require("Corners").Open("Rogue")

button("Hello", function() say("hello") end)
