/*
 * Applies commands and moves them between the undo and the redo list by groups. The same Apply
 * makes, takes back and repeats a change; two flags tell the command which is meant. Do puts a new
 * command on the undo list unless an earlier one of its group absorbs it, while Undo and Redo go
 * through MoveGroup.
 */
#include "core/UndoStack.h"

#include "core/UndoManager.h"

namespace Vaziza::Design {

void UndoCommand::Save(Engine::Node& node) { Module::Get<IUndo>().Save(node); }

void UndoStack::Apply(UndoCommand& command) {
  command._stack = this;
  command.Apply();
  // The change is made, whatever those say who hear of it.
  Guarded([&] {
    if (command._callback) command._callback(command);
    Signal::Dispatch(CommandApplied{command});
  });
  // Reached only if the change succeeded. A new command has neither flag set, both before its
  // undo, and only _applied before a redo.
  command._applied = true;
  command._isUndo = !command._isUndo;
}

void UndoStack::Do(std::unique_ptr<UndoCommand> command, bool group, UndoCommand::Callback callback) {
  if (!group) BeginGroup();
  command->_callback = std::move(callback);
  command->_groupIndex = _groupIndex;
  Apply(*command);
  // With groups 3, 4, 4 on the list, a new command of group 4 is offered to those two at most,
  // latest first.
  for (size_t i = _undo.size(); i-- > 0 && _undo[i]->_groupIndex == command->_groupIndex;) {
    if (command->CollapseInto(*_undo[i])) return;
  }
  _currentGroupIndex = command->_groupIndex;
  _undo.push_back(std::move(command));
  ClearRedo();
}

void UndoStack::Undo() {
  MoveGroup(_undo, _redo);
  _currentGroupIndex = _undo.empty() ? 0 : _undo.back()->_groupIndex;
}

void UndoStack::Redo() {
  if (_redo.empty()) return;
  _currentGroupIndex = _redo.back()->_groupIndex;
  MoveGroup(_redo, _undo);
}

void UndoStack::UndoAll() {
  while (!_undo.empty()) Undo();
}

// Listeners see the counts without the command that is being applied; if that fails, it stays where it was.
void UndoStack::MoveGroup(Commands& from, Commands& to) {
  if (from.empty()) return;
  // Of groups 1, 2, 2 the last two move over in reverse, so Redo applies them in their first
  // order.
  for (int group = from.back()->_groupIndex; !from.empty() && from.back()->_groupIndex == group;) {
    auto command = std::move(from.back());
    from.pop_back();
    try {
      Apply(*command);
    } catch (...) {
      from.push_back(std::move(command));
      throw;
    }
    to.push_back(std::move(command));
  }
}

void UndoStack::RemoveTop(Commands& commands) {
  if (commands.empty()) return;
  auto command = std::move(commands.back());
  commands.pop_back();
  command->Dispose();
}

void UndoStack::DisposeAll(Commands& commands) {
  // The list is emptied first, and a Dispose that fails does not keep the others from theirs.
  for (auto& command : std::exchange(commands, {})) Guarded([&] { command->Dispose(); });
}

void UndoStack::ClearRedo() { DisposeAll(_redo); }

void UndoStack::Clear() {
  DisposeAll(_undo);
  DisposeAll(_redo);
  _groupIndex = 1;
  _currentGroupIndex = 0;
}

bool UndoStack::HasAny(const std::function<bool(const UndoCommand&)>& test) const {
  return std::ranges::any_of(_undo, [&](auto& command) { return test(*command); });
}

}  // namespace Vaziza::Design
