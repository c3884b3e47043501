/*
 * Builds the plaza from shipped pictures and a layout, fills it with people and moves a camera
 * over it. Positions are pixels of the picture with y downwards, and ToScene turns them into scene
 * units. InstantiateAsync loads the pictures before it makes the room, because Build and all that
 * follows read them. In each frame OnUpdate lets the view drift, blends the camera from _from
 * towards what Wanted returns, and moves the birds. It also brings _focus towards 1 while somebody
 * is selected and towards 0 otherwise, and Fade shows or hides the surroundings by it.
 */
#include "screens/start/PlazaScene.h"

#include <nlohmann/json.hpp>

#include "avatar/CharacterManager.h"
#include "avatar/CharacterSkeleton.h"
#include "base/MathExtensions.h"
#include "content/IFileManager.h"
#include "content/ImageAsset.h"
#include "core/Async.h"
#include "device/AppearanceManager.h"
#include "device/Screen.h"
#include "engine/FrameLoop.h"
#include "engine/Random.h"
#include "engine/scene/Renderer.h"
#include "engine/scene/SceneCamera.h"
#include "screens/start/PlazaManager.h"

namespace Vaziza::Plaza {

namespace {

constexpr std::string_view Folder = "builtin:///cdn/plaza/";
// A greater depth is further back: the tile lies before the soft picture, which in turn covers the
// near layer.
constexpr float Behind = 44, Soft = -9, Tile = -9.5f, Before = -8;  // depths
constexpr float SoftSize = 8;
constexpr float StartZoom = 0.72f, NearestZoom = 0.4f;

// Slow at both ends: 0.25 gives 0.0625, 0.5 gives 0.5 and 0.75 gives 0.9375.
float EaseInOut(float t) { return t < 0.5f ? 4 * t * t * t : 1 - std::pow(2 - 2 * t, 3.0f) / 2; }

Json ReadShipped(std::string_view name) {
  return ParseJson(Module::Get<IFileManager>().ReadAllText(fmt::format("{}{}", Folder, name)));
}

}  // namespace

struct PlazaCreatorRoom::Pictures {
  struct Picture {
    Ref<ImageAsset> Asset;
    Vector2 Origin;  // from its top left
  };
  std::map<std::string, Picture, std::less<>> All;
  Json Layout;
  std::string Placement, Time;  // "upright", "day"

  static Task<Ref<const Pictures>> LoadAsync(bool isLying) {
    auto pictures = std::make_shared<Pictures>();
    pictures->Placement = isLying ? "lying" : "upright";
    pictures->Time = UI::AppearanceManager::IsLightModeEnabled() ? "day" : "night";
    pictures->Layout = ReadShipped(pictures->Placement + ".json");
    std::vector<std::string> names{"shadow", "tile-lit", "bird", "bird-flies"};
    for (std::string layer : {"far", "middle", "near", "soft"}) {
      names.push_back(fmt::format("{}-{}-{}", pictures->Placement, layer, pictures->Time));
    }
    for (auto& thing : Member(pictures->Layout, "things")) names.push_back(pictures->NameOfThing(thing));
    // Several things may use one picture, which is loaded once. Only neighbours are dropped by
    // unique, so the names are sorted first.
    std::ranges::sort(names);
    names.erase(std::unique(names.begin(), names.end()), names.end());

    const auto origins = ReadShipped("origins.json");
    std::vector<Task<Ref<ImageAsset>>> loads;
    for (auto& name : names) loads.push_back(ImageAsset::LoadAsync(fmt::format("{}{}.webp", Folder, name)));
    // loads and names run in parallel, so neither may be reordered between the two loops.
    for (size_t i = 0; i < names.size(); ++i) {
      pictures->All[names[i]] = {co_await std::move(loads[i]), GetValue<Vector2>(origins, names[i])};
    }
    co_return pictures;
  }

  std::string NameOfThing(const Json& thing) const {
    return fmt::format("{}-{}", GetValue<std::string>(thing, "picture"), Time);
  }
  std::string NameOf(std::string_view layer) const { return fmt::format("{}-{}-{}", Placement, layer, Time); }
};

class PlazaCreatorRoom::Template final : public VirtualSceneTemplate {
  void Build(Engine::Node& node) const override { node.Add<PlazaCreatorRoom>(settings); }
};

Task<Engine::Handle<PlazaCreatorRoom>> PlazaCreatorRoom::InstantiateAsync(bool isLying) {
  auto pictures = co_await Pictures::LoadAsync(isLying);
  // Whoever cancelled during the load gets no room that would then be left over.
  Async::ThrowIfCancelled();
  auto& room = VirtualScene::Instantiate<PlazaCreatorRoom>(Template());
  // Build reads the layout from here, so this can't wait.
  room._pictures = std::move(pictures);
  room.Build();
  co_return Engine::Handle(&room);
}

void PlazaCreatorRoom::OnCreated() {
  auto& camera = Owner().AddChild("Camera").Add<Engine::SceneCamera>();
  camera.settings.orthographic = true;
  // The camera stays at depth 0, while some layers have negative depths; a near plane at 0 would
  // cut them off.
  camera.settings.near = -60;
  camera.settings.far = 60;
  camera.settings.clear = Engine::CameraClear::Color;
  SetCamera(&camera);
  // Scene units per pixel, taken from the skeleton so that people and pictures are to the same
  // scale.
  _unit = Module::Get<ICharacterManager>().HumanoidSkeleton()->Scale();
}

// --- What is there

void PlazaCreatorRoom::Build() {
  const auto& layout = _pictures->Layout;
  const auto& factors = Member(layout, "layers");
  const bool isLarge = !Member(layout, "view-large").is_null() &&
                       Screen::IsLargeScreen(Screen::DisplayWidth(), Screen::DisplayHeight());
  const auto view = GetValue<Vector4>(layout, isLarge ? "view-large" : "view");
  const auto pan = GetValue<Vector4>(layout, isLarge ? "pan-large" : "pan");
  _restView = {view.x, view.y, view.z, view.w};
  // Corners of where the centre may go, relative to that of Rest.
  _panRange = Rect::FromMinMax({pan.x, pan.y}, {pan.z, pan.w});
  auto addLayer = [&](const std::string& name, float depth) {
    _layers.push_back({&Add(_pictures->NameOf(name), {}, depth), GetValue<float>(factors, name, 1)});
  };
  addLayer("far", Behind + 1);
  addLayer("middle", Behind);
  // Has to be the last one, since Fade takes the back of _layers for what stands in front.
  addLayer("near", Before);
  _soft = &Add(_pictures->NameOf("soft"), {}, Soft, SoftSize);
  _tile = &Add("tile-lit", {}, Tile);
  for (auto& thing : Member(layout, "things")) {
    const auto at = GetValue<Vector2>(thing, "at");
    _things.push_back(&Add(_pictures->NameOfThing(thing), at, DepthOf(at.y), GetValue<float>(thing, "size", 1)));
  }
  for (auto& bird : Member(layout, "birds")) {
    const auto at = GetValue<Vector2>(bird, "at");
    const bool flies = GetBool(bird, "flies");
    auto& renderer = Add(flies ? "bird-flies" : "bird", at, DepthOf(at.y));
    // The mirrored scale also tells HandleTapOnCharacter which way the bird flies off.
    if (GetValue<std::string>(bird, "looks") == "left") renderer.Owner().SetLocalScale({-1, 1, 1});
    _things.push_back(&renderer);
    _birds.push_back({.Node = &renderer.Owner(), .At = at, .IsFlying = flies});
  }
  // "people" comes first, because Populate uses the first places as starting points. Characters
  // keep pointers to these places, so the list must stay as it is afterwards.
  for (auto* list : {"people", "free"}) {
    for (auto& place : Member(layout, list)) _places.emplace_back(place);
  }
  _now = _from = Rest();
  _panTarget = _pan;
  Camera()->settings.background = _pictures->Time == "day" ? Color(0.56f, 0.83f, 0.93f) : Color(0.17f, 0.11f, 0.33f);
  Fade();
  MoveCamera(0);
}

Engine::Sprite PlazaCreatorRoom::Picture(const std::string& name) const {
  const auto& picture = _pictures->All.at(name);
  auto sprite = Engine::Sprite::Whole(picture.Asset->Texture());
  const Vector2 size{float(sprite.texture->Width()), float(sprite.texture->Height())};
  // Origins count from the top, pivots from the bottom: {50, 80} in a picture of 200 by 100
  // becomes {0.25, 0.2}.
  sprite.pivot = {picture.Origin.x / size.x, 1 - picture.Origin.y / size.y};
  sprite.pixelsPerUnit = 1 / _unit;
  return sprite;
}

Engine::SpriteRenderer& PlazaCreatorRoom::Add(const std::string& picture, Vector2 at, float depth, float size) {
  auto& node = Owner().AddChild(picture);
  node.SetLocalPosition(ToScene(at, depth));
  node.SetLocalScale({size, size, 1});
  auto& renderer = node.Add<Engine::SpriteRenderer>();
  renderer.SetSprite(Picture(picture));
  return renderer;
}

Vector3 PlazaCreatorRoom::ToScene(Vector2 point, float depth) const { return {point.x * _unit, -point.y * _unit, depth}; }

void PlazaCreatorRoom::Populate(std::vector<Outfit> outfits) {
  // The scarcest decides: 25 outfits, 12 starting places and a setting of 20 make 12 people.
  const auto count = std::min({outfits.size(), Member(_pictures->Layout, "people").size(),
                               size_t(PlazaManager::Tuning().characterAmount)});
  for (size_t i = 0; i < count; ++i) {
    auto& node = Owner().AddChild(fmt::format("PlazaCharacter {}", i));
    _characters.push_back(&node.Add<PlazaCharacter>(*this, _places[i], std::move(outfits[i])));
  }
}

Engine::Node& PlazaCreatorRoom::AddFriend(Outfit outfit) {
  // Kept apart from _places, so that nobody else ever walks there.
  _friendsPlace.emplace(Member(_pictures->Layout, "friend"));
  auto& node = Owner().AddChild("PlazaCharacter of a friend");
  _friend = _selected = &node.Add<PlazaCharacter>(*this, *_friendsPlace, std::move(outfit));
  _characters.push_back(_friend);
  _friend->SetSelected(true);
  _shot = Shot::Person;
  // Starts fully focused, without a fade from the plaza.
  _focus = 1;
  Fade();
  auto& speech = node.AddChild("Speech");
  // The node is scaled by the size of the person, so that is divided out to end up right above the
  // head.
  speech.SetLocalPosition({0, _friend->Height() * _unit / node.LocalScale().y, 0});
  return speech;
}

Task<> PlazaCreatorRoom::WaitForOutfitsToLoad() {
  constexpr int patience = 10'000, pause = 100;
  const Engine::Handle self(this);
  // Gives up after 100 rounds without an error. The handle is tested before the characters, as the
  // room may be destroyed during a delay.
  for (int waited = 0; self && waited < patience; waited += pause) {
    if (std::ranges::all_of(_characters, &PlazaCharacter::IsDressed)) co_return;
    co_await Async::Delay(pause);
  }
}

// One to which the way is free.
const Place* PlazaCreatorRoom::FindOpenPlace(const PlazaCharacter& character) const {
  std::vector<const Place*> open;
  for (auto& place : _places) {
    // Whoever is still on the way there counts, and so does the character who asks, who therefore
    // never gets the present place again.
    auto isTaken = [&](auto* other) { return &other->CurrentPlace() == &place; };
    // Seen from above, everything is twice as deep.
    auto above = [](Vector2 point) { return Vector3{point.x, point.y * 2, 0}; };
    const auto from = above(character.At()), to = above(place.WayTo());
    auto isFree = [&] {
      for (auto& thing : Member(_pictures->Layout, "things")) {
        const bool isFountain = GetValue<std::string>(thing, "picture") == "fountain";
        const auto at = above(GetValue<Vector2>(thing, "at") - Vector2{0, isFountain ? 70.0f : 0});
        // Whoever sits at one may come and go.
        const float room = std::min({isFountain ? 260.0f : 90.0f, Length(at - from) - 1, Length(at - to) - 1});
        if (DistanceToSegmentClamp(at, from, to) < room) return false;
      }
      return true;
    };
    if (std::ranges::any_of(_characters, isTaken)) continue;
    if (!isFree()) continue;
    open.push_back(&place);
  }
  return open.empty() ? nullptr : open[Engine::RandomIndex(open.size())];
}

// --- Who is picked

Vector2 PlazaCreatorRoom::ToPicture(const View& view, Vector2 point) const {
  // A point is a share of the window, with {0.5, 0.5} at its centre. With a height of 800 and an
  // aspect of 0.5, {1, 0} lies 200 to the right and 400 up.
  return view.Center + Vector2{(point.x - 0.5f) * view.Height * Aspect(), (point.y - 0.5f) * view.Height};
}

Rect PlazaCreatorRoom::BoundOf(const PlazaCharacter& character) const {
  const auto bound = character.Bound();
  const Vector2 view{_now.Height * Aspect(), _now.Height};
  // The reverse of ToPicture, so the result is in shares of the window.
  return {(bound.x - _now.Center.x) / view.x + 0.5f, (bound.y - _now.Center.y) / view.y + 0.5f, bound.width / view.x,
          bound.height / view.y};
}

void PlazaCreatorRoom::Select(PlazaCharacter& character) {
  // The surroundings begin to fade, but the camera moves in only when Focus asks for another shot.
  _selected = &character;
  character.SetSelected(true);
}

bool PlazaCreatorRoom::HandleTapOnCharacter(Vector2 point) {
  const auto at = ToPicture(_now, point);
  PlazaCharacter* found = nullptr;
  for (auto* character : _characters) {
    // Where people overlap, the one furthest down stands in front and is taken.
    if (character->Bound().Contains(at) && (!found || character->At().y > found->At().y)) found = character;
  }
  if (found) {
    Select(*found);
    return true;
  }
  for (auto& bird : _birds) {
    // A bird is aimed at 20 pixels above its foot. Those that fly already are left alone.
    if (bird.IsFlying || Length(bird.At - Vector2{0, 20} - at) > 45) continue;
    bird.IsFlying = true;
    const float speed = PlazaManager::Tuning().birdFlySpeed;
    const float side = bird.Node->LocalScale().x;
    // At a speed of 700 it rises by 700 pixels a second and goes 280 to 560 sideways, the way it
    // looks.
    bird.Speed = Vector2{side * Engine::RandomBetween(0.4f, 0.8f), -1} * speed;
    bird.Node->Get<Engine::SpriteRenderer>()->SetSprite(Picture("bird-flies"));
  }
  return false;
}

void PlazaCreatorRoom::Arrive() {
  _shot = Shot::Plaza;
  StartMove(PlazaManager::Tuning().initialZoomDuration);
  // Must follow StartMove, which sets _from to the present view. The move begins at 0.72 of the
  // resting height, so the camera draws back.
  _from = Rest();
  _from.Height *= StartZoom;
}

void PlazaCreatorRoom::Focus(Shot shot) {
  // Asking for the same shot again must not restart the move.
  if (!_selected || shot == _shot) return;
  _shot = shot;
  StartMove(FocusTime);
}

void PlazaCreatorRoom::SetFree(Rect part) {
  if (part == _free) return;
  _free = part;
  if (_selected) StartMove(FocusTime);
}

void PlazaCreatorRoom::RemoveSelectedCharacterFocus() {
  // Remembered until the fade is over: Fade keeps the person visible, and OnUpdate then lets go.
  _last = std::exchange(_selected, nullptr);
  _shot = Shot::Plaza;
  StartMove(FocusTime);
}

// --- The camera

void PlazaCreatorRoom::StartMove(float seconds) {
  // Starts from what is seen now, so a move that interrupts another doesn't jump.
  _from = _now;
  _blend = 0;
  _blendTime = seconds;
}

float PlazaCreatorRoom::Aspect() const {
  return RenderHeight() > 0 ? float(RenderWidth()) / float(RenderHeight()) : 390.0f / 844;
}

// As much as fits, with the ground in it.
PlazaCreatorRoom::View PlazaCreatorRoom::Rest() const {
  constexpr float sky = 360;  // where there is less room, that is left out first, then some of the ground, too
  // With a resting view of 1000 by 1600 and an aspect of 1 the height is 1000. Of the 600 left
  // out, 360 are sky, and 0.45 of the other 240, so 108, is ground.
  const float height = std::min(_restView.height, _restView.width / Aspect());
  const float below = std::max(_restView.height - height - sky, 0.0f) * 0.45f;
  return {{_restView.Center().x, _restView.Max().y - below - height / 2}, height};
}

PlazaCreatorRoom::View PlazaCreatorRoom::Clamped(View view) const {
  const auto rest = Rest();
  // A smaller view may move further by half of what it lacks: 400 instead of 1000 high at an
  // aspect of 0.5 gains 150 sideways and 300 up and down.
  const Vector2 free{(rest.Height - view.Height) * Aspect() / 2, (rest.Height - view.Height) / 2};
  const auto min = rest.Center + Vector2{_panRange.x, _panRange.y} - free, max = rest.Center + _panRange.Max() + free;
  view.Center = {std::clamp(view.Center.x, min.x, max.x), std::clamp(view.Center.y, min.y, max.y)};
  return view;
}

PlazaCreatorRoom::View PlazaCreatorRoom::Wanted() const {
  if (_shot == Shot::Plaza || !_selected) {
    const auto rest = Rest();
    return Clamped({rest.Center + _pan, rest.Height * _zoom});
  }
  // How much of the view somebody fills, and how far down the feet are, or the top of the head.
  const float height = _selected->Height();
  const auto feet = _selected->At();
  const bool talks = _selected == _friend;  // what is said needs room above
  float part = talks ? 0.52f : 0.62f, down = talks ? 0.79f : 0.76f;
  if (_shot == Shot::Face) {
    // More than the view is high: the head begins at 1.24 - 1.15 = 0.09 and the feet are below the
    // edge.
    part = 1.15f, down = 1.24f;
  } else if (_shot == Shot::Figure) {
    constexpr float top = 0.1f, gap = 0.01f, tile = 0.17f;  // the last one of a figure's height
    const float bottom = _free.Max().y - gap, room = bottom - top;
    // If the free part ends at 0.61, bottom is 0.6 and room 0.5, so the figure takes about 0.43
    // and its feet are at about 0.53. What the upper limit leaves over is split evenly above and
    // below.
    part = std::clamp(room / (1 + tile), 0.1f, 0.6f);
    down = bottom - tile * part - (room - part * (1 + tile)) / 2;
  }
  const float full = height / part;
  // Puts the feet at the share "down" of the height, and sideways in the middle of the free part.
  return {{feet.x - (_free.Center().x - 0.5f) * full * Aspect(), feet.y - (down - 0.5f) * full}, full};
}

void PlazaCreatorRoom::Pan(Vector2 way) {
  const auto rest = Rest();
  // Subtracted, so that the picture follows the finger. The clamped centre is stored, so dragging
  // past the edge doesn't add up.
  _pan = Clamped({rest.Center + _pan - Vector2{way.x * _now.Height * Aspect(), way.y * _now.Height}, _now.Height}).Center -
         rest.Center;
  // Otherwise Drift would pull the view back to its old target.
  _panTarget = _pan;
}

void PlazaCreatorRoom::Zoom(float factor, Vector2 point) {
  const auto rest = Rest();
  // Taken before _zoom changes: this spot of the picture is to stay under the fingers, and the new
  // centre follows from it, as far as Clamped allows.
  const auto held = ToPicture(Wanted(), point);
  _zoom = std::clamp(_zoom * factor, NearestZoom, 1.0f);
  const float height = rest.Height * _zoom;
  _pan = Clamped({held - ToPicture({{}, height}, point), height}).Center - rest.Center;
  _panTarget = _pan;
}

void PlazaCreatorRoom::Drift(float seconds) {
  const auto& tuning = PlazaManager::Tuning();
  if (!_isPanning || _shot != Shot::Plaza || tuning.panningSpeed <= 0) return;
  const auto way = _panTarget - _pan;
  const float length = Length(way), step = tuning.panningSpeed * seconds;
  // The pause runs only once the target is reached. At 24 pixels a second, a frame of 1/60 s moves
  // 0.4.
  if (length > step) {
    _pan = _pan + way * (step / length);
  } else if ((_pause -= seconds) <= 0) {
    constexpr float usual = 0.6f;  // the rest is for fingers
    const auto max = _panRange.Max();
    _panTarget = Vector2{Engine::RandomBetween(_panRange.x, max.x), Engine::RandomBetween(_panRange.y, max.y)} * usual;
    _pause = Engine::RandomBetween(tuning.panWaitTimeRange.x, tuning.panWaitTimeRange.y);
  }
}

void PlazaCreatorRoom::MoveCamera(float seconds) {
  _blend = _blendTime > 0 ? std::min(_blend + seconds / _blendTime, 1.0f) : 1;
  // Computed anew in each frame, so a move still ends in the right place if the window, the free
  // part or the pan changes meanwhile.
  const auto wanted = Wanted();
  const float t = EaseInOut(_blend);
  _now = {Lerp(_from.Center, wanted.Center, t), _from.Height + (wanted.Height - _from.Height) * t};
  auto& camera = *Camera();
  camera.settings.orthographicSize = _now.Height * _unit / 2;
  camera.Owner().SetLocalPosition(ToScene(_now.Center, 0));
  const auto moved = _now.Center - Rest().Center;
  for (auto& [renderer, factor] : _layers) {
    auto& node = renderer->Owner();
    // A factor of 1 stays on the ground. With 0.8, a camera moved by 100 takes the layer along by
    // 20, so it seems to pass by 80 and looks further away.
    node.SetLocalPosition(ToScene(moved * (1 - factor), node.LocalPosition().z));
  }
  if (_focus > 0) FillWithSoft();
}

// It is made for a window of the plaza's shape, which may be another one since somebody was picked.
void PlazaCreatorRoom::FillWithSoft() {
  const auto& picture = _pictures->All.at(_pictures->NameOf("soft"));
  const auto& texture = *picture.Asset->Texture();
  const Vector2 size = Vector2{float(texture.Width()), float(texture.Height())} * SoftSize;
  const Vector2 seen{_now.Height * Aspect(), _now.Height};
  const float growth = std::max({1.0f, seen.x / size.x, seen.y / size.y});
  const auto start = picture.Origin * -SoftSize;
  auto place = [&](float center, float length, float from, float whole) {
    // The picture covers the view from position "first" to "last", and the one nearest to 0 is
    // taken. For a centre of 500, a length of 400, a start of -300, a whole of 600 and no growth
    // that is 400 to 600, so 400. Growth makes the picture at least as long as the view, which
    // keeps "first" from passing "last".
    const float last = center - length / 2 - from * growth, first = center + length / 2 - (from + whole) * growth;
    return std::min(std::max(0.0f, first), last);
  };
  auto& node = _soft->Owner();
  node.SetLocalScale({SoftSize * growth, SoftSize * growth, 1});
  node.SetLocalPosition(ToScene({place(_now.Center.x, seen.x, start.x, size.x), place(_now.Center.y, seen.y, start.y, size.y)}, Soft));
}

void PlazaCreatorRoom::Fade() {
  const Color others{1, 1, 1, 1 - _focus};
  _layers.back().Renderer->SetColor(others);
  for (auto* thing : _things) thing->SetColor(others);
  _soft->SetColor({1, 1, 1, _focus});
  _tile->SetColor({1, 1, 1, _focus});
  _soft->Owner().SetActive(_focus > 0);
  // While the focus fades out nobody is selected any more, but the last one still has to be shown.
  const auto* shown = _selected ? _selected : _last;
  _tile->Owner().SetActive(_focus > 0 && shown != _friend);
  if (shown) {
    auto& tile = _tile->Owner();
    // A height of 290 gives 0.725, which puts the tile 46.4 pixels below the feet.
    const float size = shown->Height() / 400;  // a little wider than the feet
    tile.SetLocalPosition(ToScene(shown->At() + Vector2{0, 64 * size}, Tile));
    tile.SetLocalScale({size, size, 1});
  }
  for (auto* character : _characters) {
    // A friend comes and goes with the focus, the picked person stays visible, and the others give
    // way.
    character->SetVisibility(character == _friend ? _focus : character == shown ? 1 : 1 - _focus);
  }
}

void PlazaCreatorRoom::OnUpdate() {
  const float seconds = Engine::FrameLoop::Current().Time().delta;
  // Comes first, because MoveCamera reads the pan it changes.
  Drift(seconds);
  MoveCamera(seconds);
  for (auto& bird : _birds) {
    if (bird.Speed == Vector2()) continue;
    bird.At = bird.At + bird.Speed * seconds;
    // Just behind the near layer, whatever depth the bird had on the ground.
    bird.Node->SetLocalPosition(ToScene(bird.At, Before + 0.5f));
  }
  const float wanted = _selected ? 1 : 0;
  // The steps below stop at exactly 0 or 1, so this comparison holds once the fade is done.
  if (_focus == wanted) return;
  const float step = seconds / FocusTime;
  _focus = wanted > _focus ? std::min(_focus + step, 1.0f) : std::max(_focus - step, 0.0f);
  Fade();
  if (_focus > 0 || !_last) return;
  auto* last = std::exchange(_last, nullptr);
  // Only now does the person return to the usual cycle. A friend leaves instead, and is first
  // taken off the list that Fade and the taps go through.
  if (last != _friend) return last->SetSelected(false);
  std::erase(_characters, _friend);
  std::exchange(_friend, nullptr)->Owner().Destroy();
}

}  // namespace Vaziza::Plaza
