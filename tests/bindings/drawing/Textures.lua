local check = require("../check")
local Same, Near = check.Same, check.Near

local texture = Texture2D.new(4, 2)
Same(texture.width, 4)
Same(texture.height, 2)
Same(texture.isReadable, true)
Same(texture.mipmapCount, 3)
Same(texture.texelSize, Vector2.new(0.25, 0.5))
Near(texture:GetPixel(0, 0).r, 0.8)
texture:SetPixel(0, 0, Color.red)
texture:SetPixel(1, 0, Color.black)
texture:SetPixel(0, 1, Color.black)
texture:SetPixel(1, 1, Color.red)
texture:Apply()
Same(texture.updateCount, 1)
Same(texture:GetPixel(0, 0), Color.red)
Same(texture:GetPixel(-3, 0), Color.red)
Near(texture:GetPixel(0, 0, 1).r, 0.5)  -- the mean of four
Near(texture:GetPixelBilinear(0.25, 0).r, 0.5)
Same(#texture:GetPixels(), 8)
Same(texture:GetPixels(0, 1, 2, 1)[2], Color.red)
Same(texture:SetPixel(4, 0, Color.red), nil)
Same(texture:GetPixels(3, 0, 2, 1), nil)
Same(Texture2D.new(100000, 1), nil)
Same(Texture2D.new(0, 1), nil)

local other = Texture2D.new(4, 2)
other:CopyPixels(texture)
Same(other:GetPixel(1, 1), Color.red)
other:CopyPixels(texture, 0, 0, 1, 1, 1, 1, 0, 3, 0)
Same(other:GetPixel(3, 0), Color.red)
Same(other:CopyPixels(texture, 0, 0, 0, 0, 2, 2, 0, 3, 0), nil)
other:CopyPixels(other, 0, 0, 0, 0, 3, 1, 0, 1, 0)  -- over itself
Same(other:GetPixel(2, 0), Color.black)
local large = Texture2D.new(1024, 1024)
large:SetPixel(1000, 1000, Color.red)
local copy = Texture2D.new(1024, 1024)
copy:CopyPixels(large)
Same(copy:GetPixel(1000, 1000), Color.red)
Same(copy:Reinitialize(8, 2), true)
Same(copy.width, 8)
Near(copy:GetPixel(7, 1).r, 0.8)
Same(copy:Reinitialize(0, 2), nil)
other:Apply(true, true)
Same(other.isReadable, false)
Same(other:GetPixel(0, 0), nil)

-- Those that are always there are nobody's to change.
Same(Texture2D.whiteTexture, Texture2D.whiteTexture)
Same(Texture2D.whiteTexture.isReadable, false)
Texture2D.whiteTexture.name = "mine"  -- refused
texture.width = 8  -- refused

-- Nobody sees what another one's camera drew.
Same(texture:ReadPixels(Rect.new(0, 0, 1, 1), 0, 0), nil)

-- Sprites
local sprite = Sprite.Create(texture, Rect.new(0, 0, 4, 2), Vector2.new(0.5, 0.5), 2)
Same(sprite.texture, texture)
Same(sprite.pivot, Vector2.new(2, 1))
Same(sprite.bounds.size.x, 2)
Same(sprite.vertices[1], Vector2.new(-1, -0.5))
Same(#sprite.triangles, 6)
Same(sprite.rect, Rect.new(0, 0, 4, 2))
Same(Sprite.Create(texture, Rect.new(1, 0, 4, 2), Vector2.zero), nil)
Same(Sprite.Create(texture, Rect.new(0, 0, 4, 2), Vector2.zero, 0), nil)

local renderer = GameObject.new("Picture"):AddComponent(SpriteRenderer)
local changes = 0
local function count() changes = changes + 1 end
renderer:RegisterSpriteChangeCallback(count)
renderer.sprite = sprite
renderer.sprite = sprite
Same(changes, 1)
renderer:UnregisterSpriteChangeCallback(count)
renderer.sprite = nil
Same(changes, 1)
renderer.sprite = sprite
Same(renderer.sprite, sprite)
Same(renderer.size, Vector2.new(2, 1))
renderer.drawMode = SpriteDrawMode.Tiled
Same(renderer.size, Vector2.new(2, 1))
renderer.size = Vector2.new(4, 3)
Same(renderer.size, Vector2.new(4, 3))
renderer.flipX = true
Same(renderer.flipX, true)
renderer.color = Color.green
Same(renderer.color, Color.green)
Near(renderer.bounds.size.x, 4)

-- What a script has destroyed isn't there any more, even if something still shows it.
Object.DestroyImmediate(texture)
Same(sprite.texture, nil)

-- Pictures that nobody holds any more make room for others.
print("waits")
local made = 0
function Tick()
  if made == 17 then return end
  if Texture2D.new(2048, 2048) then made = made + 1 end
  if made == 17 then print("done") end
end
