/*
 * Shows an item's hashtag and leads from there to what is posted under it. SetUp derives the tag
 * from a name and hides the view if there is none; a press follows the tag, and a long press opens
 * a menu to follow or copy it. The tag is stored without its # sign, which is added for display
 * and copying. Inside a popover both presses do nothing.
 */
#include "screens/items/UIItemInfoHashtag.h"

#include "commands/People.h"
#include "engine/device/Plugins.h"
#include "items/Container.h"
#include "items/GameItemExtensions.h"
#include "l10n/strings/screens/items.h"
#include "screens/items/ItemInfoTexts.h"
#include "shop/ItemCollectionSection.h"
#include "social/StringExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/popups/UIActionSheet.h"
#include "ui/popups/UIPopover.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIItemInfoHashtag, UIView)

void UIItemInfoHashtag::Bind() {
  BindPress(*_hashtagLabel, [this] { Open(); }, {.onLongPress = [this] { ShowMenu(); }});
}

static std::string FindHashtag(const ItemInfoConfiguration& about) {
  const auto container = GetContainer(*about.Item);
  // An empty string means no hashtag, and SetUp hides the view for it.
  if (!ShouldShowHashtags(about.Mode) || (container && container->AutoUse)) return {};
  const auto* offered = about.Get<ItemInfoConfiguration::CollectionItemInfo>();
  // An item offered in a collection goes by the name of its offer, which can differ from the
  // item's own.
  return ToHashtag(offered ? offered->Item->Offer->DisplayName() : about.Item->DisplayName());
}

void UIItemInfoHashtag::SetUp(const ItemInfoConfiguration& about) {
  const auto* won = about.Get<ItemInfoConfiguration::GachaItemInfo>();
  // The tag is made from the name, so it would give away a secret that is still active.
  _hashtag = won && won->IsActiveSecret() ? "" : FindHashtag(about);
  SetDisplay(!_hashtag.empty());
  _hashtagLabel->SetPrelocalizedText("#" + _hashtag);
}

void UIItemInfoHashtag::Open() {
  if (!UIPopover::IsInPopover(*this)) ExecuteCommand(RouteToHashtag{_hashtag});
}

void UIItemInfoHashtag::ShowMenu() {
  if (UIPopover::IsInPopover(*this)) return;
  // The menu's actions get their own copy, so they need neither this view nor its current tag when
  // one is chosen.
  const auto hashtag = _hashtag;
  ExecuteCommand(OpenActionSheetPopup{
      .Configuration = {.Categories = {{{{.Icon = "icon-hashtag",
                                          .Title = Strings::go_to_hashtag,
                                          .Action = [hashtag] { ExecuteCommand(RouteToHashtag{hashtag}); }},
                                         {.Icon = "icon-copy",
                                          .Title = Strings::copy_text,
                                          .Action = [hashtag] {
                                            Engine::Plugins::Current().clipboard->SetText("#" + hashtag);
                                          }}}}}},
      .Origin = _hashtagLabel.Get()});
}

}  // namespace Vaziza::UI
