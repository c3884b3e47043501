/*
 * Shows rewards as cards in a deck, one after the other, and gathers in _finalRewards what the
 * user ends up with. SetUp has to come before the page is displayed, because the first
 * OnDisplayBegin builds the scene and calls Begin; a derived page can put something of its own
 * there before it calls Deal. From then on the deck reports through its listener, and the handlers
 * fit title, buttons, darkness and hint to the current card. Close hands the rewards over.
 */
#include "screens/gacha/cards/UICardRewardReveal.h"

#include "commands/PopupCommands.h"
#include "core/Log.h"
#include "core/signals/UserSignals.h"
#include "device/Screen.h"
#include "device/gestures/FollowDrag.h"
#include "items/GameItemExtensions.h"
#include "l10n/strings/screens/gacha/cards.h"
#include "screens/gacha/cards/UICardSpecialDisplay.h"
#include "shop/Gacha.h"
#include "shop/ShopSignals.h"
#include "ui/UIAnimation.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/popups/PopupKeys.h"
#include "ui/rewards/UIBlindboxSpinRewardButtons.h"
#include "ui/rewards/UIContainerRewardButtons.h"
#include "ui/texts/UILabel.h"
#include "world/Scenes.h"

namespace Vaziza::UI {

VIEW_CLASS(UICardRewardReveal, UINavigationView)

using CardType = WorldItemCard::CardRevealType;

Ref<UICardRewardReveal> UICardRewardReveal::Instantiate(GameItems items, Options options) {
  auto page = UIView::Instantiate<UICardRewardReveal>();
  page->SetUp(std::move(items), std::move(options));
  return page;
}

static void LoadBackground(UIImage& image, const Shop::GachaBlindBox& box) {
  image.Load(box.BoxBackground(Screen::IsLandscape()), {.resizeMode = ImageResizeMode::ScaleToFill});
}

void UICardRewardReveal::SetUp(GameItems items, Options options) {
  _items = PrepareRewards(items);
  _options = std::move(options);
  if (!Gacha() || !Gacha()->Blindbox) return;
  if (Gacha()->BackgroundColor) Style().SetBackgroundColor(*Gacha()->BackgroundColor);  // until the picture is there
  LoadBackground(*_backgroundImage, *Gacha()->Blindbox);
}

void UICardRewardReveal::OnCreated() {
  UINavigationView::OnCreated();
  NavigationItem().Style = UINavigationBarStyle::Hidden;
}

void UICardRewardReveal::Bind() {
  for (auto* hidden : std::initializer_list<VisualElement*>{&*_swipeReminder, &*_continueButton, &*_openAllButton, &*_fastForwardButton}) {
    hidden->SetDisplay(false);
  }
  // Drags become shares of the image's height, with y upwards, so they work alike at any size: 80
  // units up at a height of 800 give 0.1. An image without a layout counts as 1 high, which avoids
  // a division by zero.
  const auto way = [this](Vector2 panel) { return Vector2{panel.x, -panel.y} / std::max(_sceneRenderImage->Layout().height, 1.0f); };
  RegisterGesture(*_sceneRenderImage, std::make_shared<DragGesture>(5.0f));
  FollowDrag(*_sceneRenderImage, {
    .begin = [this](auto&) {
      _hint.Stop();
      if (_deck) _deck->BeginDrag();
    },
    .move = [this, way](auto& drag) {
      if (_deck) _deck->Drag(way(drag.DeltaPosition));
    },
    .end = [this, way](auto& drag) {
      if (_deck) _deck->EndDrag(way(drag.Velocity));
    },
  });
  BindPress(*_sceneRenderImage, [this] {
    if (_deck) _deck->Tap();
  }, {.effect = PressEffect::NONE, .sound = false});
  GoOnWithReturn(*_sceneRenderImage, [this] {
    if (!_deck) return;
    // The return key has no direction to swipe in, so it turns the card itself where that is
    // possible.
    if (_deck->CanBeTurned()) _deck->Turn();
    else _deck->Tap();
  });
  BindPress(*_continueButton, [this] {
    if (_deck) _deck->Take();
  });
  BindPress(*_openAllButton, [this] { OpenAll(); });
  // One step for a tap, and three times as fast for as long as it is held
  BindPress(*_fastForwardButton, [this] {
    if (_deck) _deck->Tap();
  }, {.onLongPress = [this] {
    if (_deck) _deck->SetFastForward(true);
  }});
  _containerButtons->IsReady = [this] { return _deck && _deck->IsKnown(); };
  _containerButtons->OnSkip = [this] { _deck->Take(); };
  // What is in a container is shown by another page of this kind, and its results come back
  // through finished.
  _containerButtons->MakeReveal = [](auto& rewards, auto finished) {
    return Instantiate(rewards, {.OnFinishedWithItems = std::move(finished)});
  };
  _containerButtons->OnContainerOpened = [this](auto& info) { OnContainerOpened(info); };
  _blindboxSpinButtons->SetOnFinished([this] {
    if (_deck) _deck->Take();
  });
}

void UICardRewardReveal::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  RegisterBackCallback([] { return true; });
  const auto slowDown = [this] {  // wherever it is let go
    if (_deck) _deck->SetFastForward(false);
  };
  using Engine::TrickleDown;
  // The root hears the release on its way down, so no element below can keep it back and leave the
  // deck running fast.
  WhileDisplayed(Screen::Root()->RegisterCallback<Engine::PointerUpEvent>(slowDown, TrickleDown::TrickleDown));
  WhileDisplayed(Screen::Root()->RegisterCallback<Engine::PointerCancelEvent>(slowDown, TrickleDown::TrickleDown));
  if (Gacha() && Gacha()->Blindbox) LoadBackground(*_backgroundImage, *Gacha()->Blindbox);  // the window may have turned
  Signal::Dispatch(Signals::CloseMiniProfileRequest{});
  Signal::Dispatch(Signals::AvatarViewDeactivateRequest{});
  Signal::Dispatch(Signals::CardViewDeactivateRequest{});
  // The page can be displayed more than once, but the deck is built only the first time, and a
  // closed page doesn't begin again.
  if (_deck || _isClosed) return;
  if (_items.empty()) return Close();  // servers need not say what was in a box
  if (BuildScene()) return Begin();
  // There is no stage to show the cards on, so a popup takes over.
  ScheduleCommand(OpenRewardPopup{.Rewards = _items, .AllowOpenAll = true});  // they are seen in any case
  OpenAll();
}

void UICardRewardReveal::OnDisplayEnd() {
  UINavigationView::OnDisplayEnd();
  Signal::Dispatch(Signals::AvatarViewUpdateVisibilityRequest{});
  Signal::Dispatch(Signals::CardViewUpdateVisibilityRequest{});
}

void UICardRewardReveal::OnDispose() {
  UINavigationView::OnDispose();
  _hint.Stop(false);
  _reminding.Close();
  _scene.Close();
}

// --- The scene

const std::string& UICardRewardReveal::SceneName() const {
  const auto& scenes = *Scenes::Instance();
  return _options.BonusRewardType ? scenes.cardKompuRevealScene : scenes.cardRevealScene;
}

bool UICardRewardReveal::BuildScene() {
  const auto prefab = Scenes::Find(SceneName());
  if (!prefab) return false;
  try {
    auto& deck = VirtualScene::Instantiate<CardDeck>(*prefab);
    _deck = &deck;
    // Closing _scene disposes of the deck, as OnDispose does. The test is for a deck that has gone
    // before.
    _scene = Connection([deck = _deck] {
      if (deck) deck->Dispose();
    });
    deck.SetRenderTarget(_sceneRenderImage.Get());
  } catch (const Error& error) {
    Log::Error("Cards without a stage: {}", error.Message());
    return false;
  }
  return true;
}

void UICardRewardReveal::Deal() {
  // The listener is set before the cards are dealt, or a report about the first one could be
  // missed.
  _deck->SetListener({.OnCovered = [this](int) { OnCovered(); },
                      .OnRevealed = [this](int index) { OnRevealed(index); },
                      .OnTaken = [this](int index) {
                        _hint.Stop();
                        _finalRewards.push_back({_items[size_t(index)]});
                      },
                      .OnMoment = [this](auto moment, int index) { OnMoment(moment, index); },
                      .OnUnturned = [this] { ShowSwipeReminder(); },
                      .OnComplete = [this] { Finish(); }});
  const auto* wished = Gacha() ? Gacha()->WishedReward() : nullptr;
  std::vector<CardDeck::Card> cards;
  for (auto& item : _items) {
    const bool isBonus = _options.BonusRewardType.has_value();
    // A bonus is never marked as secret or wished. An item that is both secret and wished comes as
    // a secret.
    const bool isSecret = !isBonus && Gacha() && Gacha()->IsSecretReward(*item), isWished = !isBonus && wished && wished->Item->Id == item->Id;
    cards.push_back({item, isSecret ? CardType::Secret : isWished ? CardType::Wish : CardType::Standard});
  }
  _deck->Deal(std::move(cards), _options.BonusRewardType.has_value());
  TweenScale(*_backgroundImage, 1, 1.4f).Duration(0.5f).EaseOutCubic().Play();
}

// --- One card after the other

std::string UICardRewardReveal::TitleOf(int index) const {
  // Without a bonus type the fallback is SecretReward, which has no case here and so leads to the
  // item's own name.
  switch (_options.BonusRewardType.value_or(BonusType::SecretReward)) {
    case BonusType::Progress: return Strings::progress_reward;
    case BonusType::Kompu: return Strings::completion_reward;
    case BonusType::LimitedTimeKompu: return Strings::limited_time_reward;
    case BonusType::SpinProgress: return Strings::spin_reward;
    default: return _items[size_t(index)]->DisplayName();
  }
}

void UICardRewardReveal::OnCovered() {
  // A reminder planned for the card before must not appear over this one.
  _reminding.Close();
  // No button turns it.
  if (_options.BonusRewardType) _reminding = Schedule([this] { ShowSwipeReminder(); }, {.delay = 1, .every = 2});
  RemoveFromClassList("reveal--lit");
  _titleTypeLabel->Style().SetOpacity(0);
  _containerButtons->BindItem(nullptr);
  _blindboxSpinButtons->BindItem(nullptr);
  _continueButton->SetDisplay(false);
  ShowButtons();
}

void UICardRewardReveal::OnRevealed(int index) {
  _reminding.Close();
  const auto& item = _items[size_t(index)];
  SetRarityClass(*this, item->Rarity);
  AddToClassList("reveal--lit");
  _titleTypeLabel->SetText(Strings::you_won_a, TitleOf(index));
  UIAnimation::FadeIn(*_titleTypeLabel, 0.25f).Play();
  _containerButtons->BindItem(item);
  _blindboxSpinButtons->BindItem(item);
  // A card that can be swiped away needs no button either.
  _continueButton->SetDisplay(!_deck->CanBeTaken() && !IsImmediatelyUsable(*item));  // what has its own buttons can be kept
  ShowButtons();
  // Once seen, the reminder isn't planned again after a reveal; for covered bonus cards OnCovered
  // still repeats it.
  if (_hasSeenReminder || !_deck->CanBeTaken()) return;
  _reminding = Schedule([this] { ShowSwipeReminder(); }, {.delay = 2});
}

void UICardRewardReveal::OnMoment(CardDeck::Moment moment, int index) {
  using enum CardDeck::Moment;
  const bool isSecret = moment == SecretRises || moment == SecretWaits || moment == SecretSpins;
  // _isDark makes the fades come in pairs: the panel darkens once for a secret, and SpecialLeaves
  // lightens it only if it was dark. A wish alone changes nothing here.
  if (moment == SecretRises && !std::exchange(_isDark, true)) UIAnimation::Fade(*_darkenPanel, 0, 1, 0.5f).Play();
  if (moment == SecretIsKnown || moment == WishIsKnown) {  // its buttons need the room below the card
    EnableInClassList("reveal--usable", IsImmediatelyUsable(*_items[size_t(index)]));
  }
  if (moment == SpecialLeaves && std::exchange(_isDark, false)) UIAnimation::Fade(*_darkenPanel, 1, 0, 0.4f).Play();
  // Nothing can be skipped while a special card has its moment. ShowButtons decides about both
  // buttons again when a card is covered or revealed.
  if (isSecret || moment == WishComes) {
    _openAllButton->SetDisplay(false);
    _fastForwardButton->SetDisplay(false);
  }
  _cardSpecialDisplay->Show(moment, *_items[size_t(index)]);
}

// The first card offers all of them; who has begun goes on with one after the other.
void UICardRewardReveal::ShowButtons() {
  // Begun means that a reward is already counted or the card on top has been turned. Of three
  // cards, the first offers to open all while it is covered; after that there is only the fast way
  // forward. A single card and bonuses offer neither.
  const bool isOne = _items.size() == 1, hasBegun = !_finalRewards.empty() || !_deck->IsCovered();
  const bool canSkip = !isOne && !_options.BonusRewardType && (_deck->IsCovered() || _deck->CanBeTaken());
  _openAllButton->SetDisplay(canSkip && !hasBegun);
  _fastForwardButton->SetDisplay(canSkip && hasBegun);
}

void UICardRewardReveal::ShowSwipeReminder() {
  // A hint that is still running isn't started again, and a card that can be neither turned nor
  // taken gets none.
  if (_hint.IsValid() || !_deck || !(_deck->CanBeTurned() || _deck->CanBeTaken())) return;
  _hasSeenReminder = true;
  _swipeReminder->SetDisplay(true);
  // The reminder is hidden in OnStop, so a drag that stops the hint takes it away too.
  _hint = TweenTranslate(*_swipeReminder, Vector3{-40, 0, 0}, Vector3{60, 0, 0}).Duration(1.2f).EaseInOutCubic().OnStop([this] {
    _swipeReminder->SetDisplay(false);
  }).Play();
}

// The container is gone; what was in it counts.
void UICardRewardReveal::OnContainerOpened(const ContainerOpeningInfo& info) {
  for (auto reward : info.Items) {
    // What didn't hatch is marked as coming from a container and kept out of swapping. These are
    // changes to a copy; info stays as it was.
    if (!info.IsHatched) {
      reward.IncludeInSwapping = false;
      reward.IsFromContainer = true;
    }
    _finalRewards.push_back(std::move(reward));
  }
  if (_deck) _deck->Take(false);
}

// --- The end

// Secrets are not given away.
void UICardRewardReveal::OpenAll() {
  const auto isSecret = [this](auto& item) { return Gacha() && !_options.BonusRewardType && Gacha()->IsSecretReward(*item); };
  // The loop adds the items anew, so rewards counted earlier would be there twice.
  _finalRewards.clear();
  for (auto& item : _items) {
    // With a deck, secrets are left out for now and are added by OnTaken when their cards are
    // taken: of five items with one secret, four count at once. Without a deck nobody could turn
    // them, so they count here.
    if (!_deck || !isSecret(item)) _finalRewards.push_back({item});
  }
  if (!_deck || std::ranges::none_of(_items, isSecret)) return Finish();
  _openAllButton->SetDisplay(false);
  // The page stays open for the secrets; Finish comes when the deck reports that it is complete.
  _deck->LeaveSecrets();
}

void UICardRewardReveal::Finish() { Close(); }

void UICardRewardReveal::Close() {
  // A second call does nothing, so the rewards are handed over once.
  if (std::exchange(_isClosed, true)) return;
  const auto self = Share();  // closing may let go of it
  if (_options.OnFinishedWithItems) _options.OnFinishedWithItems(_finalRewards);
  ClosePopupOrNavigateBack(*this, false);
  // _items is still read after the page has been closed, so self has to live until here.
  ShowYouGotAGiftPopup(_items);
}

}  // namespace Vaziza::UI
