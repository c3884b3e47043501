/*
 * Shows a room's tip jar: its picture, the gold in it, a button to tip or to claim, and two tabs
 * with the messages and the top tippers. UITipJarAddress tells which jar is meant, and the calls
 * to ITipManager here take it from there. The jar is fetched at each display, and RenderTipJar
 * draws it anew after a fetch, a server event or a claim. The tabs have paged providers that fetch
 * apart from the jar, so a tip sent from here has to reload both.
 */
#include "screens/tips/UITipJar.h"

#include "commands/PopupCommands.h"
#include "commands/People.h"
#include "commands/Shop.h"
#include "items/CurrencyDescriptor.h"
#include "items/GameItem.h"
#include "l10n/strings/screens/tips.h"
#include "net/Envelope.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "rooms/RoomInfo.h"
#include "screens/safety/Report.h"
#include "screens/tips/UITipSelection.h"
#include "shop/TipSelectionMode.h"
#include "social/ReportSubject.h"
#include "social/User.h"
#include "ui/LoadWhileThere.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/FurnitureImageProvider.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionAsyncProvider.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/lists/UIPullToRefresh.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/rewards/UICurrency.h"
#include "ui/rewards/UIWallet.h"
#include "ui/texts/UITranslatableLabel.h"
#include "world/Room.h"
#include "world2d/Room2D.h"
#include "world2d/furniture/Furniture.h"
#include "world2d/furniture/FurnitureDescriptor.h"

namespace Vaziza::UI {

VIEW_CLASS(UITipJarMessageCell, UIRecyclableCell)
VIEW_CLASS(UITipJarTipperCell, UIRecyclableCell)
VIEW_CLASS(UITipJarList, UIView)
VIEW_CLASS(UITipJar, UINavigationView)

using VirtualWorld::Room;
using fbs::networking::socket::room::tip_jar::TipJarOwnerUpdateEvent;

static void Meet(const Ref<User>& tipper) {  // who may have left the room long ago
  if (tipper) ExecuteCommand(OpenMiniProfile{.User = tipper, .IsInVw = false, .ForceModalProfile = true});
}

// --- Where it is

Room* UITipJarAddress::Room() const {
  // An empty RoomId stands for whichever room the user is in. The RoomId of some other room gives
  // null, which callers have to expect.
  auto* room = VirtualWorld::Room::Current();
  return room && (RoomId.empty() || room->Id() == RoomId) ? room : nullptr;
}
ITipManager::Jar UITipJarAddress::Jar() const {
  // Fills only what was left empty, and only from a room that Room() accepts. With RoomId "A"
  // while the user is in "B", Room() is null and an empty InstanceId stays empty, so the id of one
  // room is not paired with the instance of another.
  const auto* room = Room();
  return {.Id = TipJarId,
          .RoomId = RoomId.empty() && room ? room->Id() : RoomId,
          .InstanceId = InstanceId.empty() && room ? room->InstanceId() : InstanceId};
}
// Also false while the user is outside the jar's room, for then there is no room to ask.
bool UITipJarAddress::IsLocalUserOwner() const {
  const auto* room = Room();
  return room && User::Local() && room->IsOwner(User::Local().get());
}
Ref<User> UITipJarAddress::RoomOwner() const {
  const auto* room = Room();
  return room && room->Info() ? room->Info()->Owner : nullptr;
}

// --- The latest tips

Ref<UITipJarMessageCell> UITipJarMessageCell::Instantiate(std::function<void(const Ref<TipJarRecentTip>&)> onLongPress) {
  auto cell = UIView::Instantiate<UITipJarMessageCell>();
  cell->_onLongPress = std::move(onLongPress);
  return cell;
}

// The listeners look at _tip when pressed, not when they are set up, so a cell reused for another
// tip acts on the one it shows now.
void UITipJarMessageCell::Bind() {
  const auto openProfile = [this] {
    if (_tip) Meet(_tip->Tipper);
  };
  _senderImage->SetUserClickListener([openProfile](auto&) { openProfile(); });
  BindPress(*_senderName, openProfile, {.effect = PressEffect::NONE});
  BindPress(*_messageContainer, nullptr, {.onLongPress = [this] {
    if (_onLongPress && _tip) _onLongPress(_tip);
  }});
}

void UITipJarMessageCell::Bind(Ref<TipJarRecentTip> tip, const Ref<User>& roomOwner) {
  _tip = std::move(tip);
  // Cells are reused, so a binding has to set both outcomes: the picture shown or hidden, and
  // below, the class for 5000 and more put on or taken off.
  _senderImage->SetDisplay(_tip->Tipper != nullptr);
  if (_tip->Tipper) _senderImage->Load(_tip->Tipper);
  _senderName->SetEmojiPrelocalizedText(_tip->Tipper ? _tip->Tipper->ShownName() : "");
  _timestamp->SetPrelocalizedText(LocalizedValue::TimeAgo(_tip->TippedAt, true).Value);
  _tipMessage->SetEmojiPrelocalizedText(FormatTipMessage(*_tip, roomOwner));
  // Only words that somebody else wrote get a translation. The sentences FormatTipMessage makes up
  // are localized already, and the local user can read their own.
  if (!_tip->Message.empty() && !(_tip->Tipper && _tip->Tipper->IsLocal())) {
    _tipMessage->EnableTranslation(_tip->MessageLanguage);
  }
  _amountTipped->SetCurrency(_tip->Item);
  EnableInClassList("tip-jar-message-cell__expensive", _tip->Item.Amount >= ExpensiveTip);
}

// What was written wins; the rest depends on who is looking. If Bob tips Ann's jar without a word,
// Ann reads that Bob sent her a tip, Bob that he sent one, and a third visitor reads both names.
// Without a known receiver, that visitor only reads that Bob tipped the room.
std::string UITipJarMessageCell::FormatTipMessage(const TipJarRecentTip& tip, const Ref<User>& receiver) {
  if (!tip.Message.empty()) return tip.Message;
  const auto tipper = tip.Tipper ? tip.Tipper->ShownName() : "";
  if (receiver && receiver->IsLocal()) return Strings::user_sent_you_a_tip.Format(tipper);
  if (tip.Tipper && tip.Tipper->IsLocal()) return Strings::you_sent_a_tip;
  if (!receiver) return Strings::user_tipped_the_room.Format(tipper);  // the jar stands elsewhere
  return Strings::sender_sent_a_tip_to_receiver.Format(tipper, receiver->ShownName());
}

// The callback that RecentTipsProvider hands in holds a bare pointer to that provider, so it has
// to go when the cell gives up its callbacks.
void UITipJarMessageCell::ForgetCallbacks() {
  UIRecyclableCell::ForgetCallbacks();
  _onLongPress = nullptr;
}

void UITipJarTipperCell::Bind() {
  const auto openProfile = [this] { Meet(_user); };
  _userImage->SetUserClickListener([openProfile](auto&) { openProfile(); });
  BindPress(*_username, openProfile, {.effect = PressEffect::NONE});
}

// The index counts from 0 and the label from 1, so index 0 reads "1.".
void UITipJarTipperCell::Bind(const TipJarTopTipper& tipper, int index) {
  _user = tipper.User;
  _order->SetPrelocalizedText(fmt::format("{}.", index + 1));
  if (_user) _userImage->Load(_user);
  _username->SetEmojiPrelocalizedText(_user ? _user->ShownName() : "");
  _amountTipped->SetCurrency(tipper.TotalTipped);
}

namespace {

// Feeds the messages tab. It keeps the address rather than a finished Jar, so each fetch fills the
// gaps from the room the user is in at that moment.
class RecentTipsProvider final : public UICollectionAsyncProvider<Ref<TipJarRecentTip>> {
 public:
  explicit RecentTipsProvider(UITipJarAddress address) : _address(std::move(address)) {}
  std::function<void(bool hasContent)> OnFirstPage;

 private:
  Task<Result> FetchPageAsync(PageRequest page) override {
    auto tips = co_await Module::Get<ITipManager>().GetTipJarRecentTipsAsync(_address.Jar(), page.Index);
    // Has to come before the move below, after which the vector could no longer tell whether there
    // were tips. It runs at each fetch of page 0, not just once.
    if (page.Index == 0 && OnFirstPage) OnFirstPage(!tips.RecentTips.empty());
    co_return PrefetchResult(std::move(tips.RecentTips), tips.HasMore);
  }
  std::string IdOf(const Ref<TipJarRecentTip>& tip) const override { return tip->Id; }
  Ref<UIView> AsyncCellForIndex(int) override {
    return UITipJarMessageCell::Instantiate([this](auto& tip) { OpenMenu(tip); });
  }
  void BindCell(UIView& cell, int index) override {
    UICollectionAsyncProvider::BindCell(cell, index);
    static_cast<UITipJarMessageCell&>(cell).Bind(Items()[index], _address.RoomOwner());
  }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::no_one_has_left_any_messages_yet); }

  void OpenMenu(const Ref<TipJarRecentTip>& tip) {
    using Button = UIGenericMenu::Button;
    constexpr auto destructive = UIGenericMenu::ButtonType::Destructive;
    const bool isAdmin = User::Local() && User::Local()->IsAdmin();
    std::vector<Button> buttons{{.Type = destructive, .Text = Strings::report, .Callback = [address = _address, tip] {
      const auto tipper = tip->Tipper ? std::optional(tip->Tipper->Id) : std::nullopt;
      OpenReport(ReportSubject::CreateTipJarMessageSubject(tipper, tip->Id, address.Jar().RoomId));
    }}};
    if (isAdmin) {
      // The jar is settled when the menu opens, so a change of room before the press does not
      // redirect the deletion. The list may be gone by the time the servers answer, hence the weak
      // reference before Refresh().
      auto remove = [=, this, jar = _address.Jar(), weak = weak_from_this()]() -> Task<> {
        co_await Module::Get<ITipManager>().DeleteTipAsync(tip->Id, jar);
        if (weak.lock()) Refresh();
      };
      buttons.insert(buttons.begin(), {.Type = destructive, .Text = Strings::delete_,
                                       .Callback = [remove] { Async::Run(remove); }});
    }
    buttons.push_back(Button::Cancel());
    UIGenericMenu::Open({.Title = isAdmin ? Strings::moderate : Strings::report_this_message, .Buttons = std::move(buttons)});
  }

  const UITipJarAddress _address;
};

// Nothing is sorted here: the place a cell shows is its index plus one, in the order in which the
// servers list the tippers.
class TopTippersProvider final : public UICollectionAsyncProvider<TipJarTopTipper> {
 public:
  explicit TopTippersProvider(UITipJarAddress address) : _address(std::move(address)) {}

 private:
  Task<Result> FetchPageAsync(PageRequest page) override {
    auto tippers = co_await Module::Get<ITipManager>().GetTopTippersAsync(_address.Jar(), page.Index);
    co_return PrefetchResult(std::move(tippers.TopTippers), tippers.HasMore);
  }
  std::string IdOf(const TipJarTopTipper& tipper) const override { return tipper.User ? tipper.User->Id : ""; }
  Ref<UIView> AsyncCellForIndex(int) override { return UIView::Instantiate<UITipJarTipperCell>(); }
  void BindCell(UIView& cell, int index) override {
    UICollectionAsyncProvider::BindCell(cell, index);
    static_cast<UITipJarTipperCell&>(cell).Bind(Items()[index], index);
  }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::no_one_has_tipped_this_room_yet); }

  const UITipJarAddress _address;
};

}  // namespace

Ref<UITipJarList> UITipJarList::RecentTips(UITipJarAddress address) {
  auto list = UIView::Instantiate<UITipJarList>();
  auto provider = std::make_shared<RecentTipsProvider>(std::move(address));
  provider->OnFirstPage = [list = list.get()](bool hasContent) {
    list->_hintSection->SetDisplay(hasContent);
  };
  // Hidden before Show() hands over the provider, as its first page may then turn the hint on.
  list->_hintSection->SetDisplay(false);
  list->Show(provider);
  return list;
}

Ref<UITipJarList> UITipJarList::TopTippers(UITipJarAddress address) {
  auto list = UIView::Instantiate<UITipJarList>();
  list->_hintSection->SetDisplay(false);
  list->Show(std::make_shared<TopTippersProvider>(std::move(address)));
  return list;
}

// Owners hear of each tip.
void UITipJarList::Show(const Ref<UICollectionPagedProvider>& provider) {
  _pullToRefresh->RefreshWith(provider);
  _cells->SetProvider(provider);
  _tipped = Signal::AddListener<ServerMessage<TipJarOwnerUpdateEvent>>([this, provider](auto&) {
    if (!IsDisposed()) provider->Refresh();
  });
}

// --- The jar

Ref<UITipJar> UITipJar::Instantiate(UITipJarAddress address) {
  auto view = UIView::Instantiate<UITipJar>();
  // The address comes first: ViewForPage() builds the lists from it once pages are added, and the
  // check for the owner below reads it too.
  view->_address = std::move(address);
  view->_tipJarTabs->SetProvider(view.get());
  view->_tipJarTabs->PerformUpdates([&] { view->_tipJarTabs->AddPages(2); });
  if (!view->_address.IsLocalUserOwner()) view->NavigationItem().SetRight(UIWallet::Instantiate(WalletConfig::Gold()));
  return view;
}

// Both buttons stay hidden until RenderTipJar() has a jar to draw. Claim() relies on that, for it
// reads _tipJar without a check.
void UITipJar::Bind() {
  BindPress(*_tipButton, [this] { Tip(); });
  BindPress(*_claimButton, [this] { Claim(); });
  _tipButton->SetDisplay(false);
  _claimButton->SetDisplay(false);
}

void UITipJar::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  ListenWhileDisplayed<ServerMessage<TipJarOwnerUpdateEvent>>([this](auto& message) {
    // Events for other jars are passed over, and so are those that come before the first fetch,
    // when there is nothing to update.
    if (!_tipJar || flatbuffers::GetString(message.Content->tip_jar_id()) != _tipJar->Id) return;
    _tipJar->Update(*message.Content);
    _renderState = flatbuffers::GetString(message.Content->furniture_render_state());
    RenderTipJar();
  });
  UpdateTipJar();
}

Ref<UIView> UITipJar::ViewForPage(int index) {
  return index == 0 ? UITipJarList::RecentTips(_address) : UITipJarList::TopTippers(_address);
}
std::string UITipJar::TabTitleForPage(int index) { return index == 0 ? Strings::messages : Strings::top_tippers; }

void UITipJar::UpdateTipJar() {
  LoadWhileThere(*this, "UITipJar.UpdateTipJar", [this]() -> Task<> {
    auto jar = co_await Module::Get<ITipManager>().GetTipJarAsync(_address.Jar());
    if (IsDisposed() || !jar) co_return;
    _tipJar = std::move(jar);
    RenderTipJar();
  });
}

// Needs _tipJar to be set. A visitor gets the tip button, an owner the claim button, and an owner
// whose jar holds 0 gold gets neither.
void UITipJar::RenderTipJar() {
  const bool isOwner = _address.IsLocalUserOwner();
  const int gold = _tipJar->GoldCollected.Amount;
  _amountInTipJarLabel->SetText(Strings::amount_of_gold_in_tip_jar, gold);
  _tipButton->SetDisplay(!isOwner);
  _claimButton->SetDisplay(isOwner && gold > 0);
  _amountToClaim->SetCurrency(_tipJar->GoldCollected);
  auto* room = _address.Room();
  auto* furniture =
      room ? room->Entities().TryGet<VirtualWorld::Furniture>(ObjectId::FromText(_address.TipJarId)) : nullptr;
  _tipJarImage->EnableInClassList("tip-jar__usual", !furniture);  // it stands in another room
  // Color and picture come from the furniture in the room. From elsewhere, only the amounts and
  // buttons are brought up to date.
  if (!furniture) return;
  const auto& descriptor = furniture->Descriptor();
  const auto* modifier = std::get_if<TipJarModifier>(&descriptor.Modifier);
  if (modifier && modifier->BackgroundColor) _header->Style().SetBackgroundColor(*modifier->BackgroundColor);
  // What the servers last said goes before the state of the furniture in the room; if neither is
  // known, the state is empty.
  const auto state = !_renderState.empty() ? _renderState : furniture->State() ? furniture->State()->Name : "";
  _tipJarImage->Load(std::make_shared<FurnitureImageProvider>(descriptor.Id, VirtualWorld::FurniturePicture{.State = state}));
}

void UITipJar::Tip() {
  if (!_tipJar) return;
  ScheduleCommand(RouteToTipSelection{.Mode = TipSelectionMode::TipJar, .TipJar = _tipJar,
                                      .OnTipSent = WhileThere(*this, [this](auto&, auto&) {
    UpdateTipJar();
    RemakeTabs();
  })});
}

void UITipJar::RemakeTabs() {
  // The page is read before the tabs are emptied, to return to it afterwards. New pages mean new
  // lists from ViewForPage(), with new providers that hold none of the old tips.
  const int page = _tipJarTabs->PageIndex();
  _tipJarTabs->PerformUpdates([this] {
    _tipJarTabs->RemoveAllPages();
    _tipJarTabs->AddPages(2);
  });
  _tipJarTabs->SetPage(page, false);
}

void UITipJar::Claim() {
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    // UpdateTipJar() may put another object into _tipJar during the waits below. The local
    // reference keeps the question and ClaimGold() on the same one.
    const auto jar = _tipJar;
    const bool isSure = co_await UIGenericMenu::Confirm(
        {.Title = Strings::claim_gold_in_tip_jar,
         .Icon = UIGenericMenu::IconType::Alert,
         .Content = UILabel::PreLocalized(Strings::people_tipped_this_tip_jar_you_earned.Format(
             jar->TippersCount, jar->GoldCollected.Amount)),
         .Buttons = {UIGenericMenu::Button::Cost(UIGenericMenu::ButtonType::Primary, Strings::claim, jar->GoldCollected, nullptr),
                     UIGenericMenu::Button::Cancel()}});
    if (!isSure) co_return;
    const auto* room = _address.Room();
    const auto claimed = co_await Module::Get<ITipManager>().ClaimTipJarAsync(
        _address.Jar(), room && room->Info() ? room->Info()->Name : "");
    if (!claimed) co_return;
    jar->ClaimGold();
    if (!IsDisposed()) RenderTipJar();
    // The toast names what the servers say was claimed, which need not be the amount in the
    // question. It also appears if the view has been closed meanwhile.
    const auto item = GameItem::Of(co_await LoadCurrency(*claimed));
    Notify(Toast::OfItem(Strings::notification_got_amount_of_items.Format(item->DisplayName(), item->Amount), item));
  }, {.modal = false});
}

}  // namespace Vaziza::UI
