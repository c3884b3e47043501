#include "screens/example/UIExampleCell.h"

#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIExampleCell, UIView)

Ref<UIExampleCell> UIExampleCell::Instantiate(const Ref<User>& user, std::function<void()> onUnblock) {
  auto cell = UIView::Instantiate<UIExampleCell>();
  cell->_thumbnail->Load(user, fbs::geometry::IsoDirection::BackRight);
  cell->_name->SetEmojiPrelocalizedText(user->Name);
  BindPress(*cell->_unblock, std::move(onUnblock));
  return cell;
}

}  // namespace Vaziza::UI
