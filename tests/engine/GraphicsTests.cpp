/*
 * Checks textures, materials, cameras and the scene renderer by drawing into small targets and
 * comparing the pixels read back. The Graphics fixture owns a display of 8 x 6 pixels; a
 * TargetScope sends drawing and reading to a render texture until it ends. GraphicsScene adds a
 * camera under which one unit is one pixel, so a square placed at (x, y) fills exactly pixel (x,
 * y). Pictures and textures keep their bottom row first throughout. Textures, meshes and materials
 * need a living device, which is why the fixtures declare it ahead of them.
 */
#include <thread>

#include "engine/graphics/DrawingPace.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/SceneRenderer.h"
#include "engine/graphics/Sprite.h"
#include "engine/window/Window.h"
#include "support/Frames.h"

namespace Vaziza::Engine {

namespace {

constexpr Color32 Red{255, 0, 0, 255}, Green{0, 255, 0, 255}, Blue{0, 0, 255, 255}, White{255, 255, 255, 255};
constexpr Color32 Nothing{0, 0, 0, 0};

class Graphics : public testing::Test {
 protected:
  ManualWindow window{{8, 6}};
  GraphicsDevice device{window};

  static Ref<Texture2D> Make(int width, int height, std::vector<Color32> pixels) {
    auto texture = Texture2D::Create(width, height);
    texture->Upload({reinterpret_cast<const uint8_t*>(pixels.data()), pixels.size() * 4});
    // Point sampling keeps neighbouring texels from mixing, so tests can compare colours exactly.
    texture->SetFilter(TextureFilter::Point);
    return texture;
  }
  static Material Plain(Color32 color, std::string_view shader = "Sprite") {
    Material material(shader);
    material.SetMainColor(ToColor(color));
    return material;
  }
};

}  // namespace

TEST_F(Graphics, KeepsRowsBottomFirst) {
  // The picture is red at its bottom left and blue at its top right.
  auto texture = Make(2, 3, {Red, White, Green, White, White, Blue});
  auto target = RenderTexture::Create(2, 3);
  Material material("Sprite");
  device.Copy(texture, target, material);
  TargetScope scope(target);
  auto picture = device.ReadPixels();
  EXPECT_EQ(picture.pixels, (std::vector{Red, White, Green, White, White, Blue}));
  EXPECT_EQ(picture.At(1, 2), Blue);
}

TEST_F(Graphics, UploadsPartsAndKeepsACopyIfAsked) {
  auto texture = Texture2D::Create(3, 2, TextureFormat::Rgb24, CpuCopy::Keep);  // rows of 9 bytes, not aligned
  texture->Apply();
  // Six bytes for two texels of row 1: red at x = 1 and blue at x = 2.
  texture->Upload({1, 1}, {2, 1}, std::array<uint8_t, 6>{255, 0, 0, 0, 0, 255});
  // Changes only the copy in memory, here the green of the first texel; the Apply of row 0 brings
  // it to the texture.
  texture->Pixels()[1] = 255;
  texture->Apply(0, 1);
  auto target = RenderTexture::Create(3, 2);
  device.Copy(texture, target, Material("Sprite"));
  TargetScope scope(target);
  const Color32 black{0, 0, 0, 255};
  EXPECT_EQ(device.ReadPixels().pixels, (std::vector{Green, black, black, black, Red, Blue}));
  // Row 1 starts at byte 9 and its second texel 3 bytes later, so a partial upload must reach the
  // copy too.
  EXPECT_EQ(texture->Pixels()[12], 255);  // the red of the uploaded region
  // A whole picture takes 2 rows of 9 bytes, so 17 are one too few. The region below starts at x =
  // 2 and would end at 4, beyond the width of 3.
  EXPECT_THROW(texture->Upload(std::array<uint8_t, 17>{}), Error);
  EXPECT_THROW(texture->Upload({2, 1}, {2, 1}, std::array<uint8_t, 6>{}), Error);
}

TEST_F(Graphics, GivesATextureAnotherSizeWhereItIsShown) {
  auto texture = Texture2D::Create(1, 1, TextureFormat::Rgba32, CpuCopy::Keep);
  texture->SetFilter(TextureFilter::Point);
  // Set before the resize and needed after it: clamped coordinates would give red, blue, blue,
  // blue below.
  texture->SetWrap(TextureWrap::Repeat);
  texture->Resize(2, 1);
  texture->FillSolidColor(ToColor(Red));
  texture->FillSolidColor({1, 0, 1, 1}, ToColor(Blue));
  texture->Apply();
  Material twice("Sprite");
  twice.SetVector("_BaseMapScale", {2, 1, 0, 0});
  auto target = RenderTexture::Create(4, 1);
  device.Copy(texture, target, twice);
  TargetScope scope(target);
  EXPECT_EQ(device.ReadPixels().pixels, (std::vector{Red, Blue, Red, Blue}));
}

TEST_F(Graphics, FillsPartsOfTheCopyWithOneColor) {
  using enum TextureFormat;
  // The alpha of 0.2 becomes 0.2 * 255 = 51, the only channel that Alpha8 keeps and the one that
  // Rgb24 drops.
  const Color color{1, 0, 0, 0.2f};
  for (auto [format, pixel] : {std::pair(Rgba32, std::vector<uint8_t>{255, 0, 0, 51}),
                               {Rgb24, std::vector<uint8_t>{255, 0, 0}},
                               {Alpha8, std::vector<uint8_t>{51}}}) {
    auto texture = Texture2D::Create(3, 2, format, CpuCopy::Keep);
    texture->FillSolidColor({2, 1, 1, 1}, color);
    // Texel (2, 1) of a picture 3 wide is number 1 * 3 + 2 = 5, so five untouched texels of zeros
    // come before it.
    std::vector<uint8_t> expected(5 * pixel.size());
    expected.insert(expected.end(), pixel.begin(), pixel.end());
    EXPECT_TRUE(std::ranges::equal(texture->Pixels(), expected)) << pixel.size();
    texture->FillSolidColor(color);
    EXPECT_TRUE(std::ranges::equal(texture->Pixels().first(pixel.size()), pixel)) << pixel.size();
    EXPECT_THROW(texture->FillSolidColor({2, 1, 2, 1}, color), Error);
  }
  // Without a copy in memory there is nothing to fill.
  EXPECT_THROW(Texture2D::Create(3, 2)->FillSolidColor(color), Error);
}

TEST_F(Graphics, DestroysOnTheMainThreadWhatWorkersRelease) {
  struct Observed : GraphicsObject {
    explicit Observed(std::thread::id& died) : died(died) {}
    ~Observed() override { died = std::this_thread::get_id(); }
    static Ref<Observed> Create(std::thread::id& died) { return Share(new Observed(died)); }
    std::thread::id& died;
  };
  std::thread::id died;
  // The worker holds the only reference, and join makes sure that it is gone before the checks.
  std::thread([object = Observed::Create(died)]() mutable { object.reset(); }).join();
  // An id made by default belongs to no thread, so equality shows that the destructor has not run
  // yet.
  EXPECT_EQ(died, std::thread::id());
  device.DestroyReleased();
  EXPECT_EQ(died, std::this_thread::get_id());
}

TEST(GraphicsDevice, LeavesWhatOutlivesItHarmless) {
  ManualWindow window({8, 6});
  auto device = std::make_unique<GraphicsDevice>(window);
  Ref<Texture> here = Texture2D::Create(4, 4), there = Texture2D::Create(4, 4);
  Material material("Sprite");
  material.SetMainTexture(here);
  // Two textures and a material that refers to one of them are still held. One texture is then
  // released on a worker, the rest at the end of the test, all without a device.
  device.reset();
  std::thread([there = std::move(there)]() mutable { there.reset(); }).join();
  EXPECT_THROW(Texture2D::Create(4, 4), Error);
}

TEST_F(Graphics, TakesPropertiesFromTheRendererThenTheMaterialThenAll) {
  auto material = Plain(Red);
  // A copy has properties of its own: making it green must leave the first material red.
  auto copy = material;
  copy.SetMainColor(ToColor(Green));
  PropertyBlock own;
  own.SetColor("_BaseColor", ToColor(Blue));
  auto draw = [&](const Material& material, const PropertyBlock* properties = nullptr) {
    device.Fill(material, {}, properties);
    return device.ReadPixels().At(0, 0);
  };
  EXPECT_EQ(draw(material), Red);
  EXPECT_EQ(draw(copy), Green);
  EXPECT_EQ(draw(material, &own), Blue);
  // The block applied to that one draw only and left nothing behind in the material.
  EXPECT_EQ(draw(material), Red);
  // Nobody set this property here, so the answer comes from the shader of the material.
  EXPECT_TRUE(material.HasProperty("_Cutoff"));
  EXPECT_FALSE(material.HasProperty("_Inside"));
}

TEST_F(Graphics, DrawsOneFrameOfAnAnimation) {
  auto frames = Texture2DArray::Create(1, 1, 3);
  for (int i = 0; i < 3; ++i) {
    Color32 color = std::array{Red, Green, Blue}[i];
    frames->Upload(i, {&color.r, 4});
  }
  Material material("AnimatedImage");
  material.SetTexture("_Frames", frames);
  // Out of order, so that a frame which merely follows the last one would be noticed.
  for (int frame : {2, 0, 1}) {
    material.SetInt("_Frame", frame);
    device.Fill(material);
    EXPECT_EQ(device.ReadPixels().At(3, 3), (std::array{Red, Green, Blue}[frame]));
  }
}

TEST_F(Graphics, MasksWithAGradientAndDrawsIntoHalfFloats) {
  auto target = RenderTexture::Create(2, 4, false, TextureFormat::RgbaHalf);
  Material material("GradientMask");
  material.SetColor("_TopColor", {1, 0, 0, 1});
  material.SetColor("_BottomColor", {0, 0, 1, 1});
  // The left texel is opaque and the right one empty, so the gradient shows in column 0 and column
  // 1 stays empty.
  device.Copy(Make(2, 1, {White, Nothing}), target, material);
  TargetScope scope(target);
  auto picture = device.ReadPixels();
  EXPECT_EQ(picture.At(1, 3), Nothing);
  EXPECT_GT(picture.At(0, 3).r, 200);
  EXPECT_GT(picture.At(0, 0).b, 200);
  EXPECT_EQ(picture.At(0, 0).a, 255);
}

TEST_F(Graphics, ShowsDrawnPicturesWithoutDarkEdges) {
  // A half transparent white stays white when it is drawn into a texture, and that into another.
  auto inner = RenderTexture::Create(1, 1), outer = RenderTexture::Create(1, 1);
  device.Copy(device.White(), inner, Plain({255, 255, 255, 128}));
  device.Copy(inner, outer, Material("Sprite"));
  TargetScope scope(outer);
  // Were the colour multiplied by its alpha in each copy without being divided again, white would
  // sink to 128 and then to 64.
  EXPECT_EQ(device.ReadPixels().At(0, 0), (Color32{255, 255, 255, 128}));
}

TEST_F(Graphics, FollowsTheWindowAndRestoresTargets) {
  auto target = RenderTexture::Create(3, 3);
  {
    TargetScope scope(target);
    EXPECT_EQ(device.TargetSize(), (Vector2Int{3, 3}));
    {
      // A null target means the display. When this scope ends, the clear below must reach the 3 x
      // 3 texture again.
      TargetScope display(nullptr);
      EXPECT_EQ(device.TargetSize(), (Vector2Int{8, 6}));
    }
    device.Clear(ToColor(Green));
  }
  window.SetLandscape(false);
  device.Clear(ToColor(Red));
  auto picture = device.ReadPixels();
  EXPECT_EQ(picture.height, 8);
  // Turning the window makes 8 x 6 into 6 x 8, so this top right corner exists only if the device
  // follows.
  EXPECT_EQ(picture.At(5, 7), Red);
}

TEST_F(Graphics, ShowsOnlyFramesThatWereDrawn) {
  auto target = RenderTexture::Create(3, 3);
  {
    TargetScope scope(target);
    device.Clear(ToColor(Green));
  }
  // Clearing a render texture does not count as drawing the display.
  EXPECT_FALSE(device.IsDisplayDrawn());
  device.Clear(ToColor(Green));
  EXPECT_TRUE(device.IsDisplayDrawn());
}

TEST_F(Graphics, ReachesTheSamePointsByRayAndByViewport) {
  for (bool orthographic : {true, false}) {
    Camera camera{.position = {1, 2, 3}, .rotation = Quaternion::Euler({20, 45, 0}), .orthographic = orthographic,
                  .orthographicSize = 3, .near = orthographic ? -10.0f : 0.3f, .far = 100};
    // On the display of 8 x 6 this is 6 / 8 = 0.75 and 1.5 / 6 = 0.25 of the view. Clip space runs
    // from -1 to 1, hence 0.5 and -0.5 below.
    auto ray = camera.ScreenPointToRay({6, 1.5f});
    auto point = camera.WorldToViewport(ray.At(12));
    EXPECT_NEAR(point.x, 0.75f, 1e-4f);
    EXPECT_NEAR(point.y, 0.25f, 1e-4f);
    auto clip = camera.ViewProjection().MultiplyPoint(ray.origin);  // on the near plane, even behind the camera
    EXPECT_NEAR(clip.x, 0.5f, 1e-4f);
    EXPECT_NEAR(clip.y, -0.5f, 1e-4f);
    EXPECT_NEAR(clip.z, -1, 1e-4f);
    EXPECT_TRUE(camera.Sees({ray.At(12), {1, 1, 1}}));
    // Ten units ahead but 20 to the side; the orthographic view reaches only 3 * 8 / 6 = 4 units
    // to each side.
    EXPECT_FALSE(camera.Sees({camera.position + camera.rotation * Vector3{20, 0, 10}, {1, 1, 1}}));
  }
}

namespace {

class GraphicsScene : public Graphics {
 protected:
  // A square of one unit whose lower left corner stands at the given place, for a camera that sees 0..8 x 0..6.
  const Renderable& Add(Vector3 place, const Material& material, int layer = 0, int sortOrder = 0) {
    // Renderables keep plain pointers, so each material gets a place on the heap that stays put
    // while this list grows.
    _materials.push_back(std::make_unique<Material>(material));
    return scene.emplace_back(Renderable{.mesh = square.get(),
                                         .material = _materials.back().get(),
                                         .transform = Matrix4x4::Translate(place),
                                         .bounds = square->LocalBounds(),
                                         .layer = layer,
                                         .sortOrder = sortOrder});
  }
  Picture Draw() {
    renderer.Draw(camera, scene);
    return device.ReadPixels();
  }

  Camera camera{.position = {4, 3, 0}, .orthographic = true, .orthographicSize = 3, .near = -10, .far = 10,
                .clear = CameraClear::Color};
  Ref<Mesh> square =
      Sprite{.texture = device.White(), .region = {0, 0, 1, 1}, .pivot = {0, 0}, .pixelsPerUnit = 1}.CreateMesh();
  std::vector<Renderable> scene;
  SceneRenderer renderer;

 private:
  std::vector<std::unique_ptr<Material>> _materials;
};

constexpr Color32 Black{0, 0, 0, 255};

struct BoneVertex {
  Vector3 position;
  Vector2 uv;
  Vector4 bones, weights;
  // Must follow the order and sizes of the fields above: 3 + 2 + 4 + 4 floats. Bone numbers are
  // floats too.
  static constexpr VertexField Layout[] = {
      {VertexAttribute::Position, 3}, {VertexAttribute::Uv, 2}, {VertexAttribute::Uv1, 4}, {VertexAttribute::Uv2, 4}};
};

}  // namespace

TEST_F(GraphicsScene, HidesWhatIsFartherAway) {
  // Right is right, up is up, and z points away from the viewer, also behind an orthographic camera.
  Add({7, 5, -5}, Plain(Green, "Surface"));
  Add({7, 5, 5}, Plain(Red, "Surface"));
  Add({0, 2, -5}, Plain(Blue));
  Add({0, 2, 5}, Plain(Red));
  auto picture = Draw();
  EXPECT_EQ(picture.At(7, 5), Green);
  EXPECT_EQ(picture.At(0, 2), Blue);
  EXPECT_EQ(picture.At(0, 0), Black);
}

TEST_F(GraphicsScene, LeavesOutWhatTakesTooLong) {
  Frames frames;
  renderer.pace = std::make_shared<DrawingPace>(0.5);
  frames.Run();
  // So many triangles that they are drawn in portions, and the last ones are seen.
  const std::vector<MeshVertex> corners{{{0, 0, 0}, {}}, {{0, 1, 0}, {}}, {{1, 1, 0}, {}}, {{1, 0, 0}, {}}};
  // These zeros make 9,999 triangles without area; the two that form the visible square come after
  // them.
  std::vector<uint16_t> indices(3 * 9'999);
  for (uint16_t corner : {0, 1, 2, 0, 2, 3}) indices.push_back(corner);
  square = Mesh::Create(corners, indices);
  Add({0, 0, 5}, Plain(Red, "Surface"));
  EXPECT_EQ(Draw().At(0, 0), Red);

  size_t drawn = 0;
  // Take grants an amount to draw and returns 0 once the time of the frame is used up. At 1e-5
  // seconds each, the 0.5 seconds last for about 50,000.
  while (const size_t now = renderer.pace->Take(1'000)) {
    drawn += now;
    frames.clock.Advance(double(now) * 1e-5);
  }
  EXPECT_GE(drawn, 50'000u);
  EXPECT_LT(drawn, 70'000u);
  Add({1, 0, 5}, Plain(Green, "Surface"));
  EXPECT_EQ(Draw().At(1, 0), Black) << "the time of this frame is over";
  frames.Run();
  EXPECT_EQ(Draw().At(1, 0), Green);

  // What was harmless for long turns out to be slow.
  while (drawn < 1'000'000) drawn += renderer.pace->Take(100'000);
  // The clock stood still during the million before, so drawing looked free. At 2e-5 seconds each,
  // a full grant of 100,000 would take 2 seconds, so the pace must start with less.
  const double begin = frames.clock.Seconds();
  while (const size_t now = renderer.pace->Take(100'000)) frames.clock.Advance(double(now) * 2e-5);
  EXPECT_LT(frames.clock.Seconds(), begin + 1);

  // The program rests for hours, in the middle of a frame.
  frames.Run();
  while (renderer.pace->Take(100'000)) frames.clock.Advance(30'000);
  for (int i = 0; i < 20; ++i) {
    frames.Run();
    // Starts anew in each frame, so only the last of the 20 is judged: by then the pace must have
    // recovered from the pause.
    drawn = 0;
    for (int portion = 0; portion < 20; ++portion) drawn += renderer.pace->Take(100'000);
  }
  EXPECT_GT(drawn, 50'000u);
}

TEST_F(GraphicsScene, BlendsFromFarToNearWithinASortOrder) {
  const Color32 half{255, 0, 0, 128};
  Add({0, 0, 1}, Plain(half));  // nearest, over blue
  Add({0, 0, 2}, Plain(Blue));
  Add({0, 0, 9}, Plain(Green));
  Add({1, 0, 5}, Plain(half), 0, -1);  // drawn first for its order, and hides what comes later behind it
  Add({1, 0, 9}, Plain(Green));
  Add({2, 0, 5}, Plain(half));  // the same for its priority
  // Applies to the half transparent square just added, so it must stand before the next Add.
  scene.back().priority = -1;
  Add({2, 0, 9}, Plain(Green));
  auto picture = Draw();
  // Half red over blue: 255 * 128 / 255 = 128 red, and 127 parts of blue remain.
  EXPECT_EQ(picture.At(0, 0), (Color32{128, 0, 127, 255}));
  EXPECT_EQ(picture.At(1, 0), (Color32{128, 0, 0, 255}));
  EXPECT_EQ(picture.At(2, 0), (Color32{128, 0, 0, 255}));
}

TEST_F(GraphicsScene, LeavesOutWhatIsNowhere) {
  // Places that are no numbers, from a division by zero say, must not upset the order of the others.
  const float nowhere = std::numeric_limits<float>::quiet_NaN();
  for (int i = 0; i < 50; ++i) {
    // 23 and 50 share no factor, so each depth from 0 to 49 occurs once, in mixed order.
    const int z = i * 23 % 50;
    Add({0, 0, static_cast<float>(z) / 10}, Plain(z == 0 ? Color32{0, 255, 0, 128} : z == 1 ? Red : White));
    Add({nowhere, 0, nowhere}, Plain(Blue));
  }
  // Half green at depth 0 lies over red at 0.1, which hides all the white. Any wrong order among
  // these would change the colour.
  EXPECT_EQ(Draw().At(0, 0), (Color32{127, 128, 0, 255}));
}

TEST_F(GraphicsScene, LeavesOutLayersAndWhatHasNoMeshYet) {
  Add({0, 0, 0}, Plain(Green, "Surface"), 3);
  Add({1, 0, 0}, Plain(Green), 4);
  // A renderable without a mesh or material must be passed over.
  scene.push_back({});
  // All layers but number 3, which holds the opaque square.
  camera.layers = ~(1u << 3);
  auto picture = Draw();
  EXPECT_EQ(picture.At(0, 0), Black);
  EXPECT_EQ(picture.At(1, 0), Green);
  camera.layers = ~0u;
  // Limits only what is blended: the Surface square stays and the Sprite goes.
  renderer.transparentLayers = 0;
  picture = Draw();
  EXPECT_EQ(picture.At(0, 0), Green);
  EXPECT_EQ(picture.At(1, 0), Black);
  // Shows only 2 to 3 across and 0 to 1 up, where neither square stands, instead of what the place
  // and size of the camera give.
  camera.ownSight = OrthographicProjection(2, 3, 0, 1, -10, 10);
  EXPECT_EQ(Draw().At(0, 0), Black);
}

TEST_F(GraphicsScene, ClearsToTheSkyOfTheCameraOrOfAll) {
  auto gradient = std::make_shared<Material>("BackdropGradient");
  gradient->SetColor("_Inside", ToColor(Red));
  gradient->SetColor("_Outside", ToColor(Red));
  renderer.sky = gradient;
  camera.clear = CameraClear::Sky;
  EXPECT_EQ(Draw().At(0, 0), Red);

  // Four colours in a picture of the view's shape: each corner keeps its own.
  auto backdrop = std::make_shared<Material>("BackdropTexture");
  backdrop->SetTexture("_Texture",
                       Make(4, 3, {Red, Red, Green, Green, Red, Red, Green, Green, Blue, Blue, White, White}));
  backdrop->SetFloat("_ParallaxModifier", 0);
  // The sky of the camera goes before that of the renderer, which is still set.
  camera.sky = backdrop;
  auto picture = Draw();
  EXPECT_EQ(picture.At(0, 0), Red);
  EXPECT_EQ(picture.At(7, 0), Green);
  EXPECT_EQ(picture.At(0, 5), Blue);
  EXPECT_EQ(picture.At(7, 5), White);

  // A camera that moves right sees more of the right side.
  backdrop->SetFloat("_ParallaxModifier", 10);
  camera.position.x += 2;
  // Pixel 3 shows the last red texel of the bottom row when nothing moves, so a shift to the right
  // brings in green.
  EXPECT_EQ(Draw().At(3, 0), Green);
}

TEST_F(GraphicsScene, MovesCharactersByTheirBones) {
  std::vector<BoneVertex> vertices;
  for (Vector3 corner : {Vector3{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}}) {
    // Both bones weigh one half, so the square moves by the mean of their shifts.
    vertices.push_back({corner, {}, {0, 1, 0, 0}, {0.5f, 0.5f, 0, 0}});
  }
  auto mesh = Mesh::Create(vertices, {{0, 1, 2, 0, 2, 3}});

  // Two bones of the second character: one moves by (2, 0), the other by (4, 2).
  auto bones = Texture2D::Create(384, 256, TextureFormat::RgFloat, CpuCopy::Keep);
  const float matrices[] = {1, 0, 0, 1, 2, 0, 1, 0, 0, 1, 4, 2};
  // Each character has a row of 384 texels with 8 bytes each, so this is the start of row 1, which
  // _boneIndex selects. A bone takes six floats: a 2 x 2 matrix, then the shift.
  std::memcpy(bones->Pixels().data() + 384 * 8, matrices, sizeof matrices);
  bones->Apply();
  device.Globals().SetTexture("_BoneTex", bones);

  auto material = Plain(Green, "Character");
  material.SetInt("_boneIndex", 1);
  auto& character = const_cast<Renderable&>(Add({0, 0, 0}, material));
  character.mesh = mesh.get();
  character.bounds = {{}, {100, 100, 1}};  // by hand: bones move it far from its vertices
  auto picture = Draw();
  // The mean of (2, 0) and (4, 2) is (3, 1).
  EXPECT_EQ(picture.At(3, 1), Green);
  EXPECT_EQ(std::ranges::count(picture.pixels, Green), 1);

  mesh->SetIndices(std::span<const uint16_t>());
  EXPECT_EQ(std::ranges::count(Draw().pixels, Green), 0);
  mesh->SetIndices(std::array<uint16_t, 3>{0, 1, 2});
  mesh->UpdateIndices(0, {{0, 2, 3}});
  for (auto& vertex : vertices) vertex.position.x += 1;
  mesh->UpdateVertices(0, vertices);
  // Four vertices from place 1 would need five, and three indices from place 1 would need four;
  // updates cannot make a mesh grow.
  EXPECT_THROW(mesh->UpdateVertices(1, vertices), Error);
  EXPECT_THROW(mesh->UpdateIndices(1, {{0, 2, 3}}), Error);
}

}  // namespace Vaziza::Engine
