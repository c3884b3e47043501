/*
 * Shows how far the user has come with inviting friends, and leads to an explanation, to a link
 * with a gift in it and to the list of those invited. The main popup draws its tiles as soon as
 * the referral status is there, then loads the recruited friends and draws them again with faces.
 * The tiles are made from _status and _friends alone, so a claim also ends by showing a whole new
 * status. The other sheets load for themselves and share no state with the popup. Since a view may
 * be closed during a wait, each asks IsDisposed before it touches its elements again.
 */
#include "screens/people/Referrals.h"

#include "analytics/AccountEvents.h"
#include "analytics/IAnalyticsManager.h"
#include "commands/People.h"
#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "core/signals/NotificationSignals.h"
#include "core/tween/TweenStyle.h"
#include "items/GameItem.h"
#include "items/ItemInfoConfiguration.h"
#include "items/WhenInventoryIsLoaded.h"
#include "l10n/strings/screens/people.h"
#include "notify/Settings.h"
#include "notify/UnseenIndicatorsManager.h"
#include "social/Referrals.h"
#include "social/User.h"
#include "ui/LoadWhileThere.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/ItemImages.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/images/UserImages.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/lists/UIRecyclableCell.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/UIBottomDrawerExtensions.h"
#include "ui/texts/UILabel.h"
#include "ui/texts/UserLabels.h"

namespace Vaziza::UI {

namespace {

// Takes no arguments, so that an instance such as Open<UIReferralsInfo> can itself be given as the
// handler of a press.
template <class Sheet>
void Open() {
  ScheduleCommand(OpenPopup{.View = UIView::Instantiate<Sheet>(), .Config = PopupConfig::ActionSheet()});
}

}  // namespace

// --- How it works

class UIReferralsInfo : public UIView {
  VIEW(UIReferralsInfo)

 protected:
  void Bind() override {
    BindPress(*_closeButton, [this] { ClosePopupOrNavigateBack(*this); });
  }
  void OnDisplayBegin() override {
    UIView::OnDisplayBegin();
    // The view may be displayed more than once, as when a popup above it closes; the steps appear
    // one by one only the first time.
    if (std::exchange(_hasPlayed, true)) return;
    float delay = 0;
    for (auto& step : _steps->Children()) {
      // Shrunk to nothing at once, because the tween waits for its delay and the later steps would
      // otherwise stand there in full size until their turn.
      step->Style().SetScale(Engine::Scale(Vector2()));
      // The exchange hands out the old delay and stores the next one: the steps begin after 0,
      // 0.5, 1 seconds and so on.
      TweenScale(*step, 0, 1).Delay(std::exchange(delay, delay + 0.5f)).Duration(0.2f).EaseOutBack(0.28f).Play();
    }
  }

 private:
  BIND(UIButton, _closeButton);
  BIND(VisualElement, _steps);
  bool _hasPlayed = false;
};
VIEW_CLASS(UIReferralsInfo, UIView)

// --- A link for somebody, with a gift in it

class UIReferralsGiftCell : public UIView {
  VIEW(UIReferralsGiftCell)

 public:
  static constexpr std::string_view UssSelected = "referrals-gift-cell__selected";

  void Show(const Ref<GameItem>& item) { LoadItemImage(*_giftImage, *item); }

 private:
  BIND(UIImage, _giftImage);
};
VIEW_CLASS(UIReferralsGiftCell, UIView)

class UIReferralsGiftSelection : public UIView {
  VIEW(UIReferralsGiftSelection)

 protected:
  void Bind() override {
    BindPress(*_closeButton, [this] { ClosePopupOrNavigateBack(*this); });
    BindPress(*_getInviteLinkButton, [this] { ShareLink(); });
    LoadWhileThere(*this, "UIReferralsGiftSelection.Load", [this]() -> Task<> {
      const auto gifts = co_await GetInviteGiftsAsync();
      if (IsDisposed()) co_return;
      for (auto& gift : gifts) {
        // Add reads gift[0] for the image and the long press, so an empty gift must not get there.
        if (!gift.empty()) Add(gift);
      }
    });
  }

 private:
  // A gift may hold several items. The first stands for it in the cell, but the whole gift is
  // remembered when it is chosen.
  void Add(const InviteGift& gift) {
    const auto cell = Instantiate<UIReferralsGiftCell>();
    cell->Show(gift[0]);
    // The handler holds the cell as a plain pointer: a counted reference inside the cell's own
    // handler would keep the cell alive for good.
    BindPress(*cell,
              [this, gift, chosen = cell.get()] {
                // Must be read before the loop takes the class from all cells. A tap on an
                // unmarked cell marks it alone, while a tap on the marked one leaves none marked
                // and sets _chosen back to empty.
                const bool isChosen = !chosen->ClassListContains(UIReferralsGiftCell::UssSelected);
                for (auto& other : _giftsContainer->Children())
                  other->RemoveFromClassList(UIReferralsGiftCell::UssSelected);
                chosen->EnableInClassList(UIReferralsGiftCell::UssSelected, isChosen);
                _chosen = isChosen ? gift : InviteGift();
              },
              {.onLongPress = [item = gift[0]] { ShowItemInfo({.Mode = ItemInfoMode::Missions, .Item = item}); }});
    _giftsContainer->Add(cell);
  }

  void ShareLink() {
    Analytics::ReferralShareAction action;
    // No gift is a valid choice: the event then goes without a welcome gift, and the link is asked
    // for with an empty one.
    if (!_chosen.empty()) action.welcome_gift = _chosen[0]->DisplayName();
    // Logged before the link is asked for, so a request that fails is counted as well.
    Analytics::Log(action);
    RunAsync([this](Ref<AsyncContext>) -> Task<> {
      const auto link = co_await GetInviteLinkAsync(_chosen);
      if (IsDisposed()) co_return;
      // The button's place is handed over with the link, so it is read while the view is still
      // open.
      Signal::Dispatch(Signals::ShareText{link, _getInviteLinkButton->WorldBound(), ShareContentType::InviteLink});
      ClosePopupOrNavigateBack(*this);
    });
  }

  BIND(UIButton, _closeButton);
  BIND(VisualElement, _giftsContainer);
  BIND(UIButton, _getInviteLinkButton);
  InviteGift _chosen;
};
VIEW_CLASS(UIReferralsGiftSelection, UIView)

// --- Who has been invited

class UIReferralsInvitedCell : public UIRecyclableCell {
  VIEW(UIReferralsInvitedCell)

 public:
  // A recycled cell comes to stand for one user after another. Everything that depends on the user
  // is set here, as whatever is left out would still show or open the former one.
  void Show(const Ref<User>& user) {
    BindPress(*this, [user] {
      ScheduleCommand(OpenMiniProfile{.User = user, .IsInVw = false, .ForceModalProfile = true});
    });
    _thumbnail->Load(user);
    _displayName->SetEmojiPrelocalizedText(user->ShownName());
    _username->SetPrelocalizedText(user->Handle());
    BindPress(*_messageButton, [id = user->Id] { ScheduleCommand(RouteToConversationWithUser{.UserId = id}); });
  }

 private:
  BIND(UIUserThumbnail, _thumbnail);
  BIND(UILabel, _displayName);
  BIND(UILabel, _username);
  BIND(UIButton, _messageButton);
};
VIEW_CLASS(UIReferralsInvitedCell, UIRecyclableCell)

class UIReferralsInvited : public UIView {
  VIEW(UIReferralsInvited)

 protected:
  void Bind() override {
    BindPress(*_infoIcon, Open<UIReferralsInfo>);
    BindPress(*_inviteButton, Open<UIReferralsGiftSelection>);
    LoadWhileThere(*this, "UIReferralsInvited.Load", [this]() -> Task<> {
      auto invited = co_await GetInvitedUsersAsync();
      if (IsDisposed()) co_return;
      // The message appears only if both groups are empty: with no recruits and one pending friend
      // the collection is shown, its first group without cells.
      const bool isEmpty = invited.Recruited.empty() && invited.Pending.empty();
      _emptyState->SetDisplay(isEmpty);
      _collection->SetDisplay(!isEmpty);
      Fill(*_recruited, std::move(invited.Recruited));
      Fill(*_notRecruited, std::move(invited.Pending));
    });
  }
  void OnDisplayBegin() override {
    UIView::OnDisplayBegin();
    WhileDisplayed(UseDrawer(*this, {.ScrollView = _collection->ScrollView()}));
  }

 private:
  static void Fill(UICollectionCells& cells, std::vector<Ref<User>> users) {
    // Counted before the list is moved into the provider's binding function below, which leaves
    // this one without its users.
    const int count = int(users.size());
    auto provider = std::make_shared<UICollectionDelegateProvider>(
        [](int) { return Instantiate<UIReferralsInvitedCell>(); },
        [users = std::move(users)](UIView& cell, int index) {
          static_cast<UIReferralsInvitedCell&>(cell).Show(users[size_t(index)]);
        });
    // The provider is attached first and then told how many cells it has. It owns the users, so
    // they live as long as the cells can be bound.
    cells.SetProvider(provider);
    provider->AddCells(count);
  }

  BIND(UIButton, _infoIcon);
  BIND(UICollection, _collection);
  BIND(UICollectionCells, _recruited);
  BIND(UICollectionCells, _notRecruited);
  BIND(VisualElement, _emptyState);
  BIND(UIButton, _inviteButton);
};
VIEW_CLASS(UIReferralsInvited, UIView)

// --- How far one has come: each friend lights a tile, and on some of them something waits.

class UIReferralsStep : public UIView {
  VIEW(UIReferralsStep)

 public:
  void ShowPrize(const GameItem& item) { LoadItemImage(*_prize, item); }
  void ShowFriend(const Ref<User>& user) { LoadFigure(*_friend, user, UserFigure::Standing); }

 private:
  BIND(UIImage, _friend);
  BIND(UIImage, _prize);
};
VIEW_CLASS(UIReferralsStep, UIView)

class UIReferralsPopup : public UIView {
  VIEW(UIReferralsPopup)

 protected:
  void Bind() override {
    BindPress(*_closeButton, [this] { ClosePopupOrNavigateBack(*this); });
    BindPress(*_infoButton, Open<UIReferralsInfo>);
    BindPress(*_inviteButton, Open<UIReferralsGiftSelection>);
    BindPress(*_detailsButton, Open<UIReferralsInvited>);
    Load();
  }

  void OnDisplayBegin() override {
    UIView::OnDisplayBegin();
    // Bind has already loaded once; this loads again when the inventory is there, and the second
    // result simply replaces the first.
    WhileDisplayed(WhenInventoryIsLoaded([this] { Load(); }));
    // As long as this setting is unset, the explanation opens by itself on top of the popup, and
    // the indicator is told that the referrals have been viewed.
    if (Settings::SeenReferrals.Get()) return;
    Open<UIReferralsInfo>();
    if (auto* indicators = Indicators::UnseenIndicatorsManager::Instance()) indicators->ReferralsViewed();
  }

 private:
  void Load() {
    LoadWhileThere(*this, "UIReferralsPopup.Load", [this]() -> Task<> {
      const auto status = co_await GetReferralStatusAsync();
      // Without a status the popup stays as it is, and the friends are not asked for.
      if (!status || IsDisposed()) co_return;
      Show(*status);
      // Kept in a field rather than passed to Show, because a claim draws the tiles again later
      // and needs the faces too.
      _friends = (co_await GetInvitedUsersAsync()).Recruited;
      if (!IsDisposed()) Show(_status);  // with faces, and what was claimed meanwhile
    });
  }

  // Takes the status by value on purpose: Load passes _status itself, which would otherwise be
  // moved onto itself.
  void Show(ReferralStatus status) {
    _status = std::move(status);
    const auto friends = Strings::friends_recruited.Format(_status.NumRecruited, _status.MaxRecruits());
    _friendsRecruitedLabel->SetPrelocalizedText(friends);
    _infoLabel->SetText(_status.AllRecruited() ? Strings::unlocked_all_referral_rewards
                                               : Strings::invite_new_friends_and_win);
    // Tiles are never updated in place. All are made anew, so neither a class nor a press of the
    // former status remains.
    _progress->Clear();
    constexpr int most = 500;
    // Tiles are numbered from 1, as friends are counted. A status that allows 20 recruits gives 20
    // tiles, one that allows 2000 gives 500.
    for (int i = 1; i <= std::min(_status.MaxRecruits(), most); ++i) _progress->Add(MakeStep(i));
  }

  // Say that 3 are recruited, the faces of 2 are loaded, and an unclaimed reward waits at 2. Tile
  // 1 is lit with the first friend, tile 2 is lit with the prize and can be claimed, tile 3 is lit
  // but empty, and tile 4 stays dark. Once the reward is claimed, tile 2 shows the second friend
  // instead.
  Ref<UIView> MakeStep(int number) {
    auto step = Instantiate<UIReferralsStep>();
    const bool isReached = number <= _status.NumRecruited;
    step->EnableInClassList("stand--lit", isReached);
    const auto reward = std::ranges::find(_status.Rewards, number, &ReferralReward::AwardsAt);
    if (reward != _status.Rewards.end() && reward->Reward && !reward->IsClaimed) {
      step->ShowPrize(*reward->Reward);
      step->EnableInClassList("referrals-step--claimable", isReached);
      // The reward is copied into the handler, since the iterator points into _status, which the
      // next Show replaces.
      BindPress(*step, [this, isReached, reward = *reward] {
        if (isReached) Claim(reward.Id);
        else ShowItemInfo({.Item = reward.Reward});
      });
    } else if (isReached && number <= int(_friends.size())) {
      // Tile numbers begin at 1 and the list at 0. The condition above keeps the index in range
      // while the friends are still loading.
      step->ShowFriend(_friends[size_t(number) - 1]);
    }
    return step;
  }

  // What one has won arrives, even if this is closed meanwhile.
  void Claim(std::string id) {
    // Only one claim runs at a time, whichever tile is pressed; further presses are dropped, not
    // queued.
    if (std::exchange(_isClaiming, true)) return;
    // The task holds the popup itself, so its fields stay valid after it has been closed.
    Async::Run([self = std::static_pointer_cast<UIReferralsPopup>(Share()), id]() -> Task<> {
      const Connection end([self] { self->_isClaiming = false; });
      auto status = co_await ClaimReferralRewardAsync(id);
      if (!status) {
        // The claim may bring no new status. Then the one at hand is copied and the reward marked
        // as claimed in it, so that the tile stops offering it; rewards claimed earlier keep their
        // mark.
        status = self->_status;
        for (auto& reward : status->Rewards) reward.IsClaimed |= reward.Id == id;
      }
      if (!self->IsDisposed()) self->Show(*status);
    });
  }

  BIND(UIButton, _infoButton);
  BIND(UIButton, _closeButton);
  BIND(UIScrollView, _progress);
  BIND(UILabel, _friendsRecruitedLabel);
  BIND(UILabel, _infoLabel);
  BIND(UIButton, _inviteButton);
  BIND(UIButton, _detailsButton);
  ReferralStatus _status;
  std::vector<Ref<User>> _friends;
  bool _isClaiming = false;
};
VIEW_CLASS(UIReferralsPopup, UIView)

void OpenReferrals() { Open<UIReferralsPopup>(); }
void OpenInvitedFriends() { Open<UIReferralsInvited>(); }

}  // namespace Vaziza::UI
