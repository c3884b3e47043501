/*
 * Shows a bottom sheet about a conversation's streak and lets the user restore a lost one, free or
 * for a price. Open builds the popup through Instantiate, which stores its data and lets Update
 * fill in the texts and buttons, and then schedules it. The restore button closes the sheet and
 * hands over to the free coroutine Restore. That one asks about the price if there is one, sends
 * the request, and opens a new popup with the status Restored.
 */
#include "screens/inbox/conversation/UIStreakPopup.h"

#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "core/Async.h"
#include "device/Screen.h"
#include "device/audio/PlaySound.h"
#include "items/IInventoryManager.h"
#include "l10n/NumberText.h"
#include "l10n/strings/screens/inbox/conversation.h"
#include "shop/CanPay.h"
#include "social/User.h"
#include "social/inbox/Conversation.h"
#include "social/inbox/IInboxManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/images/UserImages.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/rewards/UIWallet.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

using Streaks::StreakInfo;

VIEW_CLASS(UIStreakPopup, UIView)

namespace {

// Used only in the text on how many free restores are left; Restore does not consult it.
constexpr int FreeRestoresMax = 2;

std::string PriceText(const CurrencyCost& price) {
  return Strings::restore_streak_paid.Format(
      fmt::format(R"(<sprite="GoldThumb" name="badge"> {})", WithCommas(price.Amount)));
}

Task<> Restore(Ref<Inbox::Conversation> conversation) {
  // A copy, so the terms stay the same across the awaits below even if the streak changes
  // meanwhile.
  const auto restore = conversation->StreakInfo ? conversation->StreakInfo->RestoreMetadata : std::nullopt;
  const auto partner = conversation->Partner();
  if (!restore) co_return;
  std::optional<CurrencyCost> price;
  // A restore costs something only if no free one is left and a price is set. With
  // FreeRestoresLeft 0 and a price the user is asked first; with 1 left, or no price, the request
  // goes out at once and price stays empty.
  if (restore->FreeRestoresLeft < 1 && restore->Price) {
    if (!partner) co_return;
    price = restore->Price;
    const UIGenericMenu::Configuration question{
        .Title = Strings::confirm_restore_streak,
        .Icon = UIGenericMenu::IconType::Alert,
        .Content = UILabel::PreLocalized(Strings::would_you_like_to_restore_your_streak.Format(
            conversation->StreakInfo->StreakCount, partner->ShownName())),
        .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = PriceText(*price)},
                    UIGenericMenu::Button::Cancel()}};
    if (!co_await UIGenericMenu::Confirm(question)) co_return;
    // Looked at only after the user has agreed; a no ends it before the request.
    if (!CanPayOrOffer(*price)) co_return;
  }
  co_await Module::Get<Inbox::IInboxManager>().RestoreStreakAsync(conversation, price);
  // If the request throws, neither the sound nor the popup follows.
  if (price) PlaySound("shop/Coin");
  UIStreakPopup::Open(conversation, UIStreakPopup::StreakStatus::Restored);
}

}  // namespace

void UIStreakPopup::Open(const Ref<Inbox::Conversation>& conversation, std::optional<StreakStatus> status) {
  ScheduleCommand(OpenPopup{.View = Instantiate(conversation, status),
                            .Config = PopupConfig::BottomSheet({.HasHandle = false, .IsExpanded = true})});
}

Ref<UIStreakPopup> UIStreakPopup::Instantiate(const Ref<Inbox::Conversation>& conversation,
                                              std::optional<StreakStatus> status) {
  auto popup = UIView::Instantiate<UIStreakPopup>();
  popup->_conversation = conversation;
  popup->_overrideStatus = status;
  // Comes last, since Update reads both fields and dereferences the conversation unchecked.
  popup->Update();
  return popup;
}

void UIStreakPopup::Bind() {
  // Update runs before the sheet is laid out, so the scale, which depends on its height, is worked
  // out here.
  RegisterCallback<Engine::GeometryChangedEvent>([this] { FitStage(); }).Keep();
  _wallet->Configure(WalletConfig::Gold());
  auto close = [this] { ClosePopupOrNavigateBack(*this); };
  BindPress(*_gotItButton, close);
  BindPress(*_cancelButton, close);
  BindPress(*_restoreButton, [this] {
    // Taken before the popup closes, so that Restore needs nothing from this view.
    const auto conversation = _conversation;
    ClosePopupOrNavigateBack(*this);
    Async::Run([conversation] { return Restore(conversation); });
  });
}

// They are smaller where the sheet leaves them little room, so that nobody loses the head.
void UIStreakPopup::FitStage() {
  constexpr float height = 278, belowEdge = 40;
  // The room between the safe area and the top of the sheet. With a screen of 800, an inset of 50
  // and a sheet of 520 it is 230, and the scale is (230 + 40 - 24) / 278, about 0.88. A sheet of
  // 640 leaves 110, which would give 0.45 and is raised to 0.5. From 262 upwards the figures keep
  // their full size.
  const float above = Screen::Root()->Layout().height - Screen::SafeArea().Top - Layout().height;
  const float scale = Screen::IsLandscape() ? 1 : std::clamp((above + belowEdge - 24) / height, 0.5f, 1.0f);
  _stage->Style().SetScale(Engine::Scale(Vector2{scale, scale}));
}

void UIStreakPopup::Update() {
  using enum StreakStatus;
  const auto& streak = _conversation->StreakInfo;
  // The override wins, then the streak's own status, then Started if there is no streak. So the
  // popup after a restore says Restored whatever the stored status is.
  const auto status = _overrideStatus.value_or(streak ? streak->Status : Started);
  const int count = streak ? streak->StreakCount : 0;
  // True only with a streak, and the code below relies on that when it reads RestoreMetadata.
  const bool canRestore = status == Lost && streak && streak->CanRestore();
  const auto partner = _conversation->Partner();

  EnableInClassList("streak--lost", status == Lost);
  _stage->SetDisplay(partner != nullptr);
  if (partner) {
    _thumbnailOther->SetFigure(status == Lost ? UserFigure::Away : UserFigure::Waving);
    _thumbnailOther->Load(partner);
    _thumbnailLocal->Load(User::Local());
  }
  // Hidden for Started, and for a lost streak that can't be restored.
  _duration->SetDisplay(status != Started && (status != Lost || canRestore));
  _duration->SetPluralText(Strings::num_days, count);

  switch (status) {
    case Started: _title->SetText(Strings::introducing_streaks); break;
    case Unlocked:
    case AtRisk:
      // Only an Unlocked streak at exactly MinStreakCount is announced as new; a longer one, or
      // one at risk, gets the text for a running streak.
      _title->SetText(status == Unlocked && count == StreakInfo::MinStreakCount ? Strings::streak_unlocked
                                                                                : Strings::you_have_a_streak_going_for);
      break;
    case Lost: _title->SetText(canRestore ? Strings::restore_your_streak : Strings::streak_ended); break;
    default: _title->SetText(Strings::streak_restored);
  }
  if (canRestore) {
    const auto left = streak->RestoreMetadata->RestoreableUntil - Clock::Current().UtcNow();
    // Whole seconds, with the fraction cut off: 90.7 becomes 90.
    const auto seconds = std::chrono::duration_cast<std::chrono::seconds>(left).count();
    _description->SetText(Strings::you_can_restore_your_streak_for_the_next, LocalizedValue::TimeLeft(int32_t(seconds)),
                          streak->RestoreMetadata->FreeRestoresLeft, FreeRestoresMax);
  } else {
    _description->SetText(status == Lost      ? Strings::unlock_a_new_streak_by_interacting
                          : status == Started ? Strings::start_a_streak_with_someone
                                              : Strings::interact_with_each_other_everyday);
  }
  _warning->SetDisplay(_conversation->IsLocalUserAtRisk());
  _warning->SetText(Strings::send_message_to_keep_streak_going, R"(<sprite="HourglassIcon" name="badge">)");

  _gotItButton->SetDisplay(!canRestore);
  _restoreButton->SetDisplay(canRestore);
  _cancelButton->SetDisplay(canRestore);
  // Also true when nothing can be restored, which hides the wallet and keeps a missing streak from
  // being read. Otherwise it mirrors the test for a price in Restore, and the two must change
  // together, or the button would promise something other than what is charged.
  const bool isFree = !canRestore || streak->RestoreMetadata->FreeRestoresLeft > 0 || !streak->RestoreMetadata->Price;
  _wallet->SetDisplay(!isFree);
  if (!canRestore) return;
  _restoreLabel->SetPrelocalizedText(isFree ? std::string(Strings::restore_streak)
                                            : PriceText(*streak->RestoreMetadata->Price));
}

}  // namespace Vaziza::UI
