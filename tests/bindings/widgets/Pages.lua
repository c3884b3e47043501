local check = require("../check")
local Same = check.Same

local function Cell()
  local cell = UIView.new()
  cell.style.height = 50
  return cell
end

-- A list in a frame of its own, whose pages come from `fetch`
local function List(fetch)
  local list, cells = UICollection.new(), UICollectionCells.new()
  list.style.position = Position.Absolute
  list.style.width, list.style.height = 200, 300
  cells:SetLayout(UICollectionStackLayout.new(50))
  local provider = UICollectionDelegateAsyncProvider.new(Cell, fetch)
  cells.provider = provider
  list:Add(UICollectionSection.new(cells))
  list:InitializeSections()
  UI.hud:Add(list)
  return list, cells, provider
end
local function Page(request, count)
  local page = {}
  for i = 1, count do page[i] = request.resultOffset + i end
  request:CompleteRequest(page)
end

-- 20, 20 and none: each comes when the end of the one before is seen
local sizes, offsets = { 20, 20, 0 }, {}
local list, cells, provider = List(function(request)
  offsets[#offsets + 1] = request.resultOffset
  Page(request, table.remove(sizes, 1) or 0)
end)

-- One that never answers: nothing else is asked until it is refreshed, and what it says then is too late
local held = {}
local waiting, waitingCells, silent = List(function(request) held[#held + 1] = request end)

local function Steps(steps)
  print("waits")
  local frame = 0
  function Tick()
    frame = frame + 1
    if frame % 8 == 0 and steps[frame / 8] then steps[frame / 8]() end
    if frame == 8 * #steps then print("done") end
  end
end
Steps {
  function()
    Same(cells.cellCount, 20)
    list:ScrollToEnd()
  end,
  function()
    Same(cells.cellCount, 40)
    list:ScrollToEnd()
  end,
  function()
    Same(table.concat(offsets, " "), "0 20 40")
    provider:Fetch()
    provider:Fetch(true)  -- none is left
    Same(#held, 1)
    silent:Fetch()
    silent:Fetch(true)
  end,
  function()
    Same(#offsets, 3)
    Same(#held, 1)
    sizes = { 5, 0 }
    provider:Refresh()
    silent:Refresh()
  end,
  function()
    Same(cells.cellCount, 5)
    Same(#held, 2)
    Same(held[1].isCancelled, true)
    Page(held[1], 7)
    Page(held[2], 3)
    held[2]:CompleteRequest({ "again" })
  end,
  function() Same(waitingCells.cellCount, 3) end,
}
