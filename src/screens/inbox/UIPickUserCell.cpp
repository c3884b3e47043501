/*
 * Fills a row with a user and a toggle; Show must come before Explain, which hides the toggle that
 * Show brings back and puts a reason in place of the handle.
 */
#include "screens/inbox/UIPickUserCell.h"

#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/texts/UILabel.h"
#include "ui/texts/UserLabels.h"

namespace Vaziza::UI {

VIEW_CLASS(UIPickUserCell, UIRecyclableCell)

void UIPickUserCell::Show(const Ref<User>& user, bool isChosen, std::function<void()> onPress) {
  _thumbnail->Load(user);
  SetNameWithBadgeText(*_displayName, user->ShownName(), user->NameBadge());
  _username->SetEmojiPrelocalizedText(user->Handle());
  _toggle->Style().SetDisplay(Engine::StyleKeyword::Null);  // some lists have nobody to choose
  _toggle->SetCheckedPseudoState(isChosen);
  // Has to be tested before the next line moves onPress away.
  SetEnabled(onPress != nullptr);
  BindPress(*this, std::move(onPress), {.effect = PressEffect::Highlight});
}

void UIPickUserCell::Explain(LocalizedString why) {
  _toggle->SetDisplay(false);
  _username->SetText(why);
}

}  // namespace Vaziza::UI
