#pragma once

namespace Vaziza::Engine {
class Node;
}

// Changes that can be taken back: editors make each of theirs through a command.
namespace Vaziza::Design {

class UndoStack;

class UndoCommand {
 public:
  using Callback = std::function<void(UndoCommand&)>;

  virtual ~UndoCommand() = default;
  virtual bool DoesModifyWorkspace() const { return true; }
  // Its stack lets go of it for good. One that merged into an older command is dropped without this call: the older one
  // may still need what it would destroy.
  virtual void Dispose() {}

  // For Apply to tell what it is asked for. Exactly one is true.
  bool IsDo() const { return !_isUndo && !_applied; }
  bool IsUndo() const { return _isUndo; }
  bool IsRedo() const { return !_isUndo && _applied; }
  int GroupIndex() const { return _groupIndex; }
  UndoStack* Stack() const { return _stack; }  // the one that applied it last

 protected:
  virtual void Apply() = 0;  // makes the change, or takes it back
  virtual bool CollapseInto(UndoCommand&) { return false; }  // whether it merged itself into that earlier one
  void Save(Engine::Node& node);  // for what it takes out of the scene: keeps it hidden, so that it can come back

 private:
  friend class UndoStack;
  bool _applied = false, _isUndo = false;
  int _groupIndex = 0;
  UndoStack* _stack = nullptr;
  Callback _callback;
};

struct CommandApplied {  // a signal
  UndoCommand& Command;
};

// Commands of one group are undone and done again together.
class UndoStack {
 public:
  ~UndoStack() { Clear(); }
  Weak<UndoStack> Share() const { return _self; }  // for those who may outlive it

  // Applies the command, in the current group or a new one. The callback follows every application.
  void Do(std::unique_ptr<UndoCommand> command, bool group = false, UndoCommand::Callback callback = nullptr);
  void Undo();
  void UndoAll();
  void Redo();
  void BeginGroup() { ++_groupIndex; }  // the next commands that join a group join this one
  void Clear();
  void ClearRedo();
  void RemoveTopUndo() { RemoveTop(_undo); }
  void RemoveTopRedo() { RemoveTop(_redo); }

  int CurrentGroupIndex() const { return _currentGroupIndex; }  // of the top command; 0 if there is none
  int UndoCount() const { return int(_undo.size()); }
  int RedoCount() const { return int(_redo.size()); }
  bool IsEmpty() const { return _undo.empty(); }  // nothing to undo
  UndoCommand* UndoTop() const { return _undo.empty() ? nullptr : _undo.back().get(); }
  UndoCommand* RedoTop() const { return _redo.empty() ? nullptr : _redo.back().get(); }
  bool HasAny(const std::function<bool(const UndoCommand&)>& test) const;  // among those that can be undone

 private:
  const Ref<UndoStack> _self{this, [](UndoStack*) {}};
  using Commands = std::vector<std::unique_ptr<UndoCommand>>;
  void Apply(UndoCommand& command);
  void MoveGroup(Commands& from, Commands& to);
  static void RemoveTop(Commands& commands);
  static void DisposeAll(Commands& commands);

  Commands _undo, _redo;
  int _groupIndex = 1, _currentGroupIndex = 0;
};

}  // namespace Vaziza::Design
