/*
 * Builds the cell of one emote: Instantiate creates the view, and BindEmote then sets its classes,
 * picture, pin and tooltip.
 */
#include "screens/chat/UIEmoteCell.h"

#include "avatar/EmoteItem.h"
#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/AvatarImages.h"
#include "ui/images/UIImage.h"
#include "ui/texts/TextDirection.h"

namespace Vaziza::UI {

VIEW_CLASS(UIEmoteCell, UIView)
VIEW_CLASS(UIAddEmoteCell, UIView)

Ref<UIEmoteCell> UIEmoteCell::Instantiate(const EmoteItem& emote, bool isPinned) {
  auto cell = UIView::Instantiate<UIEmoteCell>();
  cell->BindEmote(emote, isPinned);
  return cell;
}

void UIEmoteCell::BindEmote(const EmoteItem& emote, bool isPinned) {
  const bool isIdle = emote.DescriptorId() == "idle";
  EnableInClassList("emote-cell__idle", isIdle);
  EnableInClassList("vibrant", !isIdle);
  // Idle shows no rarity, so classes left by another emote are taken off.
  if (isIdle) RemoveRarityClasses(*this);
  else SetRarityClass(*this, emote.Rarity());
  // An emote without a thumbnail of its own gets a picture made for the local user; without a
  // local user, none is loaded.
  const auto& picture = emote.Descriptor()->ThumbnailUrl;
  if (!picture.empty()) _image->Load(picture);
  else if (User::Local()) _image->Load(AvatarImages::MakeEmote(User::Local(), emote.DescriptorId()));
  _pinnedIcon->SetDisplay(isPinned);
  SetTooltip(FixDirection(emote.Name(), nullptr));
}

}  // namespace Vaziza::UI
