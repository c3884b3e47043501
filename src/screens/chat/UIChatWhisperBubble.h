#pragma once
#include "ui/UIView.h"

namespace Vaziza {
class User;
}

namespace Vaziza::UI {

class UILabel;
class UIUserThumbnail;

// Says that somebody has whispered to the user. A press leads to an answer that nobody else reads.
class UIChatWhisperBubble final : public UIView {
  VIEW(UIChatWhisperBubble)

 public:
  std::function<void(const User& from)> OnPress;
  const Ref<User>& From() const { return _from; }
  void SetFrom(Ref<User> user);  // none: it is not shown

 protected:
  void Bind() override;
  void ForgetCallbacks() override;

 private:
  BIND(UIUserThumbnail, _thumbnail);
  BIND(UILabel, _label);
  Ref<User> _from;
};

}  // namespace Vaziza::UI
