#include "world2d/characters/PictureQuality.h"

#include "avatar/CharacterManager.h"
#include "avatar/CharacterRenderer.h"
#include "avatar/CharacterSkeleton.h"
#include "avatar/UsualQuality.h"
#include "engine/scene/SceneCamera.h"
#include "world2d/Room2D.h"
#include "world2d/characters/Avatar2D.h"
#include "world2d/characters/Pet2D.h"

namespace Vaziza::VirtualWorld {

void FitPictureQuality(Room2D& room) {
  const auto best = PerformanceSettings::AvatarWorldRenderQuality;
  const auto usual = UsualAvatarQuality();
  const bool isVisited = room.Controller();  // other scenes say themselves how good they want to be
  if (best == usual || !isVisited || !room.Camera()) return;
  // Textures are drawn from the level that comes nearest. The one that a better picture adds is used from here on.
  constexpr float close = 1.41f, away = 1.2f;  // pixels of the display for each of the art
  const auto& camera = room.Camera()->settings;
  const float pixels = float(camera.PixelSize().y) / (2 * camera.orthographicSize);
  auto fit = [&](CharacterRig& rig) {
    if (!rig.Skeleton() || !rig.Renderer().IsVisible()) return;
    const float size = pixels * rig.Skeleton()->Scale() * CharacterManager::RigPrefab2D.baseRenderScale;
    if (size > close) rig.SetQuality(best);
    else if (size < away) rig.SetQuality(usual);
  };
  for (auto* player : room.Players()) {
    auto* avatar = dynamic_cast<Avatar2D*>(player);
    if (!avatar) continue;
    fit(avatar->Rig());
    if (auto* pet = avatar->Pet()) fit(pet->Rig());
  }
}

}  // namespace Vaziza::VirtualWorld
