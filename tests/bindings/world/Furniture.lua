local check = require("../check")
local Same, Near, Fails = check.Same, check.Near, check.Fails

-- What somebody owns: pieces, numbered pieces, pets
local chair = RoomAssetItem.new("chair", false)
Same(chair.id, "chair")
Same(chair.amount, 1)
Same(chair.isAccountBound, false)
Same(chair.stackId, "")
Same(chair.characterOutfit, nil)
Same(chair == RoomAssetItem.new("chair", false), true)
Same(chair:Equals(RoomAssetItem.new("chair", true)), false)
Same(chair:Equals(nil), false)
Same(RoomAssetItem.new("chair", false, "stack", 7).stackId, "stack")
Same(RoomAssetItem.new("chair", false, "stack", 0).stackId, "")
local dog = RoomAssetItem.new("dog", true, "rex")
Same(dog.stackId, "rex")
Same(dog.characterOutfit ~= nil, true)

-- What is placed in a world and what comes back from there: one takes the other away
local picker = UIWorldFurniturePicker.new()
local function Pending() return #picker:GetPendingReturns() end
Same(picker:ReserveItem(nil), false)
Same(picker:ReserveItem(dog), true)
Same(picker:IsStackIdPending("rex"), true)
Same(picker:ReturnItem(RoomAssetItem.new("dog", true, "rex")), true)
Same(picker:IsStackIdPending("rex"), false)
Same(Pending(), 0)
picker:ReturnItem(chair)
picker:ReserveItem(RoomAssetItem.new("lamp", false))  -- another thing, though neither has a number
Same(Pending(), 1)
picker:ReserveItem(chair)
Same(Pending(), 0)
picker:ReturnItem(chair)
picker:CommitPendingReservations()
Same(Pending(), 0)
picker.savePressed = function() end
Same(picker.savePressed, nil)
Same(picker.furnitureToolbar, nil)
Same(picker:CanModifyBackdrops(), false)
UIView.BindHierarchy(picker)  -- there is no markup to bind, and a line for each piece of it in the log
Same(picker:ShowPremiumLockedItemsPrompt({}), false)
Fails("not set to an instance", picker.HideUI, picker)  -- it has no markup

-- A flat picture, 192 pixels wide and 96 high, whose lower left corner is where it stands
local room = GameObject.new("Room", {ManagedRoomHandler}):GetComponent(ManagedRoomHandler)
local view = GameObject.new("View")
local function Corner(mesh, i) return mesh.vertices[i] end
local mesh = room:CreateIso2DMesh(view.transform, Rect.new(10, 20, 192, 96), Vector2.new(0, 1), 1, Vector2.new(400, 200))
Same(mesh.vertexCount, 4)
Near(Corner(mesh, 1).x, 0)
Near(Corner(mesh, 3).x, 1.414214)
Near(Corner(mesh, 3).y, 0.707107)
Near(mesh.uv[1].x, 10 / 400)
Near(mesh.uv[1].y, 116 / 200)
local mirrored = room:CreateIso2DMesh(view.transform, Rect.new(10, 20, 192, 96), Vector2.new(0, 1), 1, Vector2.new(400, 200), true)
Near(Corner(mirrored, 1).x, -1.414214)
Near(mirrored.uv[1].x, 202 / 400)

local holders = {}
for i = 1, 3 do
  local holder = GameObject.new("Copy", {MeshFilter})
  holder.transform.position = Vector3.new(i, 0, 0)
  holders[i] = holder:GetComponent(MeshFilter)
end
local three = room:CombineMeshes(mesh, holders, Matrix4x4.identity)
Same(three.vertexCount, 12)
Same(#three.triangles, 18)
Near(Corner(three, 9).x, 3)

-- What can't be had is told once, and may be asked for again. A texture from anywhere else never comes.
room:LoadTexture("https://example.org/picture.png", function() error("from anywhere") end)
print("waits")
room.loaded = function(kinds)
  Same(#kinds, 0)
  Same(room:GetFurniture("nothing"), nil)
  room.loaded = nil
  room:Dispose()
  Fails("not set to an instance", room.GetTextureForPart, room, nil)
  print("done")
end
room:LoadFurnitures({"nothing"})
room:LoadFurniture("nothing")
Same(room:GetFurniture("nothing").descriptorId, "nothing")
Same(#room:GetFurniture("nothing").states, 0)
Same(tostring(room:GetFurniture("nothing")), "Vaziza.Client.Furniture2D")
