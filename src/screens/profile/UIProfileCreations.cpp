#include "screens/profile/UIProfileCreations.h"

#include "core/signals/RoomSignals.h"
#include "core/signals/UserSignals.h"
#include "items/GameItem.h"
#include "l10n/Strings.h"
#include "rooms/RoomInfo.h"
#include "rooms/directory/WorldInfo.h"
#include "screens/places/directory/UILocationCell.h"
#include "screens/places/room/UIMyRooms.h"
#include "screens/places/world/WorldPages.h"
#include "screens/profile/UIItemGrid.h"
#include "screens/profile/UserObjectMenu.h"
#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/commands/Commands.h"
#include "ui/commands/PopupCommands.h"
#include "ui/items/UIItemCard.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/lists/UIScrollView.h"
#include "ui/pages/UINavigationView.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIProfileCreations, UIView)

Ref<UIProfileCreations> UIProfileCreations::Instantiate(const Ref<User>& user) {
  auto view = UIView::Instantiate<UIProfileCreations>();
  view->_user = user;
  view->_empty->SetDisplay(false);
  return view;
}

void UIProfileCreations::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::HomeRoomChanged>([this](auto&) { Load(); });
  ListenWhileDisplayed<Signals::UserRoomsUpdated>([this](auto&) { Load(); });
  if (_user && !_creations) Load();
}

void UIProfileCreations::Load() {
  RunAsync(
      [this](Ref<AsyncContext>) -> Task<> {
        _creations = co_await FetchUserCreationsAsync(_user->Id);
        if (!IsDisposed()) Show();
      },
      {.modal = false, .disable = false});
}

void UIProfileCreations::Show() {
  ClearAndDisposeChildren(*_content);
  AddItems(_creations->DesignedItems);
  auto addWorlds = [this](const std::optional<WorldSection>& section, std::function<void()> seeAll) {
    if (!section) return;
    if (!section->HasMore) seeAll = nullptr;
    AddPlaces(section->Title, {section->Worlds.begin(), section->Worlds.end()}, std::move(seeAll));
  };
  addWorlds(_creations->CreatedWorlds, [id = _user->Id] {
    const WorldSection all{.Id = "user_id:" + id, .Title = Strings::worlds};
    ScheduleCommand(OpenFullscreen{.View = UIWorldsSection::Instantiate(all)});
  });
  auto seeAll = [user = _user] { ScheduleCommand(OpenFullscreen{.View = UIMyRooms::Instantiate(*user)}); };
  addWorlds(_creations->ManagedRooms, seeAll);
  const auto& rooms = _creations->CreatedRooms;
  AddPlaces(Strings::rooms, {rooms.Rooms.begin(), rooms.Rooms.end()},
            rooms.HasMore || _user->IsLocal() ? seeAll : std::function<void()>());
  _empty->SetDisplay(_content->ChildCount() == 0);
}

void UIProfileCreations::AddHeading(std::string title, std::function<void()> onSeeAll) {
  auto heading = Engine::Make<VisualElement>();
  heading->AddToClassList("row");
  heading->AddToClassList("creations__heading");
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
  AddHeading(Strings::designed_items, designed.HasMore ? std::function([id = _user->Id] {
               auto page = UIItemGrid::MakePage(Strings::designed_items, UIItemGrid::DesignedItems(id));
               ScheduleCommand(PushToCurrentNavigationStack{page});
             })
                                                       : nullptr);
  auto strip = Engine::Make<UIScrollView>(ScrollViewMode::Horizontal);
  auto row = Engine::Make<VisualElement>();
  row->AddToClassList("row");
  row->AddToClassList("creations__items");
  for (auto& item : designed.Items) {
    auto card = UIItemCard::Instantiate(item, UIItemCardOptions::Name | UIItemCardOptions::Rarity);
    BindPress(*card, [item] { OpenItemInfo(item); }, {.onLongPress = [this, item] {
      if (_user->IsLocal()) OpenOwnerItemMenu(item, [this] { Load(); });
    }});
    row->Add(card);
  }
  strip->Add(row);
  _content->Add(strip);
}

void UIProfileCreations::AddPlaces(std::string title, Places places, std::function<void()> onSeeAll) {
  if (places.empty()) return;
  AddHeading(std::move(title), std::move(onSeeAll));
  std::ranges::stable_sort(places, std::greater(), &ILocationInfo::IsPinned);
  for (auto& place : places) {
    auto cell = UILocationCell::Instantiate();
    UILocationCell::Options options;
    if (_user->IsLocal()) {
      options.OnLongTap = [this, cell = Weak<VisualElement>(cell)](auto& pressed) {
        OpenOwnerPlaceMenu(pressed, cell.lock(), [this] { Show(); });
      };
    }
    cell->BindLocation(place, std::move(options));
    _content->Add(cell);
  }
}

}  // namespace Vaziza::UI
