/*
 * Keeps the worlds of virtual scenes alive. VirtualScene adds them to _worlds, and Sweep drops
 * those whose scene is disposed.
 */
#include "world/VirtualSceneManager.h"

#include "engine/scene/Scene.h"

namespace Vaziza {

MODULE_CLASS(VirtualSceneManager)

VirtualSceneManager::VirtualSceneManager() = default;
VirtualSceneManager::~VirtualSceneManager() = default;

Task<> VirtualSceneManager::LoadAsync(Ref<AsyncContext>) {
  // Numbers start from 1 again, so no scene from before may still hold one.
  VirtualSceneGroupIdStore::Reset();
  if (!defaultGroup) defaultGroup = Engine::DataAsset::Create<VirtualSceneGroup>();
  _sweeping = Engine::FrameLoop::Current().Add(Engine::Phase::EndOfFrame, "VirtualScenes", [this] { Sweep(); });
  co_return;
}

void VirtualSceneManager::Unload() {
  _sweeping.Close();
  _worlds.clear();
}

// Runs at the end of the frame, since Dispose destroys only the scene's node and leaves the world
// around it.
void VirtualSceneManager::Sweep() {
  std::erase_if(_worlds, [](auto& world) { return !world.content; });
}

}  // namespace Vaziza
