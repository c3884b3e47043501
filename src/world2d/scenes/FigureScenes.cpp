/*
 * Makes scenes with one figure and hands them over when it can be seen. Each InstantiateAsync
 * gives PresentAsync a function that adds the figure; PresentAsync creates the scene, calls it,
 * marks the scene as loaded and waits. If any step after the creation throws, the scene is
 * disposed of and the error goes on to the caller.
 */
#include "world2d/scenes/FigureScenes.h"

#include "world2d/behaviour/IdleBehaviours.h"
#include "world2d/characters/Avatar2D.h"

namespace Vaziza::VirtualWorld {

namespace {

template <class T, class F>
Task<Engine::Handle<T>> PresentAsync(Ref<const VirtualSceneTemplate> prefab, F addSomebody) {
  const Engine::Handle scene(&VirtualScene::Instantiate<T>(*prefab));
  try {
    addSomebody(*scene);
    scene->MarkLoaded();
    co_await scene->WaitUntilSeen();
  } catch (...) {
    // The scene may have gone during the wait, which throws in that case too; the handle is empty
    // then.
    if (scene) scene->Dispose();
    throw;
  }
  co_return scene;
}

}  // namespace

// --- The closet

Task<Engine::Handle<ClosetRoom>> ClosetRoom::InstantiateAsync(Ref<const VirtualSceneTemplate> prefab, Outfit outfit,
                                                              std::string animation) {
  return PresentAsync<ClosetRoom>(std::move(prefab), [outfit, animation](ClosetRoom& room) {
    room._character = &room.AddCharacter({outfit});
    room._character->SetPet(outfit.Pet(), true);
    room._character->SetUsualBehaviour(IdleInNewClothes(animation.empty() ? "idle" : animation));
  });
}

void ClosetRoom::Show(Shot shot) {
  for (size_t i = 0; i < _cameras.size(); ++i) {
    // The default shot has no entry, so Face, which is 1, is at index 0. For Default all three go
    // off, which leaves AvatarCamera.
    if (_cameras[i]) _cameras[i]->SetEnabled(Shot(i + 1) == shot);
  }
}

DATA_CLASS(ClosetRoomTemplate)

void ClosetRoomTemplate::ReadFields(Engine::DataReader& fields) {
  CharacterRoomTemplate::ReadFields(fields);
  FIELDS(faceCamera, hairCamera, petCamera);
}

void ClosetRoomTemplate::Build(Engine::Node& node) const {
  auto& room = node.Add<ClosetRoom>(settings, figures);
  Furnish(room);
  size_t i = 0;
  // In the order of the shots, as Show finds them by their index.
  for (auto* camera : {&faceCamera, &hairCamera, &petCamera}) {
    auto& added = node.AddChild("Camera").Add<VirtualCamera>(*camera);
    added.LookAt = &node;
    room._cameras[i++] = &added;
  }
  room.Show(ClosetRoom::Shot::Default);
}

// --- Poses

Task<Engine::Handle<PoseScene>> PoseScene::InstantiateAsync(Ref<const VirtualSceneTemplate> prefab, Outfit outfit) {
  return PresentAsync<PoseScene>(std::move(prefab), [outfit](PoseScene& room) {
    room._character = &room.AddCharacter({outfit});
    room._character->SetPet(outfit.Pet(), true);
  });
}

DATA_CLASS(PoseSceneTemplate)

}  // namespace Vaziza::VirtualWorld
