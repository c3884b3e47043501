#pragma once
#include "l10n/LocalizedString.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIImage;
class UILabel;

// What a list shows that has nothing to show.
class UIEmptyState : public UIView {
  VIEW(UIEmptyState)

 public:
  static constexpr std::string_view UssIconPrivate = "icon-private";

  static Ref<UIEmptyState> Instantiate(LocalizedString text);
  void Bind(LocalizedString text, std::string_view imageClass = {});
  void UpdateImageClass(std::string_view imageClass);  // empty: the default one
  void SetEmptyMessage(const std::string& key);        // for markup
  void AddButton(LocalizedString text, std::function<void()> onPress);  // to what would fill the list

 protected:
  using UIView::Bind;
  void OnDisplayBegin() override;

 private:
  BIND(UILabel, _emptyLabel);
  BIND(UIImage, _emptyImage);
  std::string _emptyMessage, _emptyImageClass{UssIconPrivate};
};

}  // namespace Vaziza::UI
