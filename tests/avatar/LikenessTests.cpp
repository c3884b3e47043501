/*
 * Draws characters twice, with the client's renderer and with a Python script that writes SVG
 * files, and fails when too many pixels disagree. A moment such as ann:walk:0.3:front is at once
 * an argument of the script, the name of its SVG file and the description of what the client must
 * draw. Draw therefore has to run before Compare, which reads that file, renders the same pose and
 * lets Differ measure the two. People get their outfits from JSON looks, pets the default outfit
 * of their skeleton.
 */
#include "avatar/AvatarFixture.h"
#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterAsset.h"
#include "avatar/CharacterDescriptor.h"
#include "avatar/CharacterImageOptions.h"
#include "avatar/CharacterPicture.h"
#include "avatar/CharacterSkeleton.h"
#include "content/IAssetManager.h"
#include "content/IFileManager.h"
#include "content/LayeredSvg.h"
#include "items/IDescriptors.h"

namespace Vaziza {

namespace {

// What the client draws is what the artists saw: their own tool draws the same moments, and both are compared.
class Likeness : public AvatarFixture {
 protected:
  const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe").parent_path();

  // The moments stay unquoted so that the shell splits them into separate arguments. A pet is
  // passed as a variable set for this one command, such as CHARACTER=pets/cat.
  void Draw(const std::string& moments, const std::string& pet = {}) {
    const auto command = fmt::format("{} python3 '{}' '{}' {}", pet.empty() ? "" : "CHARACTER=pets/" + pet,
                                     (program / "../../tests/avatar/draw.py").string(), folder.path.string(), moments);
    ASSERT_EQ(std::system(command.c_str()), 0) << command;
  }

  Engine::Picture DrawReference(const std::string& moment, Vector2Int size) const {
    LayeredSvg drawing;
    drawing.AddLayer(std::make_shared<Svg>(ReadFile(folder.path / (moment + ".svg")), moment, false));
    const auto image = drawing.Rasterize(size.x, size.y, 0, 0);
    Engine::Picture picture{size.x, size.y, std::vector<Color32>(size_t(size.x) * size.y)};
    // A plain byte copy, which relies on the frame having the same size and four-byte pixels in
    // rows without gaps.
    std::memcpy(picture.pixels.data(), image.Frame(0).data(), picture.pixels.size() * sizeof(Color32));
    return picture;
  }

  Engine::Picture DrawByClient(const CharacterOutfit& outfit, const std::string& movement, float seconds,
                               CharacterSide side, ImageQuality quality, Vector2Int size) {
    CharacterImageOptions options;
    options.imageSize = size;
    // The frame is 220 units wide and 330 high, from -110 to 110 and from -310 to 20, so at scale
    // 1 a unit is exactly one pixel of the size Compare asks for.
    options.frame = CharacterImageOptions::Frame{{-110, -310}, {110, 20}};
    // The background is clear, so alpha tells ink from emptiness as it does in the SVG.
    options.defaultBackgroundColor = {0, 0, 0, 0};
    const auto asset = Await([&] { return CharacterAsset::LoadAsync(outfit, side, quality); });
    const auto clip = Await([&] { return CharacterAnimation::LoadAsync(asset->Skeletons()[0], movement); });
    Engine::TargetScope target(CharacterPicture::Draw(asset, clip, seconds, false, options));
    return device.ReadPixels();
  }

  // The part of the drawing that is nowhere near in the other one. Lines may lie a pixel aside.
  static double Differ(const Engine::Picture& drawn, const Engine::Picture& wanted, int aside) {
    // Channels are weighed by alpha, so the colour of a nearly clear pixel hardly counts: 200 at
    // alpha 10 against black gives 2000 / 255 = 7, far below 48. Alpha is compared on its own as
    // well.
    auto isLike = [](Color32 a, Color32 b) {
      auto differ = [](int x, int alphaX, int y, int alphaY) { return std::abs(x * alphaX - y * alphaY) / 255 > 48; };
      return !differ(a.r, a.a, b.r, b.a) && !differ(a.g, a.a, b.g, b.a) && !differ(a.b, a.a, b.b, b.a) &&
             std::abs(a.a - b.a) <= 96;
    };
    // The loops leave out a margin as wide as aside, which keeps the neighbours looked up below
    // within the picture.
    int inked = 0, strange = 0;
    for (int y = aside; y < wanted.height - aside; ++y) {
      for (int x = aside; x < wanted.width - aside; ++x) {
        inked += wanted.At(x, y).a > 0;
        bool isKnown = isLike(drawn.At(x, y), wanted.At(x, y));
        // One loop walks the whole square of neighbours: with aside 1, i runs from 0 to 8, and i =
        // 5 means one pixel to the right in the same row.
        for (int i = 0; !isKnown && i < (2 * aside + 1) * (2 * aside + 1); ++i) {
          isKnown = isLike(drawn.At(x, y), wanted.At(x + i % (2 * aside + 1) - aside, y + i / (2 * aside + 1) - aside));
        }
        strange += !isKnown;
      }
    }
    // Measured against the inked pixels, so empty surroundings do not water the result down. A
    // wanted picture without ink gives infinity or NaN, and EXPECT_LT fails for both.
    return double(strange) / inked;
  }

  void Compare(const std::string& moment, const CharacterOutfit& outfit, ImageQuality quality, int aside, double most) {
    SCOPED_TRACE(moment);
    const auto parts = Split(moment, ':');
    const auto side = parts[3] == "back" ? CharacterSide::Back : CharacterSide::Front;
    const int scale = quality == ImageQuality::Minimal ? 1 : 2;
    const Vector2Int size{220 * scale, 330 * scale};
    const auto wanted = DrawReference(moment, size);
    const auto drawn = DrawByClient(outfit, std::string(parts[1]), *Parse<float>(parts[2]), side, quality, size);
    const double difference = Differ(drawn, wanted, aside);
    EXPECT_LT(difference, most);
    if (std::getenv("KEEP")) fmt::print("{} {} {:.4f}\n", moment, int(quality), difference);
    // The pictures are written when the comparison fails, or for each moment when KEEP is set.
    if (difference < most && !std::getenv("KEEP")) return;
    const auto pictures = program / "pictures";
    std::filesystem::create_directories(pictures);
    drawn.WritePng((pictures / (moment + "-client.png")).string());
    wanted.WritePng((pictures / (moment + "-artist.png")).string());
  }
};

}  // namespace

TEST_F(Likeness, PeopleLookAsTheyWereDrawn) {
  const std::vector<std::string> moments{
      "ann:walk:0.3:front",     "ann:walk:0.3:back",    "theo:dance-disco:1.1:front", "elif:sit:2:front",
      "priya:reaction-wave:0.8:front", "otto:laugh:1.5:front", "freya:run:0.2:back", "mila:idle:0:front"};
  Draw(fmt::format("{}", fmt::join(moments, " ")));
  for (auto& moment : moments) {
    const auto look = fmt::format("builtin:///cdn/looks/{}.json", Split(moment, ':')[0]);
    const auto outfit = CharacterOutfit::Parse(Module::Get<IFileManager>().ReadAllText(look));
    Compare(moment, outfit, ImageQuality::Standard, 1, 0.01);
    // Minimal is drawn at half the size, so two pixels aside reach as far as four at Standard; in
    // return only half the share may differ.
    Compare(moment, outfit, ImageQuality::Minimal, 2, 0.005);
  }
}

TEST_F(Likeness, SoDoPets) {
  for (auto [pet, moment] : {std::pair("cat", "usual:walk:0.4:front"), {"dragon", "usual:idle:0.5:front"},
                             {"hamster", "usual:walk:0.2:front"}}) {
    SCOPED_TRACE(pet);
    // A moment does not name the pet, so two pets with the same moment would share one SVG file.
    // The moments here differ, and each is compared right after it is drawn.
    Draw(moment, pet);
    auto kind = std::make_shared<CharacterDescriptor>();
    kind->Id = pet;
    // A descriptor with nothing but its id is made known before the skeleton and outfit of that
    // pet are loaded.
    Module::Get<IDescriptors>().Remember(std::move(kind));
    const auto skeleton = Await([&] { return Module::Get<IAssetManager>().LoadAssetAsync<CharacterSkeleton>(pet); });
    Compare(moment, {Outfit::FromIds(skeleton->DefaultOutfit()), pet}, ImageQuality::Standard, 1, 0.01);
  }
}

}  // namespace Vaziza
