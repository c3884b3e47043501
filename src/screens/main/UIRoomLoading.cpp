#include "screens/main/UIRoomLoading.h"

#include "social/User.h"
#include "ui/images/UserImages.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRoomLoading, UIView)

Ref<UIRoomLoading> UIRoomLoading::Instantiate(const std::optional<LoadingInfo>& info) {
  auto view = UIView::Instantiate<UIRoomLoading>();
  view->_place->SetDisplay(info.has_value());
  if (!info) return view;
  if (!info->ImageUrl.empty()) view->_background->Load(info->ImageUrl, {.resizeMode = ImageResizeMode::ScaleToFill});
  view->_thumbnail->SetDisplay(!info->IconUrl.empty());
  if (!info->IconUrl.empty()) view->_thumbnail->Load(info->IconUrl, {.resizeMode = ImageResizeMode::ScaleToFill});
  view->_name->SetEmojiPrelocalizedText(info->Name);
  view->_createdBy->SetDisplay(!info->OwnerName.empty());
  view->_createdBy->SetPrelocalizedText(Strings::by_user.Format(info->OwnerName));
  return view;
}

void UIRoomLoading::Bind() {
  if (User::Local()) _person->Load(User::Local());
  BindPress(*_cancelButton, [this] {
    if (auto cancel = OnCancel) cancel();
  });
}

void UIRoomLoading::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnCancel = nullptr;
}

}  // namespace Vaziza::UI
