/*
 * Draws a scene from a script and compares the pixels that the script reads back. The script
 * changes something in one frame and looks at it two frames later, printing one line for each
 * look. Each point is printed as three digits for red, green and blue, rounded to 0 or 1, so the
 * expected list depends on which colour prevails and not on exact shades.
 */
#include <fstream>

#include "engine/graphics/GraphicsDevice.h"
#include "engine/window/Window.h"
#include "support/TemporaryFolder.h"
#include "tools/ScriptRunner.h"

namespace Vaziza {

// A script weaves a mesh, paints it in two colours, and reads what its camera sees.
TEST(ScriptDrawing, ACameraSeesWhatScriptsMake) {
  TemporaryFolder folder;
  // The stream is a temporary, so the file is complete and closed before the runner reads it. The
  // mesh has a red half at (-2, -1) and a blue one at (2, -1), the sprite lies around (3, 3), and
  // the background is green. The property block whitens only the second material, whose index is
  // 1.
  std::ofstream(folder.path / "Easel.lua") << R"(
    local camera = Camera.main
    camera:Reset()
    camera.transform.position = Vector3.new(0, 0, -10)
    camera.transform.rotation = Quaternion.identity
    camera.orthographic = true
    camera.orthographicSize = 5
    camera.clearFlags = CameraClearFlags.SolidColor
    camera.backgroundColor = Color.green

    local white = Texture2D.new(4, 4)
    for i = 0, 15 do white:SetPixel(i % 4, math.floor(i / 4), Color.white) end
    white:Apply()
    local picture = GameObject.new("Picture"):AddComponent(SpriteRenderer)
    picture.sprite = Sprite.Create(white, Rect.new(0, 0, 4, 4), Vector2.new(0.5, 0.5), 2)
    picture.transform.position = Vector3.new(3, 3, 0)
    picture.color = Color.yellow

    local flag = GameObject.new("Flag")
    local mesh = Mesh.new()
    mesh:SetVertices({Vector3.new(-4, -2, 0), Vector3.new(-4, 0, 0), Vector3.new(0, 0, 0), Vector3.new(0, -2, 0),
                      Vector3.new(4, 0, 0), Vector3.new(4, -2, 0)})
    mesh.subMeshCount = 2
    mesh:SetTriangles({0, 1, 2, 0, 2, 3}, 0)
    mesh:SetTriangles({3, 2, 4, 3, 4, 5}, 1)
    flag:AddComponent(MeshFilter).sharedMesh = mesh
    local red, blue = Material.new(picture.sharedMaterial), Material.new(picture.sharedMaterial)
    red.mainTexture, blue.mainTexture = white, white
    red.color, blue.color = Color.red, Color.blue
    local renderer = flag:AddComponent(MeshRenderer)
    renderer.materials = {red, blue}

    local seen = Texture2D.new(Screen.width, Screen.height)
    local function At(x, y)
      local place = camera:WorldToScreenPoint(Vector3.new(x, y, 0))
      local color = seen:GetPixel(place.x, place.y)
      return string.format("%.0f%.0f%.0f", color.r, color.g, color.b)
    end
    local frames = 0
    function Tick()
      frames = frames + 1
      if frames < 3 then return end
      camera:Render()
      seen:ReadPixels(Rect.new(0, 0, Screen.width, Screen.height), 0, 0)
      if frames == 3 then
        print(At(-2, -1), At(2, -1), At(3, 3), At(-3, 3))
        local block = MaterialPropertyBlock.new()
        block:SetColor("_BaseColor", Color.white)
        renderer:SetPropertyBlock(block, 1)
        picture.enabled = false
      elseif frames == 5 then
        print(At(-2, -1), At(2, -1), At(3, 3))
        renderer.forceRenderingOff = true
        picture.enabled, picture.color = true, Color.new(1, 0, 0, 0.4)
        behind = Object.Instantiate(picture)
        behind.color = Color.blue
        behind.transform.position = Vector3.new(3, 3, 1)
      elseif frames == 7 then
        print(At(-2, -1), At(3, 3))
        behind.material.renderQueue = 3001  -- too late: what is before it is there already
      elseif frames == 9 then
        print(At(3, 3))
      end
    end)";
  // The camera shows 10 units over 64 pixels, 6.4 for each, so the sampled points lie well inside
  // their shapes.
  Engine::ManualWindow window{{64, 64}};
  std::vector<std::string> printed;
  // Declared before the runner, so that it outlives the runner and what the script made.
  Engine::GraphicsDevice device{window};
  // Errors go into the same list as prints, so a failing script shows up in the comparison below.
  ScriptRunner runner([&](auto& line) { printed.push_back(line.text.empty() ? line.message : line.text); });
  EXPECT_TRUE(runner.Add(folder.path / "Easel.lua"));
  runner.RunFrames(10);
  // The third line has red with an alpha of 0.4 over blue: 0.4 red rounds to 0 and 0.6 blue to 1,
  // hence 001. In the last line the blue sprite is drawn after the red one that lies before it,
  // and is hidden by its depth. Red then covers only the green background, which gives 010.
  EXPECT_EQ(printed, (std::vector<std::string>{"100\t001\t110\t010", "100\t111\t010", "010\t001", "010"}));
}

}  // namespace Vaziza
