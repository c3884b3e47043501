/*
 * Keeps the whisperer given to SetFrom, stays hidden while there is none, and hands that user to
 * OnPress when pressed.
 */
#include "screens/chat/UIChatWhisperBubble.h"

#include "l10n/strings/screens/chat.h"
#include "social/StringExtensions.h"
#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIChatWhisperBubble, UIView)

void UIChatWhisperBubble::Bind() {
  SetDisplay(false);
  BindPress(*this, [this] {
    if (OnPress && _from) OnPress(*_from);
  });
}

void UIChatWhisperBubble::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnPress = nullptr;
}

void UIChatWhisperBubble::SetFrom(Ref<User> user) {
  _from = std::move(user);
  SetDisplay(_from != nullptr);
  // Only the picture is unloaded; the label keeps its old text, which cannot be seen while the
  // bubble is hidden.
  if (!_from) return _thumbnail->Unload();
  _thumbnail->Load(_from);
  _label->SetEmojiPrelocalizedText(Strings::user_whispered.Format(Boldened(_from->Name)));
}

}  // namespace Vaziza::UI
