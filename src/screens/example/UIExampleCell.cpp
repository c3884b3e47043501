/*
 * Fills a row with a user's picture and name, and passes a press on its button to the callback
 * last given to Show.
 */
#include "screens/example/UIExampleCell.h"

#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIExampleCell, UIRecyclableCell)
VIEW_CLASS(UIExampleSkeletonCell, UIRecyclableCell)

void UIExampleCell::Bind() {
  BindPress(*_unblock, [this] {
    // Read at the moment of the press, so a reused cell calls the callback of its present user, or
    // none after ForgetCallbacks.
    if (_onUnblock) _onUnblock();
  });
}

void UIExampleCell::Show(const Ref<User>& user, std::function<void()> unblock) {
  _thumbnail->Load(user, fbs::geometry::IsoDirection::BackRight);
  _name->SetEmojiPrelocalizedText(user->Name);
  _onUnblock = std::move(unblock);
}

void UIExampleCell::ForgetCallbacks() {
  UIRecyclableCell::ForgetCallbacks();
  _onUnblock = nullptr;
}

}  // namespace Vaziza::UI
