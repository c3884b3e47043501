/*
 * Shows a box with its rewards, and a sheet around it for the item at hand. The header draws one
 * gacha and, if it was given an action, an open button that Tick enables once its time has come; a
 * GachaUpdated signal for the same id runs SetUp again. The sheet passes its configuration on to
 * the header, the purchase button and the quantity control, and its buttons and controls all leave
 * through Close.
 */
#include "screens/gacha/box/UIBlindboxSpinItem.h"

#include "commands/PopupCommands.h"
#include "core/Dates.h"
#include "l10n/strings/screens/gacha/box.h"
#include "screens/gacha/UIBlindboxGachaInfo.h"
#include "screens/gacha/UIGachaWish.h"
#include "screens/gacha/box/UIBlindboxGachaRewardsInfo.h"
#include "screens/items/UIItemInfoPurchaseButton.h"
#include "screens/items/UIItemInfoQuantity.h"
#include "shop/CatalogueSignals.h"
#include "shop/Gacha.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/items/UIItemCard.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIBlindboxSpinItemHeader, UIView)
VIEW_CLASS(UIBlindboxSpinItemInfo, UIView)

// --- A box

Ref<UIBlindboxSpinItemHeader> UIBlindboxSpinItemHeader::Instantiate(Ref<const Shop::Gacha> gacha,
                                                                    BlindboxSpinHeaderAction action) {
  auto header = UIView::Instantiate<UIBlindboxSpinItemHeader>();
  header->SetUp(std::move(gacha), std::move(action));
  return header;
}

void UIBlindboxSpinItemHeader::Bind() {
  const auto open = [](Ref<UIView> view) {
    ScheduleCommand(OpenFullscreen{.View = std::move(view), .Config = PopupConfig::FullscreenSheet()});
  };
  BindPress(*_seeAllButton, [this, open] {
    if (_gacha) open(UIBlindboxGachaRewardsInfo::Instantiate(_gacha, GachaRewardsInfoMode::Standard));
  });
  BindPress(*_infoButton, [this, open] {
    if (_gacha) open(UIBlindboxGachaInfo::Instantiate(_gacha));
  });
  BindPress(*_openBlindboxButton, [this] {
    if (_gacha && _action) _action->Handler(_gacha);
  });
  _listening = Signal::AddListener<Shop::GachaUpdated>([this](auto& update) {
    // SetUp takes the action by value, so _action is copied before it is assigned again, and the
    // open button keeps its handler across updates.
    if (_gacha && update.Gacha->Id == _gacha->Id) SetUp(update.Gacha, _action);
  });
}

void UIBlindboxSpinItemHeader::SetUp(Ref<const Shop::Gacha> gacha, std::optional<BlindboxSpinHeaderAction> action) {
  // With a null gacha, what is shown stays as it was.
  if (!gacha) return;
  _gacha = std::move(gacha);
  _action = std::move(action);
  // The big banner wins over the normal one. With neither, the primary image is loaded and the
  // class is set for it; the class goes again if an update brings a banner.
  const auto& banner = _gacha->BigBannerImageUrl.empty() ? _gacha->BannerImageUrl : _gacha->BigBannerImageUrl;
  _bannerImage->EnableInClassList("spin-item__machine", banner.empty());
  if (banner.empty()) _bannerImage->Load(_gacha->PrimaryImageUrl);
  else _bannerImage->Load(banner, {.resizeMode = ImageResizeMode::ScaleToFill, .cropArea = ImageCropArea::TopRight});
  _nameLabel->SetEmojiPrelocalizedText(_gacha->Title);
  _wishButton->SetUp(_gacha);
  _eventBadge->SetDisplay(std::ranges::find(_gacha->Badges, Shop::ShopBadge::Event) != _gacha->Badges.end());
  for (auto* button : {&*_seeAllButton, &*_infoButton}) button->SetDisplay(_gacha->IsBlindbox());
  // SetUp runs again with each update, so the old cards have to go first or the list would grow.
  ClearAndDisposeChildren(*_rewardCells);
  for (auto& reward : _gacha->Rewards) {
    auto card = UIItemCard::Instantiate(reward.Item, UIItemCardOptions::Name | UIItemCardOptions::Rarity | UIItemCardOptions::NoBadges);
    BindPress(*card, [item = reward.Item] {
      ShowItemInfo({.Mode = ItemInfoMode::Gacha, .Item = item, .Details = ItemInfoConfiguration::GachaItemInfo()});
    });
    _rewardCells->Add(card);
  }
  _openBlindboxButton->SetDisplay(_action.has_value());
  // Without this call the button and the time left would stay stale until the next half-second
  // tick.
  Tick();
}

void UIBlindboxSpinItemHeader::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  WhileDisplayed(Schedule([this] { Tick(); }, {.every = 0.5}));
}

void UIBlindboxSpinItemHeader::Tick() {
  if (!_gacha) return;
  // With no action wait is 0, but then the button is hidden. An action 90 seconds away gives 90:
  // the button is disabled and shows that time, until a later tick finds 0.
  const int wait = _action ? SecondsUntil(_action->AvailableAtUtc) : 0;
  _openBlindboxButton->SetEnabled(wait == 0);
  if (wait == 0) _openBlindboxLabel->SetText(Strings::open_blind_box);
  else _openBlindboxLabel->SetText(Strings::available_in, LocalizedValue::TimeLeft(wait));
  const auto end = _gacha->ExpirationTime;
  _timeLeftContainer->SetDisplay(end.has_value());
  if (end) _timeLeftLabel->SetText(Strings::amount_of_time_remaining, LocalizedValue::TimeLeft(SecondsUntil(*end)));
}

// --- What opens it

void UIBlindboxSpinItemInfo::Bind() {
  const PressOptions quiet{.effect = PressEffect::NONE, .sound = false};
  BindPress(*this, [this] { Close(); }, quiet);
  BindPress(*_sheet, [] {}, quiet);  // nothing that is on it closes it
  BindPress(*_closeButton, [this] { Close(); });
  BindPress(*_saveButton, [this] { Close(); });
}

void UIBlindboxSpinItemInfo::SetUp(ItemInfoConfiguration about) {
  _configuration = std::move(about);
  const auto& spin = _configuration.BlindBoxSpinConfiguration;
  if (spin) _header->SetUp(spin->Gacha);
  _itemPurchaseButton->SetUp(_configuration, [this] { Close(); });
  _spinQuantity->SetUp(_configuration, [this] { Close(); });
  const auto& end = _configuration.Item->ExpiresAt;
  _expiryContainer->SetDisplay(end.has_value());
  if (end) {
    _countdown.Start(*_expiryLabel, {.End = end, .Period = 0.5, .Text = [](int seconds) -> std::string {
      if (seconds == 0) return Strings::expired;
      return Strings::expires_in.Format(LocalizedValue::TimeLeft(seconds));
    }});
  }
  // One of the two buttons shows at a time: save in the rewards flow, close otherwise, also when
  // there is no spin configuration.
  const bool isRewardsFlow = spin && spin->IsRewardsFlow;
  _closeButton->SetDisplay(!isRewardsFlow);
  _saveButton->SetDisplay(isRewardsFlow);
}

void UIBlindboxSpinItemInfo::Close() {
  const auto& spin = _configuration.BlindBoxSpinConfiguration;
  // OnClose may be empty. It runs before the view is taken away, and since the purchase button and
  // the quantity control are given Close as their callback, it runs for them too.
  if (spin && spin->OnClose) spin->OnClose();
  ClosePopupOrNavigateBack(*this);
}

}  // namespace Vaziza::UI
