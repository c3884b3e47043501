/*
 * Keeps what all avatars share while the module is loaded, updates their rigs in each frame and
 * limits how many are drawn. Loading fetches the assets before it registers the frame callbacks
 * that use them. Unloading destroys the rigs first and then lets go of the shared objects.
 */
#include "avatar/CharacterManager.h"

#include "avatar/CharacterRenderer.h"
#include "avatar/CharacterSkeleton.h"
#include "avatar/ClothingAsset.h"
#include "avatar/ClothingDescriptor.h"
#include "content/IAssetManager.h"
#include "core/signals/AppSignals.h"
#include "engine/FrameLoop.h"
#include "engine/scene/Renderer.h"
#include "items/IDescriptors.h"

namespace Vaziza {

MODULE_CLASS(CharacterManager)

using enum CharacterAnimationType;

Task<> CharacterManager::LoadAsync(Ref<AsyncContext>) {
  RememberBodySizes();
  // Remembered once at the start and again with each such signal.
  ListenWhileLoaded<Signals::SessionMetadata>([this](auto&) { RememberBodySizes(); });
  auto& assets = Module::Get<IAssetManager>();
  _skeleton = co_await assets.LoadAssetAsync<CharacterSkeleton>(std::string(CharacterSkeleton::HumanoidId));
  _bodyFlesh = co_await assets.LoadAssetAsync<ClothingAsset>("body-flesh");
  _rendering = std::make_unique<RenderManager>();
  const Engine::MeshVertex corners[] = {{{-0.5f, -0.5f, 0}, {-1, -1}},
                                        {{-0.5f, 0.5f, 0}, {-1, 1}},
                                        {{0.5f, 0.5f, 0}, {1, 1}},
                                        {{0.5f, -0.5f, 0}, {1, -1}}};
  // A square of size 1 around its node, made of the triangles 0, 1, 2 and 3, 0, 2. The second pair
  // of each corner runs from -1 to 1, with 0 in the middle.
  _shadow = Engine::Mesh::Create(corners, {{0, 1, 2, 3, 0, 2}}, Engine::CpuCopy::Keep);
  _shadowMaterial = std::make_shared<Engine::Material>("CharacterShadow");
  auto& loop = Engine::FrameLoop::Current();
  WhileLoaded(loop.Add(Engine::Phase::AfterLateUpdate, "CharacterRigs", [this] { UpdateRigs(); }));
  WhileLoaded(loop.Add(Engine::Phase::AfterLateUpdate, "CharacterBones",
                       [this, &loop] { _rendering->Update(loop.Time().delta); }));
}

void CharacterManager::Unload() {
  // The list is emptied before any node is destroyed, so the loop runs over its own copy, whatever
  // happens to _rigs meanwhile.
  for (auto& rig : std::exchange(_rigs, {})) {
    if (rig) rig->Owner().DestroyNow();
  }
  _skeleton = nullptr;
  _bodyFlesh = nullptr;
  _rendering = nullptr;
  _shadow = nullptr;
  _shadowMaterial = nullptr;
}

// They are worn like clothes, but no server knows them.
void CharacterManager::RememberBodySizes() {
  for (auto id : HumanoidBodySizes) {
    const std::string name(id);
    Module::Get<IDescriptors>().Remember(ClothingDescriptor::MakeLocal(name, name, ClothingType::Effect));
  }
}

// Shadows lie on all that is part of the floor, and below all that stands on it.
Engine::Node& CharacterManager::AddShadow(Engine::Node& parent) {
  auto& renderer = parent.AddChild("Shadow").Add<Engine::MeshRenderer>();
  renderer.SetMesh(_shadow);
  renderer.SetMaterial(_shadowMaterial);
  renderer.SetSortOrder(-1);
  return renderer.Owner();
}

// In a larger crowd nobody can be told from the others, and drawing all of them takes seconds: whoever came last isn't
// drawn until there is room.
constexpr int MostInSight = 300;

void CharacterManager::UpdateRigs() {
  std::map<const Engine::Scene*, int> inSight;
  // By index, with the size read anew each time and the entry copied, so that Update may change
  // the list.
  for (size_t i = 0; i < _rigs.size(); ++i) {
    const auto rig = _rigs[i];
    if (rig) Guarded([&] { rig->Update(); });
    if (!rig) continue;
    // Rigs out of sight take up no room. One that is left out counts without being asked, since
    // this loop has hidden its parts itself.
    if (!rig->_isLeftOut && !rig->Renderer().Owner().Get<Engine::MeshRenderer>()->IsVisible()) continue;
    // Each scene has its own count. The 300th is still drawn and the 301st is not; once one before
    // it goes, it becomes the 300th and is shown again.
    const bool isLeftOut = ++inSight[&rig->Owner().GetScene()] > MostInSight;
    // The parts are touched only when the state changes, not in every frame.
    if (std::exchange(rig->_isLeftOut, isLeftOut) == isLeftOut) continue;
    rig->Owner().ForEachBelow<Engine::MeshRenderer>([=](auto& part) { part.SetHidden(isLeftOut); }, true);
  }
}

bool CharacterManager::IsWalkAnimation(CharacterAnimationType type) {
  return type == Walk || type == WalkDiagonal || type == WalkVertical;
}
bool CharacterManager::IsJogAnimation(CharacterAnimationType type) {
  return type == Jog || type == JogDiagonal || type == JogVertical;
}
bool CharacterManager::IsRunAnimation(CharacterAnimationType type) {
  return type == Run || type == RunDiagonal || type == RunVertical;
}
// Covers the diagonal and vertical forms too, nine types in all.
bool CharacterManager::IsMoveAnimation(CharacterAnimationType type) {
  return IsWalkAnimation(type) || IsJogAnimation(type) || IsRunAnimation(type);
}

}  // namespace Vaziza
