local say, button = require("Corners").Open("Easel")

button("Hello", function() say("hello") end)
