#pragma once
#include "l10n/LocalizedString.h"
#include "ui/fields/UITextFieldBase.h"

namespace Vaziza {
class AsyncContext;
}

namespace Vaziza::UI {

class UILabel;

enum class NativeKeyboardType { Text, EmailAddress, Password, Number, NumberPassword };
enum class NativeKeyboardReturnType { Default, Send, Search };
enum class NativeKeyboardContentType { Default, PhoneNumber, OneTimePassword };

// The keyboard on the screen takes another part of it. Heights are in pixels.
struct NativeKeyboardSizeChanged {
  float From = 0, To = 0;
  float Duration = 0.2f;  // of its movement, in seconds
  bool IsKeyboardVisible() const { return To > 0; }
};

// The text field that screens use. Its text is edited in the engine's edit overlay; what is typed in one frame arrives
// as one change.
class UITextField : public UITextFieldBase {
  ELEMENT(UITextField)

 public:
  UITextField();
  ~UITextField() override;

  static UITextField* FocusedTextField() { return s_current; }  // none if another element has the focus, or none has
  static bool IsTextFieldFocused() { return s_current != nullptr; }
  // For whoever knows the keyboard on the screen: how much of it that covers now, in pixels.
  static void OnKeyboardSizeChanged(int height);

  // What the keyboard offers. Those for numbers write nothing else.
  NativeKeyboardType TouchKeyboardType = NativeKeyboardType::Text;
  NativeKeyboardReturnType TouchKeyboardReturnType = NativeKeyboardReturnType::Default;
  NativeKeyboardContentType TouchKeyboardContentType = NativeKeyboardContentType::Default;
  bool DisableAutocorrection = false;

  int InputLengthLimit = -1;  // in characters as users see them; a longer text stays, and is marked
  bool ShowPlaceholderOnEmptyFocus = false;

  void SetValueWithoutNotify(std::string value) override;

  // Shows the links in it as their readers see them, until it is edited. Names that have to be asked for come later.
  void SetDecoratedValueWithoutNotify(std::string text);
  void CancelPendingMentionsFetch();

  void SetPlaceholderText(LocalizedString text);
  void SetPlaceholderText(std::string_view text);
  void SetPlaceholderKey(const std::string& key);  // for markup: of the program's texts, or else the text itself

  bool EnableMarkup() const { return InputPart()->TextPart()->EnableRichText(); }
  void SetEnableMarkup(bool enable);
  void SetBigEmojis(bool allow) { _bigEmojis = allow; }  // for a text that is nothing but a few of them
  bool ShowClearButton() const { return _clearButton != nullptr; }
  void SetShowClearButton(bool show);
  bool ShowSearchIcon() const { return _searchIcon != nullptr; }
  void SetShowSearchIcon(bool show);

  void BlurOnReturn();
  void SendOnReturn(std::function<void()> send);  // of several lines, for chats
  float MeasureTextHeight() const;  // of the value, as wide as the field is now
  float LeftTextMargin() const { return InputPart()->ResolvedStyle().Margin().left; }

  void ForgetCallbacks() override;

 protected:
  void OnIsPasswordFieldChanged() override;
  std::string ShownText(const std::string& value) const override;
  bool Accepts(std::string_view text) const override;
  void BeginEditing() override;
  void EndEditing() override;
  Engine::EditOverlay::Callbacks Callbacks() override;

 private:
  void TakeTyped();
  void UpdatePlaceholder();

  static inline UITextField* s_current = nullptr;  // the one that is being edited

  Ref<UILabel> _placeholder;
  Ref<Engine::VisualElement> _clearButton, _searchIcon, _showPasswordButton;
  bool _showPassword = false, _bigEmojis = false;
  std::optional<std::string> _waiting;    // what was typed in this frame
  std::optional<std::string> _decorated;  // the value with its links
  Ref<AsyncContext> _mentionsFetch;
};

}  // namespace Vaziza::UI
