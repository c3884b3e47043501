-- Furnishes the square with what one owns. The picker knows what that is and says what one wants; whatever follows
-- happens here. Everybody furnishes a square of their own: others see theirs.
-- Elements of the view, `free` is what the picker leaves; what knows the town's furniture; the lit tile
local picker, free, note, words, guide, tile = ...

local spot = Object.Instantiate(tile)  -- under the piece that is meant
local walk, follow = _gameObject:GetComponent("Walk"), _gameObject:GetComponent("Follow")
local clock = require("Clock")
local across, up = 0.7071, 0.3351  -- from tile to tile in the pictures, which were drawn from one corner

-- A piece: {item, x, z, side}; once it can be seen also `card`, its node, and `sheets`, the pictures on it.
local pieces, chosen, carried = {}, nil, nil
local moved  -- a piece under a finger, and where it stood
local done, undone = {}, {}  -- steps, each with a way there and one back
local isReserved = false     -- the picker knows what stands here
local me

-- Why something can't be done. The client's own notices only confirm.
local noted
local function explain(key)
  if noted then noted:Stop(false) end
  words:SetKey(key)
  note:SetDisplay(true)
  noted = Tween.Wait(4):OnStop(function() note:SetDisplay(false) end):Play()
end

-- ---- How it looks: flat pictures, as everything in town

local day, night = Color.white, Color.new(0.8, 0.7, 0.9)
local papers = {}  -- texture -> material
local function paper(texture)
  if not papers[texture] then
    local plain = GameObject.new("Paper", {SpriteRenderer}):GetComponent(SpriteRenderer)
    plain.sprite = Sprite.Create(Texture2D.whiteTexture, Rect.new(0, 0, 1, 1), Vector2.zero)
    papers[texture] = plain.material
    papers[texture].mainTexture = texture
    papers[texture].color = Color.Lerp(day, night, math.abs(clock.Hour() - 13.5) - 6.5)
    Object.Destroy(plain.gameObject)
  end
  return papers[texture]
end

local function stateOf(piece)
  local kind = guide:GetFurniture(piece.item.id)
  for _, state in ipairs(kind and kind.states or {}) do
    if state.name == "default" and state.direction == piece.side then return state end
  end
end

local function hide(piece)
  if piece.card then Object.Destroy(piece.card) end
  piece.card, piece.sheets = nil, nil
end

local function show(piece)
  hide(piece)
  local state = stateOf(piece)
  if not state then return end
  local card = GameObject.new("Piece", {BoxCollider})
  local flat = GameObject.new("Flat")  -- the pictures face whoever looks along this
  local isMirrored = piece.side == 1 or piece.side == 2
  piece.card, piece.sheets = card, {}
  -- The pictures begin at the near corner of what the piece covers; here it stands around its middle.
  local width, depth = state.bounds.x, state.bounds.z
  local middle, front = (width - depth) / 2 * across, -(width + depth) / 2 * across
  local size = Bounds.new(Vector3.new(0, 0.5, front), Vector3.zero)
  for i, part in ipairs(state.parts) do
    local texture = guide:GetTextureForPart(part)
    if texture then
      local sheet = GameObject.new("Sheet", {MeshFilter, MeshRenderer})
      local mesh = guide:CreateMeshForPart(part, flat.transform, isMirrored, Vector2.new(texture.width, texture.height), 0)
      local x, z = part.position.x, part.position.z
      if isMirrored then x, z = z, x end
      sheet.transform:SetParent(card.transform, false)
      sheet.transform.localPosition = Vector3.new((x - z) * across - middle, (x + z) * up, front - 0.001 * i)
      sheet.transform.localScale = Vector3.new(1, 1, 0.001)
      sheet:GetComponent(MeshFilter).mesh = mesh
      sheet:GetComponent(MeshRenderer).sharedMaterial = paper(texture)
      for _, corner in ipairs(mesh.vertices) do size:Encapsulate(corner + sheet.transform.localPosition) end
      piece.sheets[i] = {place = sheet.transform, corners = mesh.vertices, uv = mesh.uv, mask = guide:GetHitMask(part)}
    end
  end
  Object.Destroy(flat)
  local box = card:GetComponent(BoxCollider)
  box.center, box.size = Vector3.new(size.center.x, size.center.y, front), Vector3.new(size.size.x, size.size.y, 0.05)
  card.transform.position = Vector3.new(piece.x, 0, piece.z)
end

-- Pictures come in their own time: first what kinds there are, then one texture with all that is needed of them.
guide.loaded = function(kinds)
  local parts = {}
  for _, kind in ipairs(kinds) do
    for _, state in ipairs(kind.states) do
      for _, part in ipairs(state.parts) do parts[#parts + 1] = part end
    end
  end
  guide:RebuildAtlases(parts, true)
end
guide.atlastUpdated = function()
  local function complete(piece)  -- one that was put down before its pictures came has a card without any
    if not piece.card or #piece.sheets == 0 then show(piece) end
  end
  for _, piece in ipairs(pieces) do complete(piece) end
  if carried then complete(carried) end
end

-- Upright, the picker also covers the ground before one: what is chosen there is raised above it, with all around it, for
-- as long as something is chosen.
local raised = 0
local function raise()
  if moved or not follow.isStill then return end
  if not chosen then
    raised = 0
    return
  end
  local camera = scene.mainCamera
  local foot = camera:WorldToScreenPoint(Vector3.new(chosen.x, 0, chosen.z)).y / Screen.height + camera.lensShift.y
  local low = 1 - free.layout.yMax / view.layout.height
  raised = math.max(0, low + 0.13 - foot, math.min(raised, 0.8 - foot))
end

function LateTick()
  local isUpright = Screen.width < Screen.height
  if view.layout.width > 0 then  -- and no page lies over all this
    if isUpright and walk.rests and not carried then raise() else raised = 0 end
    follow.shift = Vector2.new(walk.rests and free.layout.center.x / view.layout.width - 0.5 or 0, raised)
  end
  follow.lean = walk.rests and isUpright and 12 or 0  -- the picker covers one's feet
  follow.ignores = walk.rests and "Piece" or nil  -- or the camera would leave what one puts down before oneself
  local turn = Vector3.new(0, scene.mainCamera.transform.eulerAngles.y, 0)
  for _, piece in ipairs(pieces) do
    if piece.card then piece.card.transform.eulerAngles = turn end
  end
  if carried and carried.card then
    carried.card.transform.eulerAngles = turn
    carried.card:SetActive(carried.isOver == true)
  end
  spot:SetActive(chosen ~= nil)
  if chosen then spot.transform.position = Vector3.new(chosen.x, 0, chosen.z) end
end

-- ---- What stands here

local function find(piece)
  for i, other in ipairs(pieces) do
    if other == piece then return i end
  end
end

local function isTaken(x, z, room)
  for _, other in ipairs(pieces) do
    if math.max(math.abs(other.x - x), math.abs(other.z - z)) < (room or 0.5) then return true end
  end
end

local function put(piece)
  pieces[#pieces + 1] = piece
  picker:ReserveItem(piece.item)
  guide:LoadFurniture(piece.item.id)
  show(piece)
end

local function take(piece)
  table.remove(pieces, find(piece))
  picker:ReturnItem(piece.item)
  hide(piece)
end

local choose

local function update()
  picker:SetUndoEnabled(#done > 0)
  picker:SetRedoEnabled(#undone > 0)
  picker:SetSaveEnabled(#done > 0)
  if chosen and not find(chosen) then choose(nil) end
end

local function step(there, back)
  there()
  done[#done + 1], undone = {there = there, back = back}, {}
  update()
end

local function turn(piece, by)
  piece.side = (piece.side + by) % 4
  show(piece)
end

local function move(piece, x, z)
  piece.x, piece.z = x, z
  show(piece)
end

function choose(piece)
  chosen = piece
  if not piece then return picker:HideToolbar() end
  local tools = picker:ShowToolbar(piece.item.id, true, false, false, false, false, false, 0, 0, 0, false, "")
  tools.rotatePressed = function() step(function() turn(piece, 1) end, function() turn(piece, -1) end) end
  tools.removePressed = function() step(function() take(piece) end, function() put(piece) end) end
end

-- ---- Where a finger points

-- The ground below it, in half tiles; nothing where it is a wall or the sea. People and pieces are in nobody's way: a
-- tall one that is carried would hide where it goes.
local function ground(position)
  for _, hit in ipairs(Physics.RaycastAll(scene.mainCamera:ScreenPointToRay(position))) do
    if hit.collider.gameObject.name ~= "Piece" and not hit.collider:GetComponentInParent(Character) then
      if hit.normal.y < 0.9 or math.abs(hit.point.y) > 0.2 then return end
      return Vector3.new(math.floor(hit.point.x * 2 + 0.5) / 2, 0, math.floor(hit.point.z * 2 + 0.5) / 2)
    end
  end
end

-- Lying, the picker stays there while one carries something: what lay behind it would be lost. So would be what one
-- sees only as long as the picture is raised.
local function isFree(position)
  local x = position.x / Screen.width * view.layout.width
  local isBeside = x >= free.layout.xMin and x <= free.layout.xMax
  return isBeside and position.y / Screen.height + scene.mainCamera.lensShift.y >= 0
end

local function isStoodOn(place)
  for _, player in ipairs(scene.players) do
    local feet = player.character and player.character.transform.position
    if feet and math.max(math.abs(feet.x - place.x), math.abs(feet.z - place.z)) < 1 then return true end
  end
end

-- The ground nearest to one's feet that has so much room, around the middle of what one sees
local function freeGround(middle, room)
  local width, height = math.min(middle.x, Screen.width - middle.x), Screen.height - middle.y
  local feet = scene.mainCamera:WorldToScreenPoint(me.character.transform.position)
  local function within(at, center, size) return math.max(center - 0.8 * size, math.min(at, center + 0.8 * size)) end
  local left, low = within(feet.x, middle.x, width), within(feet.y, middle.y, height)
  local function part(i) return (i % 2 == 0 and i or -i - 1) / 18 end  -- to both sides, farther and farther
  for row = 0, 16 do  -- beside each other, pieces don't hide each other
    for column = 0, 16 do
      local x, y = left + part(column) * width, low + part(row) * height
      local isSeen = math.abs(x - middle.x) < width and math.abs(y - middle.y) < height
      local place = isSeen and ground(Vector2.new(x, y))
      if place and not isStoodOn(place) and not isTaken(place.x, place.z, room) then return place end
    end
  end
end

-- Whether there is anything of the picture, or only air beside it
local function touches(piece, point)
  for _, sheet in pairs(piece.sheets or {}) do
    local at, low, high = sheet.place:InverseTransformPoint(point), sheet.corners[1], sheet.corners[3]
    local u, v = (at.x - low.x) / (high.x - low.x), (at.y - low.y) / (high.y - low.y)
    if sheet.mask and u >= 0 and u <= 1 and v >= 0 and v <= 1 then
      local from, to = sheet.uv[1], sheet.uv[3]
      if sheet.mask:IsHitUV(from.x + (to.x - from.x) * u, from.y + (to.y - from.y) * v, 0.05) then return true end
    end
  end
end

-- The first piece there. Beside the picture of one that stands before it, a finger goes on to the next.
local function under(position)
  for _, hit in ipairs(Physics.RaycastAll(scene.mainCamera:ScreenPointToRay(position))) do
    local thing = hit.collider.gameObject
    if thing.name ~= "Piece" then return end
    for _, piece in ipairs(pieces) do
      if piece.card == thing and touches(piece, hit.point) then return piece end
    end
  end
end

Input.Tapped:Connect(function(tap)
  if walk.rests then choose(under(tap.position)) end
end)

-- A finger that begins on a piece moves that, otherwise the camera.
local function drop()
  local drag = moved
  moved, follow.holds = nil, false
  if drag then picker:ShowUI() end
  if not drag or not find(drag.piece) then return end
  local piece, x, z = drag.piece, drag.piece.x, drag.piece.z
  if x == drag.x and z == drag.z then return end
  step(function() move(piece, x, z) end, function() move(piece, drag.x, drag.z) end)
end
local function pull(drag)
  local foot = moved and not drag.isPinching and drag.position + moved.offset
  local place = foot and isFree(foot) and ground(foot)
  if not place then return end
  moved.piece.x, moved.piece.z = place.x, place.z
  if moved.piece.card then moved.piece.card.transform.position = place end
end
local middle, way  -- of two fingers, and from the first one to the other
Input.PinchOrDragBegan:Connect(function(drag)
  middle = nil
  local piece = walk.rests and not drag.isPinching and under(drag.startPosition)
  if not piece then return end
  choose(piece)
  local foot = scene.mainCamera:WorldToScreenPoint(Vector3.new(piece.x, 0, piece.z))
  local offset = Vector2.new(foot.x, foot.y) - drag.startPosition  -- wherever it is taken, that stays under the finger
  moved, follow.holds = {piece = piece, x = piece.x, z = piece.z, offset = offset}, true
  picker:HideUI()
  pull(drag)  -- a quick finger is there already
end)
Input.PinchOrDragChanged:Connect(function(drag)
  local isOther = middle and not drag.isPinching and Vector2.Dot(drag.position - middle, way) > 0
  if isOther then drop() end
  middle, way = drag.isPinching and drag.position, drag.direction
  pull(drag)
end)
Input.PinchOrDragEnded:Connect(drop)

-- ---- What one pulls out of the picker

picker.beginDragItem = function(item)
  if item.characterOutfit then return explain("pets_decide") end
  choose(nil)
  picker:HideUI()
  carried = {item = item, x = 0, z = 0, side = 0}
  guide:LoadFurniture(item.id)
  show(carried)
end
local function carry(drag)
  if not carried then return end
  local isHere = isFree(drag.position)
  local place = isHere and ground(drag.position)
  carried.isOver = isHere and (carried.isOver or place ~= nil)
  if not place then return end
  carried.x, carried.z = place.x, place.z
  if carried.card then carried.card.transform.position = place end
end
picker.continueDragItem = carry
picker.endDragItem = function(drop)
  picker:ShowUI()
  carry(drop)  -- a quick hand is farther by now
  local piece = carried
  carried = nil
  if not piece then return end
  hide(piece)
  if drop.cancelled then return end
  if drop.position == drop.startPosition then  -- it was tapped, and lands near who did that
    local place = freeGround(drop.position, 1.5) or freeGround(drop.position, 0.5)
    if not place then return explain("no_place") end
    piece.x, piece.z = place.x, place.z
  elseif not piece.isOver then
    return
  end
  while isTaken(piece.x, piece.z) do piece.x = piece.x + 0.5 end  -- two in one place would look like one
  step(function() put(piece) end, function() take(piece) end)
  choose(piece)
end

-- ---- Coming and going

local function remember()
  local lines = {}
  for _, piece in ipairs(pieces) do
    local item = piece.item
    lines[#lines + 1] = table.concat({item.id, item.isAccountBound and 1 or 0, item.stackId or "", piece.x, piece.z, piece.side}, ",")
  end
  PlayerPrefs.SetString("square", table.concat(lines, "\n"))
end

local function recall()
  for id, bound, stack, x, z, side in PlayerPrefs.GetString("square"):gmatch("([^,\n]*),([^,]*),([^,]*),([^,]*),([^,]*),([^,\n]*)") do
    local item = stack == "" and RoomAssetItem.new(id, bound == "1") or RoomAssetItem.new(id, bound == "1", stack, 1)
    pieces[#pieces + 1] = {item = item, x = tonumber(x), z = tonumber(z), side = tonumber(side)}
    guide:LoadFurniture(id)
  end
end

local function close()
  drop()
  choose(nil)
  carried, done, undone = nil, {}, {}
  note:SetDisplay(false)
  picker:SetDisplay(false)
  UI.aboveChat:SetDisplay(true)
  UI:ShowWorldControls()
  walk.rests = false
end

local function open()
  if walk.rests then return end
  walk.rests = true
  UI:HideWorldControls()
  UI.aboveChat:SetDisplay(false)
  picker:SetDisplay(true)
  picker:SetCanModifyBackdrops(false)
  -- What stands here is still one's own: so it isn't in the picker a second time.
  for _, piece in ipairs(isReserved and {} or pieces) do picker:ReserveItem(piece.item) end
  isReserved = true
  update()
end

picker.undoPressed = function()
  local last = table.remove(done)
  if not last then return end
  last.back()
  undone[#undone + 1] = last
  update()
end
picker.redoPressed = function()
  local next = table.remove(undone)
  if not next then return end
  next.there()
  done[#done + 1] = next
  update()
end
local function keep()
  remember()
  picker:CommitPendingReservations()
  isReserved = false
  close()
  UI:ShowConfirmationToast(tostring(Strings.square_kept))
end
picker.savePressed = keep
local function leave()  -- what wasn't saved goes back to where it was
  while #done > 0 do table.remove(done).back() end
  close()
end
local function ask()
  drop()
  if #done == 0 then
    leave()
    return true
  end
  local function answer(kind, key, press) return UIGenericMenuButton.new(kind, tostring(Strings[key]), press, "", false) end
  UI:OpenDialog({answer("Primary", "save_changes", keep), answer("Destructive", "leave_without_saving", leave),
                 answer("GrayTransparent", "cancel", function() end)}, tostring(Strings.save_changes_prompt), "", "Alert")
  return true
end
picker.exitPressed = ask
picker:RegisterBackCallback(ask)

picker:SetDisplay(false)
local button, icon = VisualElement.new(), VisualElement.new()
button.name = "furnish"
button:AddToClassList("ink-button")
icon:AddToClassList("icon")
icon:AddToClassList("icon-inventory-furniture")
button:Add(icon)
button:RegisterPressCallback(open)
UI:AddWorldTopButton(button, 0)
function Destroy() button:RemoveFromHierarchy() end  -- it is about this square alone

scene.PlayerJoined:Connect(function(_, player)
  if not player.isLocal then return end
  me = player
  recall()
end)
