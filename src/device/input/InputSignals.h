#pragma once

// What the user asks for with the keyboard.
namespace Vaziza::Signals {

struct AvatarCenterCamera {};

struct ChatHistoryFirstButton {};
struct ChatHistoryLastButton {};
struct ChatHistoryPageUpButton {};
struct ChatHistoryPageDownButton {};
struct BeginChatButton {};
struct ChatHistoryCloseButton {};

// In the room designer
struct EditorDelete {};
struct EditorForward {};
struct EditorBackward {};
struct EditorRight {};
struct EditorLeft {};
struct EditorUp {};
struct EditorDown {};
struct EditorRotate {};
struct EditorFrame {};  // shows the selection as large as possible

}  // namespace Vaziza::Signals
