/*
 * Fetches in one request what a user has made and lays it out under headings: designed items and
 * worlds in strips that scroll sideways, then managed and created rooms in columns. Being
 * displayed starts the first load, Load keeps the answer in _creations, and Show builds the
 * content from it. Signals about the home room, the user's rooms and pins drop that answer, so it
 * is fetched anew at once or at the next display. The local user also gets a way to create a room
 * and menus on long press.
 */
#include "screens/profile/UIProfileCreations.h"

#include "commands/Main.h"
#include "commands/Places.h"
#include "commands/PopupCommands.h"
#include "core/signals/RoomSignals.h"
#include "core/signals/UserSignals.h"
#include "items/GameItem.h"
#include "items/InventorySignals.h"
#include "l10n/strings/screens/profile.h"
#include "net/InBackground.h"
#include "rooms/RoomInfo.h"
#include "rooms/directory/WorldInfo.h"
#include "screens/places/directory/UIWorldPagesCell.h"
#include "screens/places/room/UIMyRooms.h"
#include "screens/places/room/UIRoomSettings.h"
#include "screens/places/world/WorldPages.h"
#include "screens/profile/UIItemGrid.h"
#include "screens/profile/UserObjectMenu.h"
#include "social/User.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/items/UIItemCard.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/lists/UIScrollView.h"
#include "ui/pages/UINavigationView.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIProfileCreations, UIView)

using Engine::VisualElement;

namespace {

// The sort is stable, so both groups keep the order they came in: A, B (pinned), C, D (pinned)
// becomes B, D, A, C. The list is taken by value, which leaves the caller's order alone.
std::vector<Ref<ILocationInfo>> PinnedFirst(std::vector<Ref<ILocationInfo>> places) {
  std::ranges::stable_sort(places, std::greater(), &ILocationInfo::IsPinned);
  return places;
}

}  // namespace

Ref<UIProfileCreations> UIProfileCreations::Instantiate(const Ref<User>& user) {
  auto view = UIView::Instantiate<UIProfileCreations>();
  view->_user = user;
  // Nothing is known before the first answer, so neither the empty state nor the button may show
  // yet. Show decides between them.
  view->_empty->SetDisplay(false);
  view->_createRoomButton->SetDisplay(false);
  const auto createRoom = [] { ScheduleCommand(UICreateRoom::Instantiate()->OpenCommand()); };
  BindPress(*view->_createRoomButton, createRoom);
  if (user->IsLocal()) view->_empty->AddButton(Strings::create_room, createRoom);
  return view;
}

void UIProfileCreations::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // An answer already held is kept when the view comes back. Only a signal that resets it makes
  // this load again.
  if (_user && !_creations) Load();
  // Displaying happens many times, listening must start once. The connections stay while the view
  // is hidden, until OnDispose clears them.
  if (!_listening.empty()) return;
  const auto update = [this](auto&) {  // also behind other pages: there it loads when one comes back
    _creations.reset();
    if (IsDisplayed()) Load();
  };
  _listening.push_back(Signal::AddListener<Signals::HomeRoomChanged>(update));
  _listening.push_back(Signal::AddListener<Signals::UserRoomsUpdated>(update));
  _listening.push_back(Signal::AddListener<Signals::ItemPinStatusUpdated>(update));
}

void UIProfileCreations::OnDispose() {
  UIView::OnDispose();
  // The listeners hold a bare this, so they must not outlive the view.
  _listening.clear();
}

void UIProfileCreations::Load() {
  RunAsync(
      [this](Ref<AsyncContext>) {
        return KeepAsking("UIProfileCreations.Load", [this]() -> Task<> {
          _creations = co_await FetchUserCreationsAsync(_user->Id);
          // The view may have been disposed during the wait, and then its elements are no longer
          // to be filled.
          if (!IsDisposed()) Show();
        });
      },
      {.modal = false, .disable = false});
}

// Starts from empty content, so it can run again on the same answer, as it does after an owner's
// menu. A section without entries adds nothing, not even its heading, and the count of children
// below relies on that.
void UIProfileCreations::Show() {
  ClearAndDisposeChildren(*_content);
  AddItems(_creations->DesignedItems);
  if (const auto& worlds = _creations->CreatedWorlds) AddWorlds(*worlds);
  // The inner function holds the user and not this view, and makes the page of all rooms only when
  // pressed.
  auto seeAll = [this](bool inWorlds) {
    return [user = _user, inWorlds] {
      ScheduleCommand(OpenFullscreen{.View = UIMyRooms::Instantiate(*user, inWorlds)});
    };
  };
  // Managed and created rooms come in lists of their own. Both are copied into Places, which can
  // then be sorted without touching the answer.
  auto addRooms = [&](std::string title, const auto& rooms, std::function<void()> onSeeAll) {
    AddRooms(std::move(title), {rooms.begin(), rooms.end()}, std::move(onSeeAll));
  };
  if (const auto& managed = _creations->ManagedRooms) {
    // The lambda is wrapped because it and nullptr have no common type for the conditional. An
    // empty function means a heading without a link.
    addRooms(managed->Title, managed->Worlds, managed->HasMore ? std::function<void()>(seeAll(true)) : nullptr);
  }
  const auto& rooms = _creations->CreatedRooms;
  // The local user can open the full list even if all rooms are already here; for others the link
  // appears only when there are more. Without a single room there is no heading and so no link
  // either.
  addRooms(Strings::rooms, rooms.Rooms,
           rooms.HasMore || _user->IsLocal() ? std::function<void()>(seeAll(false)) : nullptr);
  // No children means that every section was empty. The empty state has its own button for the
  // local user, so the separate one shows only beside content and there are never two.
  const bool isEmpty = _content->ChildCount() == 0;
  _empty->SetDisplay(isEmpty);
  _createRoomButton->SetDisplay(!isEmpty && _user->IsLocal());
}

void UIProfileCreations::AddHeading(std::string title, std::function<void()> onSeeAll) {
  auto heading = Engine::Make<VisualElement>();
  heading->AddToClassList("row");
  heading->AddToClassList("creations__heading");
  // The title is either already translated or comes with the answer, so it must not be looked up
  // as a key.
  auto label = UILabel::PreLocalized(std::move(title));
  label->AddToClassList("grow");
  heading->Add(label);
  if (onSeeAll) {
    auto all = Engine::Make<UILabel>(Strings::see_all);
    all->AddToClassList("creations__all");
    BindPress(*all, std::move(onSeeAll));
    heading->Add(all);
  }
  _content->Add(heading);
}

void UIProfileCreations::AddItems(const UserDesignedItems& designed) {
  if (designed.Items.empty()) return;
  // Only the id is captured, and the page with all items is made on the press.
  AddHeading(Strings::designed_items, designed.HasMore ? std::function([id = _user->Id] {
               auto page = UIItemGrid::MakePage(Strings::designed_items, UIItemGrid::DesignedItems(id));
               ScheduleCommand(PushToCurrentNavigationStack{page});
             })
                                                       : nullptr);
  const auto row = AddStrip();
  for (auto& item : designed.Items) {
    auto card = UIItemCard::Instantiate(item, UIItemCardOptions::Name | UIItemCardOptions::Rarity);
    // The long press is bound for everybody and asks on the spot whose page this is. Worlds and
    // rooms do it the other way round: OwnerMenuOf gives them no handler at all on the pages of
    // others.
    BindPress(*card, [item] { OpenItemInfo(item); }, {.onLongPress = [this, item] {
      if (_user->IsLocal()) OpenOwnerItemMenu(item, nullptr);  // a signal tells
    }});
    row->Add(card);
  }
}

// Puts the scroll view into the content but returns the row inside it, since that is where the
// callers must add their cards or tiles.
Ref<VisualElement> UIProfileCreations::AddStrip() {
  auto strip = Engine::Make<UIScrollView>(ScrollViewMode::Horizontal);
  auto row = Engine::Make<VisualElement>();
  row->AddToClassList("row");
  row->AddToClassList("creations__items");
  strip->Add(row);
  _content->Add(strip);
  return row;
}

void UIProfileCreations::AddWorlds(const WorldSection& section) {
  if (section.Worlds.empty()) return;
  AddHeading(section.Title, section.HasMore ? std::function([id = _user->Id] {
               // The full page works from a section made up here, whose id names the user: for the
               // id 42 it is "user_id:42".
               const WorldSection all{.Id = "user_id:" + id, .Title = Strings::worlds};
               ScheduleCommand(OpenFullscreen{.View = UIWorldsSection::Instantiate(all)});
             })
                                            : nullptr);
  const auto row = AddStrip();
  for (auto& world : PinnedFirst({section.Worlds.begin(), section.Worlds.end()})) {
    auto tile = Engine::Make<VisualElement>();
    tile->AddToClassList("creations__world");
    auto picture = Engine::Make<UIImage>();
    picture->SetScaling(Engine::ScaleMode::ScaleAndCrop);
    picture->Load(world->LocationThumbnailUrl(), {.resizeMode = ImageResizeMode::ScaleToFill});
    tile->Add(picture);
    auto name = Engine::Make<UILabel>();
    name->AddToClassList("one-line");
    name->SetEmojiPrelocalizedText(world->Name);
    tile->Add(name);
    auto open = [id = world->Id] { ScheduleCommand(RouteToWorldProfile{.WorldId = id}); };
    // For others OwnerMenuOf returns an empty function, which leaves the tile without a menu.
    BindPress(*tile, std::move(open), {.onLongPress = OwnerMenuOf(world, tile)});
    row->Add(tile);
  }
}

void UIProfileCreations::AddRooms(std::string title, Places rooms, std::function<void()> onSeeAll) {
  if (rooms.empty()) return;
  AddHeading(std::move(title), std::move(onSeeAll));
  auto columns = UIView::Instantiate<UIWorldPagesCell>();
  std::vector<UIWorldPagesCell::Entry> entries;
  for (auto& room : PinnedFirst(std::move(rooms))) {
    entries.push_back({.Location = room});
    // The wrapper is set only if there is a menu. Otherwise OnLongTap would hold a function that
    // calls an empty one, and that throws.
    if (auto menu = OwnerMenuOf(room, columns)) entries.back().Options.OnLongTap = [menu](auto&) { menu(); };
  }
  columns->BindEntries(std::move(entries));
  _content->Add(columns);
}

// None on the pages of others
std::function<void()> UIProfileCreations::OwnerMenuOf(const Ref<ILocationInfo>& place,
                                                      const Ref<VisualElement>& origin) {
  if (!_user->IsLocal()) return nullptr;
  // The origin is held weakly because the function ends up in that very element or its entries; a
  // strong reference would be a cycle that keeps both alive. Show then draws the held answer again
  // and thereby sorts the pins anew, without another request.
  return [this, place, origin = Weak<VisualElement>(origin)] {
    OpenOwnerPlaceMenu(place, origin.lock(), WhileThere(*this, [this] { Show(); }));
  };
}

}  // namespace Vaziza::UI
