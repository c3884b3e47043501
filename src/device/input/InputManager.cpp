/*
 * Binds keys to signals, in one list of actions for the room chat and one for the editor.
 * LoadAsync builds both, SetEnabled switches a whole list, and a key that is pressed dispatches a
 * default-made signal of the type its action was built with. Quiet actions first ask whether the
 * edit overlay is shown.
 */
#include "device/input/InputManager.h"

#include "device/input/InputSignals.h"
#include "engine/ui/EditOverlay.h"

namespace Vaziza {

MODULE_CLASS(InputManager)

namespace {

using Engine::Key;

// Escape is the way back, everywhere.
template <class S>
std::unique_ptr<Engine::InputAction> MakeAction(std::vector<Engine::InputAction::Binding> bindings) {
  auto action = std::make_unique<Engine::InputAction>(Engine::InputQueue::Current(), std::move(bindings));
  action->performed = [] { Signal::Dispatch(S()); };
  return action;
}

// For keys that texts need as well: they have them while one is being written.
template <class S>
std::unique_ptr<Engine::InputAction> MakeQuietAction(std::vector<Engine::InputAction::Binding> bindings) {
  auto action = MakeAction<S>(std::move(bindings));
  // Replaces the callback that MakeAction set. The overlay is asked at each press, and a press
  // while it is shown is dropped, not kept for later.
  action->performed = [] {
    if (!Engine::EditOverlay::Current().IsShown()) Signal::Dispatch(S());
  };
  return action;
}

}  // namespace

Task<> InputManager::LoadAsync(Ref<AsyncContext>) {
  using namespace Signals;
  constexpr Engine::Modifiers Control{.control = true};
  // Each load appends, so Unload has to come before another one, or every key would have two
  // actions.
  _roomChatActions.push_back(MakeAction<ChatHistoryFirstButton>({{Key::Home, Control}}));
  _roomChatActions.push_back(MakeAction<ChatHistoryLastButton>({{Key::End, Control}}));
  _roomChatActions.push_back(MakeAction<ChatHistoryPageUpButton>({{Key::PageUp}}));
  _roomChatActions.push_back(MakeAction<ChatHistoryPageDownButton>({{Key::PageDown}}));
  // Quiet, since Enter belongs to the text while one is written; the paging keys above work even
  // then.
  _roomChatActions.push_back(MakeQuietAction<BeginChatButton>({{Key::Enter}}));
  _roomChatActions.push_back(MakeAction<ChatHistoryCloseButton>({{Key('w'), Control}}));
  _roomChatActions.push_back(MakeAction<AvatarCenterCamera>({{Key('e'), Control}}));

  // Either key sends the same signal.
  _editorActions.push_back(MakeQuietAction<EditorDelete>({{Key::Delete}, {Key::Backspace}}));
  _editorActions.push_back(MakeQuietAction<EditorForward>({{Key::Up}}));
  _editorActions.push_back(MakeQuietAction<EditorBackward>({{Key::Down}}));
  _editorActions.push_back(MakeQuietAction<EditorRight>({{Key::Right}}));
  _editorActions.push_back(MakeQuietAction<EditorLeft>({{Key::Left}}));
  _editorActions.push_back(MakeQuietAction<EditorUp>({{Key::PageUp}}));
  _editorActions.push_back(MakeQuietAction<EditorDown>({{Key::PageDown}}));
  _editorActions.push_back(MakeQuietAction<EditorRotate>({{Key('r')}}));
  _editorActions.push_back(MakeQuietAction<EditorFrame>({{Key('f')}}));
  co_return;
}

void InputManager::Unload() {
  _roomChatActions.clear();
  _editorActions.clear();
}

bool InputManager::IsAltPressed() const { return ForceAltPressed || Engine::InputQueue::Current().IsDown(Key::Alt); }

void InputManager::SetEnabled(Actions& actions, bool enabled) {
  // The lists are empty before LoadAsync and after Unload, so a call at such a time reaches no
  // action.
  for (auto& action : actions) action->SetEnabled(enabled);
}

}  // namespace Vaziza
