local say, button = require("Corners").Open("Jukebox")

button("Hello", function() say("hello") end)
