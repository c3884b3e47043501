#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIImage;
class UILabel;

// A row of the settings: a title, and what there is to set.
class UISettingElement : public UIView {
  VIEW(UISettingElement)

 public:
  void SetTitle(std::string title);
  void SetTitleAttribute(const std::string& title);  // for markup: the key of a text, or the text itself

 protected:
  void OnCreated() override;

 private:
  bool IsFirst() const;

  Ref<UILabel> _title;
};

}  // namespace Vaziza::UI
