local check = require("../check")
local Same, Near, Fails = check.Same, check.Near, check.Fails

local function Cell()
  local cell = UIView.new()
  cell.style.height = 50
  return cell
end

-- A list of rows that a function makes
local list = UICollection.new()
list.style.position = Position.Absolute
list.style.width, list.style.height = 200, 300
local cells = UICollectionCells.new()
Same(cells.hasLayout, false)
Fails("NullReferenceException", cells.AddCell, cells)
cells:SetLayout(UICollectionStackLayout.new(50))
local bound = {}
cells.provider = UICollectionDelegateProvider.new(Cell, function(cell, index) bound[index] = cell end)
list:Add(UICollectionSection.new(cells))
-- The heading of one without entries stays.
local empty, heading, none = UICollectionSection.new(), UIView.new(), UICollectionCells.new()
heading.style.height = 30
none:SetLayout(UICollectionStackLayout.new(50))
empty:Add(heading)
empty:Add(none)
list:Add(empty)
list:InitializeSections()
UI.hud:Add(list)
cells:AddCells(20)
cells:AddCells(1000000000)

cells:Select(3)
cells:Select(5, true)
Same(cells.selectionCount, 2)
Same(cells:SelectionIndexOf(5), 1)
Same(cells:SelectionIndexOf(9), -1)
Same(cells:IsSelected(3), true)
cells:Deselect(3)
Same(cells:IsSelected(3), false)

-- One that asks for its pages
local paged = UICollection.new()
paged.style.position = Position.Absolute
paged.style.width, paged.style.height = 200, 300
local pagedCells, grid = UICollectionCells.new(), UICollectionGridLayout.new(4, 2)
pagedCells:SetLayout(grid)
local asked, given = {}, {}
local provider = UICollectionDelegateAsyncProvider.new(function(index, value)
  given[index] = value
  return Cell()
end, function(request)
  asked[#asked + 1] = request.resultOffset
  request:CompleteRequest(#asked == 1 and { { name = "first" }, "second", 3 } or {})
end)
Fails("NullReferenceException", provider.Fetch, provider)
pagedCells.provider = provider
paged:Add(UICollectionSection.new(pagedCells))
paged:InitializeSections()
UI.hud:Add(paged)

print("waits")
local frames = 0
function Tick()
  frames = frames + 1
  if frames == 25 then  -- whoever hears that a row goes takes away all
    UIView.displayEnd = function()
      UIView.displayEnd = nil
      cells:RemoveAllCells()
      cells:Dispose()
    end
    list:PerformUpdates(function() cells:RemoveCells(0, 14) end)
    Same(cells.hasLayout, false)
    print("done")
  end
  if frames ~= 20 then return end
  Same(cells.cellCount, 20)
  Near(empty.layout.height, 30)
  Same(bound[0] ~= nil, true)
  Same(cells:IndexOf(bound[1]), 1)
  Same(cells:GetVisibleCell(1) == bound[1], true)
  local told = 0
  cells:EnumerateVisibleCells(function(cell, index, selected)
    told = told + 1
    return told < 3
  end)
  Same(told, 3)
  cells:ScrollTo(15)
  list:PerformUpdates(function() cells:RemoveCells(0, 5) end)
  Same(cells.cellCount, 15)
  -- In order: the new one is the third, and goes with the one before it.
  list:PerformUpdates(function()
    cells:Select(2)
    cells:InsertCell(2)
    Same(cells.cellCount, 16)
    cells:RemoveCells(1, 2)
  end)
  Same(cells.cellCount, 14)
  Same(cells.selection[1], 1)
  Same(pagedCells.cellCount, 3)
  Same(asked[1], 0)
  Same(given[0].name, "first")
  Same(given[1], "second")
  Same(given[2], 3)
  grid:EnforceColumnCount(2147483647)
  Same(grid:Update(0, 300) > 0, true)
end

-- Scrolling
local scroll = UIScrollView.new()
Same(scroll.isScrolling, false)
Same(UIScrollView.ussScrollView, "scroll-view")
local rate = UIScrollView.scrollDecelerationRate
UIScrollView.scrollDecelerationRate = 0.9
Near(UIScrollView.scrollDecelerationRate, 0.9)
UIScrollView.scrollDecelerationRate = rate
local wheel = UIScrollView.scrollWheelRate
UIScrollView.scrollWheelRate = 0 / 0
Same(UIScrollView.scrollWheelRate, wheel)
Same(scroll.onScrollEnd, nil)
scroll.onScrollEnd = function() end
scroll.onScrollEnd = nil
