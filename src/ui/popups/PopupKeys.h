#pragma once

namespace Vaziza::Engine {
class Panel;
class VisualElement;
}

namespace Vaziza::UI {

class UIPopup;
class UIView;

struct PopupsChanged {};  // one has come, leaves, or stays after all

// The system's back key, a second time within a moment: whoever does that wants out of what a world's scripts have
// opened, whatever these answer.
struct BackPressedTwice {
  bool* IsAnswered;  // there was something
};

Ref<UIPopup> TopmostPopup(const Engine::VisualElement& below);  // none if none is open

// What the Tab key stays in: the topmost popup, or the dialog or menu of a wide screen. None if nothing is open.
Ref<Engine::VisualElement> TopmostDialog(const Engine::VisualElement& below);
Ref<Engine::VisualElement> DialogOver(const Engine::VisualElement& element);  // the same, unless the element is in it

// Pages may have others in a part of them: those go first. False if each of them shows its first page.
bool GoToPageBefore(Engine::VisualElement& dialog);

// Answers the back key after the views in that dialog, but before all that lies below it, also when these are all shown
// again because the page over them has gone.
Connection AnswerBackKey(UIView& dialog, std::function<bool()> answer);

// As soon as these buttons are seen, the first one takes the Return key, unless somebody types elsewhere.
void AnswerWithReturn(Engine::VisualElement& buttons);
// Also whoever types in one of these fields.
void AnswerWithReturn(Engine::VisualElement& buttons, Engine::VisualElement& fields);

// What one taps anywhere, to see what comes.
void GoOnWithReturn(Engine::VisualElement& element, std::function<void()> goOn);

// Where nothing has the focus, Return presses what is in front: one of these, or a "_gotItButton". Whoever was typing when
// it came, and types on, answers nothing, nor does who presses Return twice.
void InstallReturnKey(Engine::Panel& panel);

}  // namespace Vaziza::UI
