-- A cloth woven from tables, with a pattern of 8 by 8 pixels, and a patch cut out of it.
local lit, cloth, patch = ...

local say, button = require("Corners").Open("Loom")

local pattern = Texture2D.new(8, 8)
local threads = {Color.new(1, 0.96, 0.82), Color.new(1, 0.45, 0.42), Color.new(0.2, 0.6, 0.65), Color.new(0.18, 0.16, 0.3)}

local turn = 0
local function paint()
  for x = 0, 7 do
    for y = 0, 7 do
      local away = math.max(math.abs(x - 3.5), math.abs(y - 3.5))
      pattern:SetPixel(x, y, threads[(math.floor(away) + turn + (x + y) % 2) % #threads + 1])
    end
  end
  pattern:Apply()
  turn = turn + 1
end
paint()

local size, mesh, places = 8, Mesh.new(), {}
local function weave(wrong)
  places = {}
  local on, indices = {}, {}
  for row = 0, size do
    for column = 0, size do
      places[#places + 1] = Vector3.new(column / size - 0.5, row / size, 0) * 2
      on[#on + 1] = Vector2.new(column / size, row / size)
      if row < size and column < size then
        local corner = row * (size + 1) + column
        for _, index in ipairs {0, size + 1, size + 2, 0, size + 2, 1} do indices[#indices + 1] = corner + index end
      end
    end
  end
  if wrong then indices[#indices] = 4000 end
  mesh:Clear()
  mesh:SetVertices(places)
  mesh:SetUVs(0, on)
  mesh.subMeshCount = 1
  mesh:SetTriangles(indices, 0)
  mesh:RecalculateNormals()
end
weave()

local material = Material.new(lit)
material.mainTexture = pattern
cloth:GetComponent(MeshFilter).sharedMesh = mesh
cloth:GetComponent(MeshRenderer).material = material

local picture = patch:GetComponent(SpriteRenderer)
local bends, time = false, 0

button("paint", function()
  paint()
  say("painted", tostring(pattern:GetPixel(0, 0)))
end)
button("paint_locked", function()
  local locked = Texture2D.whiteTexture
  say("readable", tostring(locked.isReadable), "pixel", tostring(locked:GetPixel(0, 0)))
  locked:SetPixel(0, 0, Color.black)
end)
local cut = 0
button("cut_patch", function()
  cut = cut % 4 + 1
  picture.sprite = Sprite.Create(pattern, Rect.new(0, 0, 2 * cut, 8), Vector2.new(0.5, 0), 8)
  picture.drawMode = SpriteDrawMode.Simple
  say("patch", tostring(picture.sprite.rect), tostring(picture.size))
end)
button("tile_it", function()
  picture.drawMode = SpriteDrawMode.Tiled
  picture.size = Vector2.new(1.5, 1.5)
  say("tiled", tostring(picture.size))
end)
button("flip_it", function() picture.flipX = not picture.flipX end)
button("weave", function()
  weave()
  say("corners", mesh.vertexCount, "triangles", mesh:GetIndexCount(0) / 3)
end)
button("wrong_index", function()
  weave(true)
  say("no_cloth")
end)
button("bend", function()
  bends = not bends
  say(bends and "wind" or "calm")
end)

function Tick()
  if not bends then return end
  time = time + 0.05
  local moved = {}
  for i, place in ipairs(places) do
    moved[i] = Vector3.new(place.x, place.y, math.sin(time + place.x * 2) * (2 - place.y) * 0.15)
  end
  mesh:SetVertices(moved)
  mesh:RecalculateNormals()
end
