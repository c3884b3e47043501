#pragma once
#include "social/TextLimits.h"

namespace Vaziza::UI {

class UITextCommands;
class UITextField;
class UITextFieldCounter;
class UIUserSuggestions;

// What a post or profile says, while it is written: with people and commands to choose from, and a count of what is
// left. Whoever has the field disposes this with it.
class PostWords {
 public:
  void Attach(const Ref<UITextField>& field, UITextFieldCounter& counter, std::function<void()> onChange,
              int maxLength = TextLimits::Post);
  void Dispose();

  void Edit(const std::string& text);  // what others wrote or the user wrote before
  void KeepDraft(std::string place);   // begins with what was written there and not posted
  void ForgetDraft();                  // it was
  std::string Text() const;            // as it is sent
  bool Fits() const;

 private:
  std::string _place;  // of the draft; empty: none is kept
  Ref<UITextField> _field;
  Ref<UITextFieldCounter> _counter;
  Ref<UIUserSuggestions> _userSuggestions;
  Ref<UITextCommands> _textCommands;
};

}  // namespace Vaziza::UI
