local held, wrong = require("../../../art/worlds/harbour/scripts/Checks").Result()
if #wrong > 0 or held < 300 then error(held .. " hold\n" .. table.concat(wrong, "\n")) end
