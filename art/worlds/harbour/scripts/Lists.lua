-- Lists of any length: only what one sees of them exists.

local function list(content, layout, provider)
  local list, cells = UICollection.new(), UICollectionCells.new()
  list:AddToClassList("list")
  cells:SetLayout(layout)
  cells.provider = provider
  list:Add(UICollectionSection.new(cells))
  list:InitializeSections()
  content:Add(list)
  return cells
end
local function cell(class, words)
  local cell = UIView.new()
  cell:AddToClassList(class)
  cell:Add(UILabel.PreLocalized(words))
  return cell
end
-- Pages come when the end of the last one is seen, and all of them anew when somebody asks again.
local function pages(content, layout, make, fetch)
  local provider = UICollectionDelegateAsyncProvider.new(make, fetch)
  local again = UILocalizedButton.new("again")
  again:RegisterPressCallback(function() provider:Refresh() end)
  list(content, layout, provider)
  content:Add(again)
end

-- 200 in a grid or below each other, all known at once
function Shells(content)
  list(content, UICollectionGridLayout.new(8, 4), UICollectionDelegateProvider.new(function(index)
    return cell("list__shell", tostring(index + 1))
  end)):AddCells(200)
end
function Stairs(content)
  list(content, UICollectionStackLayout.new(52), UICollectionDelegateProvider.new(function(index)
    return cell("list__line", Strings.stair:Format(tostring(index + 1)))
  end)):AddCells(200)
end

-- 40 below each other, which come in pages of 20. The last one is empty: there is no more.
function Tides(content)
  pages(content, UICollectionStackLayout.new(52),
    function(_, hours) return cell("list__line", Strings.high_tide:Format(tostring(hours))) end,
    function(request)
      local page = {}
      for i = 1, request.resultOffset < 40 and 20 or 0 do page[i] = (request.resultOffset + i) * 12 end
      Tween.Wait(0.5):OnStop(function() request:CompleteRequest(page) end):Play()
    end)
end

-- One answer, and it takes its time
function Bottles(content)
  pages(content, UICollectionStackLayout.new(52),
    function(_, words) return cell("list__line", words) end,
    function(request)
      if request.resultOffset > 0 then return request:CompleteRequest({}) end
      Tween.Wait(9):OnStop(function() request:CompleteRequest({tostring(Strings.hello)}) end):Play()
    end)
end
