#pragma once
#include "engine/window/InputQueue.h"

namespace Vaziza {

// Turns keys into signals: InputSignals.h. Screens switch them on while they have use for them.
class InputManager final : public ModuleOf<InputManager> {
 public:
  bool ForceAltPressed = false;  // for devices without a keyboard
  bool ForceTouchInput = false;

  Engine::DisplayPoint PointerPosition() const { return Engine::InputQueue::Current().PointerPosition(); }
  bool IsAltPressed() const;

  void EnableRoomChatActions() { SetEnabled(_roomChatActions, true); }
  void DisableRoomChatActions() { SetEnabled(_roomChatActions, false); }
  void EnableEditorInput() { SetEditorInput(true); }
  void DisableEditorInput() { SetEditorInput(false); }
  bool IsEditorInputEnabled() const { return _isEditorEnabled; }

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;

 private:
  using Actions = std::vector<std::unique_ptr<Engine::InputAction>>;
  static void SetEnabled(Actions& actions, bool enabled);
  void SetEditorInput(bool enabled) { SetEnabled(_editorActions, _isEditorEnabled = enabled); }

  Actions _roomChatActions, _editorActions;
  bool _isEditorEnabled = false;
};

}  // namespace Vaziza
