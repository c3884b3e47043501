#include "world2d/scenes/FigureScenes.h"

#include "world2d/behaviour/IdleBehaviours.h"
#include "world2d/characters/Avatar2D.h"

namespace Vaziza::VirtualWorld {

// --- The closet

Task<Engine::Handle<ClosetRoom>> ClosetRoom::InstantiateAsync(Ref<const VirtualSceneTemplate> prefab, Outfit outfit,
                                                              std::string animation) {
  if (animation.empty()) animation = "idle";
  const Engine::Handle scene(&VirtualScene::Instantiate<ClosetRoom>(*prefab));
  try {
    auto& character = scene->AddCharacter({outfit});
    scene->_character = &character;
    character.SetPet(outfit.Pet(), true);
    character.SetUsualBehaviour(IdleInNewClothes(animation));
    scene->MarkLoaded();
    co_await scene->WaitUntilSeen();
  } catch (...) {
    if (scene) scene->Dispose();
    throw;
  }
  co_return scene;
}

void ClosetRoom::Show(Shot shot) {
  for (size_t i = 0; i < _cameras.size(); ++i) {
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
  for (auto* camera : {&faceCamera, &hairCamera, &petCamera}) {
    auto& added = node.AddChild("Camera").Add<VirtualCamera>(*camera);
    added.LookAt = &node;
    room._cameras[i++] = &added;
  }
  room.Show(ClosetRoom::Shot::Default);
}

// --- Poses

Task<Engine::Handle<PoseScene>> PoseScene::InstantiateAsync(Ref<const VirtualSceneTemplate> prefab, Outfit outfit) {
  const Engine::Handle scene(&VirtualScene::Instantiate<PoseScene>(*prefab));
  try {
    auto& character = scene->AddCharacter({outfit});
    scene->_character = &character;
    character.SetPet(outfit.Pet(), true);
    scene->MarkLoaded();
    co_await scene->WaitUntilSeen();
  } catch (...) {
    if (scene) scene->Dispose();
    throw;
  }
  co_return scene;
}

DATA_CLASS(PoseSceneTemplate)

}  // namespace Vaziza::VirtualWorld
