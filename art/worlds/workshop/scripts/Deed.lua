-- One deed of the rogue's, in a script of its own: whoever takes too long is switched off in the end, and that would be the
-- line at the thumb, whose press it was, with the way to all other corners.
local deed, tell
function Do(what, whenOver) deed, tell = what, whenOver end

function Tick()
  local now = deed
  deed = nil
  if now then
    local worked, message = pcall(now)
    tell(worked and "went_on" or tostring(message):match("[^\n]*"):gsub("^%[.-%]:%d+: ", ""))
  else
    tell("was_stopped")  -- in the frame before
  end
  Object.Destroy(self)
end
