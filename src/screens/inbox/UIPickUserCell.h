#pragma once
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza {
class User;
}

namespace Vaziza::UI {

class UILabel;
class UIUserThumbnail;

// Somebody who can be chosen: then the tile at the end of the line is lit.
class UIPickUserCell : public UIRecyclableCell {
  VIEW(UIPickUserCell)

 public:
  void Show(const Ref<User>& user, bool isChosen, std::function<void()> onPress);  // none: it is as it is
  void Explain(LocalizedString why);  // why there is nothing to choose

 private:
  BIND(UIUserThumbnail, _thumbnail);
  BIND(UILabel, _displayName);
  BIND(UILabel, _username);
  BIND(VisualElement, _toggle);
};

}  // namespace Vaziza::UI
