local say, button = require("Corners").Open("Wall")

button("Hello", function() say("hello") end)
