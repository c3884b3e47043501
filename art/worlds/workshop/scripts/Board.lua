local say, button = require("Corners").Open("Board")

button("Hello", function() say("hello") end)
