/*
 * Declares the cell that presents one user among suggestions; Instantiate makes it and fills it
 * for the user it is given.
 */
#pragma once
#include "ui/UIView.h"

namespace Vaziza {
class User;
}

namespace Vaziza::UI {

class UILabel;
class UIUserThumbnail;

// Somebody whose name may be meant.
class UIWhisperSuggestionCell : public UIView {
  VIEW(UIWhisperSuggestionCell)

 public:
  static Ref<UIWhisperSuggestionCell> Instantiate(const Ref<User>& user);

 private:
  BIND(UIUserThumbnail, _thumbnail);
  BIND(UILabel, _username);
  BIND(UILabel, _displayName);
};

}  // namespace Vaziza::UI
