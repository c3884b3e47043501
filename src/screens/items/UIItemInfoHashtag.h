#pragma once
#include "items/ItemInfoConfiguration.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UILabel;

// What people write when they post about an item. It leads to their posts.
class UIItemInfoHashtag : public UIView {
  VIEW(UIItemInfoHashtag)

 public:
  void SetUp(const ItemInfoConfiguration& about);

 protected:
  void Bind() override;

 private:
  void Open();
  void ShowMenu();

  BIND(UILabel, _hashtagLabel);
  std::string _hashtag;
};

}  // namespace Vaziza::UI
