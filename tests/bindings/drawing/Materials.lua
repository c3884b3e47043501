local check = require("../check")
local Same, Near, Fails = check.Same, check.Near, check.Fails

local texture = Texture2D.new(2, 2)
local renderer = GameObject.new("Picture"):AddComponent(SpriteRenderer)
renderer.sprite = Sprite.Create(texture, Rect.new(0, 0, 2, 2), Vector2.zero)

-- The renderer's own is a copy, made when it is first asked for.
local shared = renderer.sharedMaterial
shared.color = Color.red  -- refused
local own = renderer.material
Same(own == shared, false)
Same(renderer.material == own, true)
Same(renderer.sharedMaterial == own, true)
own.color = Color.red
Same(own.color, Color.red)
Same(shared.color, Color.white)

-- Properties go by name and by number.
local number = Shader.PropertyToID("_BaseColor")
Same(Shader.PropertyToID("_BaseColor"), number)
Same(own:GetColor("_BaseColor"), Color.red)
own:SetColor(number, Color.blue)
Same(own:GetColor("_BaseColor"), Color.blue)
Same(own:GetVector(number), Vector4.new(0, 0, 1, 1))
Same(own:GetColor(-1), nil)
Same(own:HasProperty("_BaseColor"), true)
Same(own:HasColor(number), true)
Same(own:HasColor(-1), false)
Same(MaterialPropertyBlock.new():HasFloat(-1), false)
Same(own:HasFloat("_BaseColor"), false)
Same(own:HasFloat("_Cutoff"), true)
Same(own:HasTexture("_BaseMap"), true)
Same(own:HasProperty("_Nothing"), false)
Same(own:GetFloat("_Nothing"), 0)
Near(own:GetFloat("_Cutoff"), 0.05)
Same(own:GetTexturePropertyNames()[1], "_BaseMap")

own.mainTexture = texture
Same(own:GetTexture("_BaseMap"), texture)
own.mainTextureScale = Vector2.new(2, 3)
own.mainTextureOffset = Vector2.new(0.5, 0)
Same(own:GetTextureScale("_BaseMap"), Vector2.new(2, 3))
Same(own:GetTextureOffset("_BaseMap"), Vector2.new(0.5, 0))

own:SetFloatArray("_List", {1, 2, 3})
Same(own:GetFloatArray("_List")[3], 3)
Same(own:SetFloatArray("_List", {}), nil)
own:EnableKeyword("SHINY")
Same(own:IsKeywordEnabled("SHINY"), true)
own.shaderKeywords = {}
Same(own:IsKeywordEnabled("SHINY"), false)

-- Copies
local copy = Material.new(own)
Same(copy.color, Color.blue)
copy.color = Color.black
Same(own.color, Color.blue)
copy:Lerp(own, copy, 0.5)
Near(copy.color.b, 0.5)
own:SetOverrideTag("Mood", "calm")
copy:CopyPropertiesFromMaterial(own)
Same(copy.color, Color.blue)
Same(copy:GetTag("Mood", true), "calm")
Same(Material.new(own.shader).color, Color.white)
Same(Material.new(own.shader):ComputeCRC() == own:ComputeCRC(), false)
renderer.materials = {own, copy}
Same(#renderer.sharedMaterials, 2)
Same(renderer.sharedMaterials[1] == own, true)

-- Shaders
local shader = own.shader
Same(shader.name, "Sprite")
local index = shader:FindPropertyIndex("_BaseColor")
Same(shader:GetPropertyName(index), "_BaseColor")
Same(shader:GetPropertyNameId(index), number)
Same(shader:GetPropertyDescription(index), "Base Color")
Same(shader:GetPropertyDefaultVectorValue(index), Vector4.new(1, 1, 1, 1))
Same(shader:FindPropertyIndex("_Nothing"), -1)
Same(shader:GetPropertyName(1000), nil)

-- Blocks: values of different types stand side by side.
local block = MaterialPropertyBlock.new()
Same(block.isEmpty, true)
Same(block:GetFloat("_Size"), 0)
Same(block:GetColor("_Size"), Color.new(0, 0, 0, 0))
block:SetFloat("_Size", 2.5)
block:SetInteger("_Size", 7)
Same(block:GetFloat("_Size"), 2.5)
Same(block:GetInt("_Size"), 2)
Same(block:GetInteger("_Size"), 7)
Same(block:HasVector("_Size"), false)
Fails("", block.SetTexture, block, "_Map", nil)
Same(renderer:HasPropertyBlock(), false)
block:SetColor("_BaseColor", Color.yellow)
renderer:SetPropertyBlock(block)
Same(renderer:HasPropertyBlock(), true)
renderer:SetPropertyBlock(block, 1)
Same(renderer.sharedMaterials[2] == copy, true)
Same(renderer:SetPropertyBlock(block, 2), nil)
renderer:SetPropertyBlock(nil)
block:Clear()
Same(block.isEmpty, true)

-- All together weigh no more than a world may have.
local matrices, painted = {}, {}
for i = 1, 10000 do matrices[i] = Matrix4x4.identity end
block:SetMatrixArray("_List", matrices)
for i = 1, 120 do
  painted[i] = GameObject.new("Painted"):AddComponent(MeshRenderer)
  painted[i]:SetPropertyBlock(block)
end
Same(painted[1]:HasPropertyBlock(), true)
Same(painted[120]:HasPropertyBlock(), false)
