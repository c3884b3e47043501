/*
 * Picks a picture for a reaction or a gift and lets it hop through a room from one place to
 * another. Both ways of finding a picture end in the same conversion, which scales a texture to a
 * fixed size in world units, and both give nothing when there is no texture. Showing it hangs a
 * node below the room, gives it a child that draws the picture, and leaves the rest to tweens that
 * also remove the node.
 */
#include "world2d/ReactionSprite.h"

#include "content/ImageAsset.h"
#include "content/Images.h"
#include "core/tween/TweenScene.h"
#include "engine/scene/Renderer.h"
#include "engine/scene/SceneCamera.h"
#include "items/GameItem.h"
#include "l10n/EmojiUtils.h"
#include "world2d/IsoTilePlane.h"
#include "world2d/Room2D.h"

namespace Vaziza::VirtualWorld {

namespace {

constexpr float Size = 0.7f;                          // in world units, as all lengths here
constexpr float HeightStart = 2, HeightEnd = 3;       // above the places, and at the top of its way
constexpr float FlightTime = 1, WaitAtEndTime = 0.5f;  // seconds

// Stands where its node is, and faces whoever looks.
class ReactionSprite final : public Engine::Behaviour {
 public:
  // Must run right after the component is added: until then there is no plane for the late update
  // to refresh.
  void SetUp(Room2D& room, Engine::Sprite picture) {
    auto& visuals = Owner().AddChild("Visuals");
    auto& renderer = visuals.Add<Engine::SpriteRenderer>();
    renderer.SetSprite(std::move(picture));
    renderer.SetFacesCamera(true);
    _plane = &Owner().Add<IsoTilePlane>(&visuals);
    _plane->Initialize(room);
  }

 private:
  void OnLateUpdate() override { _plane->Refresh(); }
  IsoTilePlane* _plane = nullptr;
};

std::optional<Engine::Sprite> ToSprite(const Ref<Engine::Texture>& texture) {
  if (!texture) return std::nullopt;
  auto sprite = Engine::Sprite::Whole(texture);
  // The longer side becomes Size units long whatever the resolution: 140 by 70 pixels give 200
  // pixels per unit, so 0.7 by 0.35 units.
  sprite.pixelsPerUnit = float(std::max(texture->Width(), texture->Height())) / Size;
  return sprite;
}

}  // namespace

std::optional<Engine::Sprite> PictureOf(fbs::networking::socket::room::ReactionType type, std::string_view customId) {
  using enum fbs::networking::socket::room::ReactionType;
  const std::string_view name = type == Clap     ? "1F44F"
                                : type == Heart  ? "2764-FE0F"
                                : type == Thumbs ? "1F44D"
                                : type == Wave   ? "1F44B"
                                : type == Wink   ? "1F609"
                                                 : customId;
  const auto emoji = UI::EmojiUtils::GetSpriteForEmoji(name);
  return emoji ? ToSprite(emoji->texture) : std::nullopt;
}

Task<std::optional<Engine::Sprite>> PictureOf(Ref<const GameItem> item) {
  const auto currency = ToCurrencyType(item->Type);
  // A known currency picture wins over the item's own address, and nothing is loaded for it.
  if (const auto known = currency ? Images::CurrencyThumbnail(*currency) : nullptr) co_return ToSprite(known);
  if (item->ImageUrl.empty()) co_return std::nullopt;
  const auto image = co_await ImageAsset::LoadAsync(item->ImageUrl);
  co_return image ? ToSprite(image->Texture()) : std::nullopt;
}

void ShowReaction(Room2D& room, Engine::Sprite picture, Vector3 start, Vector3 end) {
  auto& node = room.Owner().AddChild("Reaction");
  node.SetPosition(start + Vector3{0, HeightStart, 0});
  node.Add<ReactionSprite>().SetUp(room, std::move(picture));
  constexpr auto upright = VectorOptions::IgnoreX | VectorOptions::IgnoreZ;
  auto heights = Tween::Sequence(node);
  // Height and floor position are separate tweens on one node, so each leaves out the other's
  // axes. With both places at height 0 it goes from 2 to 3 and back to 2, half a second each way.
  heights.Element(TweenPosition(node, Vector3{0, start.y + HeightEnd, 0}, upright).Duration(FlightTime / 2).EaseInOutQuadratic());
  heights.Element(TweenPosition(node, Vector3{0, end.y + HeightStart, 0}, upright).Duration(FlightTime / 2).EaseInOutQuadratic());
  heights.Element(Tween::Wait(node, WaitAtEndTime));
  auto flight = Tween::Group(node);
  flight.Element(heights);
  flight.Element(TweenPosition(node, end, VectorOptions::IgnoreY).Duration(FlightTime).EaseInBack(0.35f).EaseOutCubic());
  // The heights take 1.5 seconds with the wait and the way over the floor takes 1, so the picture
  // rests at its goal before its node goes.
  flight.DestroyOnStop().Play();
}

}  // namespace Vaziza::VirtualWorld
