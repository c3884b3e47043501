/*
 * Passes editing calls on to the open editor's stack and keeps the nodes that commands take out of
 * a scene. Save moves them below an inactive holder in their own scene, made when first needed;
 * Unload destroys the holders.
 */
#include "core/UndoManager.h"

#include "engine/scene/Scene.h"

namespace Vaziza::Design {

MODULE_CLASS(UndoManager)

void UndoManager::Unload() {
  for (auto& holder : std::exchange(_saved, {})) {
    if (holder) holder->Destroy();
  }
}

void UndoManager::Do(std::unique_ptr<UndoCommand> command, bool group, UndoCommand::Callback callback) {
  Current().Do(std::move(command), group, std::move(callback));
}

UndoStack& UndoManager::Current() const {
  auto* stack = Stack();
  if (!stack) throw Error("there is nothing to undo: no editor is open");
  return *stack;
}

void UndoManager::Save(Engine::Node& node) {
  // Drops holders that are gone, because the search below dereferences each one.
  std::erase_if(_saved, [](auto& holder) { return !holder; });
  auto found = std::ranges::find_if(_saved, [&](auto& holder) { return &holder->GetScene() == &node.GetScene(); });
  if (found == _saved.end()) {
    auto& holder = node.GetScene().AddNode("Undo");
    holder.SetActive(false);
    found = _saved.insert(_saved.end(), &holder);
  }
  node.SetParent(**found);
}

}  // namespace Vaziza::Design
