#include "screens/room/WhereTheyStand.h"

#include "device/Screen.h"
#include "engine/ui/Panel.h"
#include "l10n/RightToLeft.h"
#include "rooms/CurrentRoom.h"
#include "world/VirtualCamera.h"
#include "world2d/Room2D.h"
#include "world2d/TapIndicator.h"
#include "world2d/characters/Avatar2D.h"

namespace Vaziza::UI {

using VirtualWorld::Room;
using VirtualWorld::TapIndicator;

namespace {

struct Cover {
  Weak<Engine::VisualElement> sheet;
  Vector2 part;  // of the screen; below 0 for what stands at the start of the line, which is no sheet
};
std::vector<Ref<Cover>>& Covers() {  // the last one lies above the others
  static std::vector<Ref<Cover>> covers;
  return covers;
}
Engine::Handle<VirtualWorld::Avatar2D> s_shown;  // whom the latest sheet is about, if they are here

std::vector<Ref<Engine::VisualElement>> s_withoutWords;

struct Glance {
  Engine::Handle<VirtualCamera> camera;
  Vector3 from, at;
};
std::optional<Glance> s_glance;  // at whom the sheets are about; the room comes back after it

// No further than is needed to see them in the part of the screen that is left: the room stays around them.
void LookAtShown(VirtualCamera& camera, Vector2 free, float duration) {
  const Vector3 from = s_glance && s_glance->camera == &camera ? s_glance->from : camera.Target();
  const auto& settings = camera.Settings();
  const Quaternion rotation = Quaternion::Euler({settings.pitch, settings.yaw, 0});
  const Vector3 right = rotation * Vector3{1, 0, 0}, up = rotation * Vector3{0, 1, 0};
  const Vector3 away = Normalized(Vector3{up.x, 0, up.z}), way = s_shown->WorldBounds().center - from;  // over the floor
  const float height = camera.Zoom(), width = height * Screen::DisplayWidth() / Screen::DisplayHeight();
  auto beyond = [](float distance, float length) {
    constexpr float margin = 1.4f;
    const float most = std::max(length / 2 - margin, 0.f);
    return distance - std::clamp(distance, -most, most);
  };
  const float x = beyond(Dot(way, right), width * free.x), y = beyond(Dot(way, up), height * free.y);
  camera.SetTarget(from + right * x + away * (y / Dot(away, up)), duration);
  s_glance = {&camera, from, camera.Target()};
}

void LookBack(float duration) {
  const auto glance = std::exchange(s_glance, std::nullopt);
  if (!glance || !glance->camera || glance->camera->Target() != glance->at) return;  // the user has moved it
  auto state = glance->camera->SaveState();
  state.Target = glance->from;
  glance->camera->RestoreState(state, duration);
}

void Update() {
  Vector2 most;
  float atStart = 0;
  const Cover* last = nullptr;
  for (auto& cover : Covers()) {
    atStart = std::min(atStart, cover->part.x);
    most = {std::max(most.x, cover->part.x), std::max(most.y, cover->part.y)};
    if (cover->part.x >= 0) last = cover.get();
  }
  for (auto& cover : Covers()) {
    const auto sheet = cover->sheet.lock();
    if (sheet && cover->part.x >= 0) sheet->EnableInClassList("sheet-behind", cover.get() != last);
  }
  const Vector2 free{1 - most.x + atStart, 1 - most.y};
  most.x += atStart;
  if (Localization::RightToLeft::IsEnabled()) most.x = -most.x;
  if (auto* room = Room::Current()) {
    constexpr float duration = 0.3f;
    if (last && s_shown && room->AvatarCamera) LookAtShown(*room->AvatarCamera, free, duration);
    else LookBack(duration);
    room->LeaveFree(most, duration);
  }
  Signal::Announce(RoomCovered{last != nullptr});
}

bool LiesAbove(const Engine::VisualElement& element, const Engine::VisualElement& other) {
  const auto* both = element.FindCommonAncestor(&other);
  if (!both) return false;  // one is on no screen yet
  for (auto& child : both->PhysicalChildren()) {
    if (child->Contains(&element)) return false;
    if (child->Contains(&other)) return true;
  }
  return false;
}

// Of the screen: sheets come from below, and in wide windows they stand at the end of the line, the chat at its start.
Vector2 PartCoveredBy(const Engine::VisualElement& sheet) {
  const auto panel = sheet.GetPanel();
  const Vector2 all = panel ? panel->VisualTree()->Layout().Size() : Vector2(), size = sheet.Layout().Size();
  if (!(all.x > 0 && all.y > 0 && size.x > 0)) return {};
  constexpr float highest = 0.66f;  // what may be pulled up further doesn't stand there
  if (!Screen::IsLandscape()) return {0, std::min(size.y / all.y, highest)};
  const Rect area = sheet.WorldBound();
  float before = area.x, after = all.x - area.Max().x;
  if (Localization::RightToLeft::IsEnabled()) std::swap(before, after);
  return {before < after ? -(before + size.x) / all.x : size.x / all.x, 0};
}

}  // namespace

Connection MakeRoomFor(Engine::VisualElement& sheet) {
  const auto cover = std::make_shared<Cover>(sheet.Share());
  const auto above = std::ranges::find_if(Covers(), [&](auto& other) {  // what comes back to the screen may lie below
    const auto shown = other->sheet.lock();
    return shown && LiesAbove(*shown, sheet);
  });
  Covers().insert(above, cover);
  auto measure = [&sheet, cover] {
    const Vector2 part = PartCoveredBy(sheet);
    if (std::exchange(cover->part, part) != part) Update();
  };
  auto measuring = std::make_shared<Connection>(sheet.RegisterCallback<Engine::GeometryChangedEvent>([&sheet, measure] {
    measure();
    sheet.Schedule(measure).Keep();  // in another window, what is around it may have its place only then
  }));
  cover->part = PartCoveredBy(sheet);
  Update();
  return Connection([measuring, cover] {
    measuring->Close();
    std::erase(Covers(), cover);
    if (const auto sheet = cover->sheet.lock()) sheet->RemoveFromClassList("sheet-behind");
    Update();
  });
}

std::vector<Weak<Engine::VisualElement>> SheetsBesideRoom() {
  std::vector<Weak<Engine::VisualElement>> sheets;
  for (auto& cover : Covers()) {
    if (cover->part.x > 0) sheets.push_back(cover->sheet);
  }
  return sheets;
}

Connection KeepWordsOff(Engine::VisualElement& element) {
  s_withoutWords.push_back(element.Share());
  Signal::Announce(WordsMoved());
  return Connection([element = element.Share()] {
    std::erase(s_withoutWords, element);
    Signal::Announce(WordsMoved());
  });
}

std::vector<Weak<Engine::VisualElement>> PlacesWithoutWords() { return {s_withoutWords.begin(), s_withoutWords.end()}; }

Connection LightTileOf(const User& user) {
  auto* avatar = TryGetAvatar(user);
  auto* room = dynamic_cast<VirtualWorld::Room2D*>(Room::Current());
  if (!avatar || !room) return {};
  auto& light = TapIndicator::Instantiate(*room);
  light.Follow(*avatar);
  s_shown = avatar;
  Update();
  return Connection([light = Engine::Handle(&light), avatar = Engine::Handle(avatar)] {
    if (light) light->Owner().Destroy();
    if (s_shown != avatar) return;
    s_shown = nullptr;
    Update();
  });
}

}  // namespace Vaziza::UI
