local say, button = require("Corners").Open("Fair")

button("Hello", function() say("hello") end)
