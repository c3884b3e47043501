local say, button = require("Corners").Open("Yard")

button("Hello", function() say("hello") end)
