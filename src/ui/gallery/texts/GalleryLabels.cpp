/*
 * Puts sample content into the elements that the view binds, chosen to show text, buttons and
 * images in their less common states. Bind sets everything once from fixed values, and the buttons
 * are the only elements made here.
 */
#include "ui/gallery/texts/GalleryLabels.h"

#include "device/Palettes.h"
#include "social/UserNameBadge.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/buttons/UIFavoriteButton.h"
#include "ui/images/UIImage.h"
#include "ui/images/UILabeledProgress.h"
#include "ui/rewards/UICurrency.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(GalleryLabels, UIView)

void GalleryLabels::Bind() {
  // One text mixes a mention, an emoji, a hashtag, markup and Arabic letters, which run from right
  // to left.
  _social->SetSocialEmojiText("Look at this, @ann.b! \U0001F60D #sunny <b>wow</b> \u0645\u0631\u062D\u0628\u0627");
  std::string names;
  for (auto badge : {UserNameBadge::Owner, UserNameBadge::Staff, UserNameBadge::Moderator, UserNameBadge::Bot,
                     UserNameBadge::NPC}) {
    names += fmt::format("{} {} ", NameOf(badge), UserNameBadgeExtensions::Sprite(badge));
  }
  _sprites->SetPrelocalizedText(names + R"(<sprite="GoldThumb" name="badge"> 20 <sprite="FireIcon" name="badge"> 31)");
  _emojis->SetBigEmojis(true);
  // The thumb with its skin tone and the flag are two code points each, yet each is a single
  // emoji.
  _emojis->SetSocialEmojiText("\U0001F44D\U0001F3FD \U0001F389 \U0001F1EE\U0001F1F8");
  _shrinking->SetPrelocalizedText("A title that is longer than its place");
  for (auto name : {"button-default", "button-primary", "button-primary-25", "button-secondary", "button-secondary-25",
                    "button-destructive", "button-live", "button-live-25", "button-tertiary-banana",
                    "button-default-transparent", "button-primary-text-no-outline"}) {
    // Dropping the seven characters of "button-" leaves the caption: "button-live-25" reads
    // "live-25", while the full name is the style class.
    auto button = Engine::Make<UIButton>(std::string(name).substr(7));
    button->AddToClassList(name);
    BindPress(*button, [] {});
    _buttons->Add(button);
  }
  auto disabled = Engine::Make<UIButton>("disabled");
  disabled->SetEnabled(false);
  _buttons->Add(disabled);
  _favorited->SetFavorited(true);
  _price->SetCurrency({.Type = fbs::item::CurrencyType::Gold, .Amount = 1234567});
  _unknownPrice->SetCurrency({.Type = fbs::item::CurrencyType::Bubbles, .Amount = -1});
  _progress->SetProgress(6, 10);
  _masked->Load("addressables://Energy", {.mask = ImageMask::Gradient(Accents::Primary(), Accents::Secondary)});
}

}  // namespace Vaziza::UI
