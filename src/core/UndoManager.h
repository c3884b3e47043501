#pragma once
#include "core/UndoStack.h"
#include "engine/Handle.h"

namespace Vaziza::Design {

class IUndo {
 public:
  virtual ~IUndo() = default;
  virtual UndoStack* Stack() const = 0;  // of the editor that is open
  virtual void SetStack(UndoStack* stack) = 0;
  virtual void Do(std::unique_ptr<UndoCommand> command, bool group = false,
                  UndoCommand::Callback callback = nullptr) = 0;
  virtual void Undo() = 0;
  virtual void BeginGroup() = 0;
  virtual void Save(Engine::Node& node) = 0;
};

class UndoManager final : public ModuleOf<UndoManager, IUndo> {
 public:
  void Unload() override;

  UndoStack* Stack() const override { return _stack.lock().get(); }
  void SetStack(UndoStack* stack) override { _stack = stack ? stack->Share() : Weak<UndoStack>(); }
  void Do(std::unique_ptr<UndoCommand> command, bool group, UndoCommand::Callback callback) override;
  void Undo() override { Current().Undo(); }
  void BeginGroup() override { Current().BeginGroup(); }
  void Save(Engine::Node& node) override;

 private:
  UndoStack& Current() const;  // throws while no editor is open

  Weak<UndoStack> _stack;  // an editor may close without taking it away
  std::vector<Engine::Handle<Engine::Node>> _saved;  // inactive nodes that hold what commands removed, one a scene
};

}  // namespace Vaziza::Design
