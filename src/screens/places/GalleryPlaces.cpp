/*
 * Builds a scrolling preview page of the cells that show places, filled with made-up data. Bind
 * makes the whole page in one go: a category picker, two picture cells, then lines for rooms and
 * worlds, and a ratings bar at the end. The places go through one small helper that makes a cell,
 * adds it to the list and binds it with optional display options.
 */
#include "rooms/RoomInfo.h"
#include "rooms/directory/OwnedRoom.h"
#include "rooms/directory/WorldInfo.h"
#include "screens/places/directory/PictureCells.h"
#include "screens/places/directory/UILocationCell.h"
#include "screens/places/directory/UIRoomCategoryPicker.h"
#include "screens/places/world/UIWorldRatingsBar.h"
#include "social/User.h"
#include "ui/gallery/people/GalleryFigure.h"
#include "ui/lists/UIScrollView.h"

namespace Vaziza::UI {

// Lines of places, from the plainest to one with all marks: preview GalleryPlaces
class GalleryPlaces : public UIView {
  VIEW(GalleryPlaces)

 protected:
  void Bind() override {
    auto list = Engine::Make<UIScrollView>();
    list->AddToClassList("grow");
    Add(list);
    auto add = [&](Ref<ILocationInfo> place, UILocationCell::Options options = {}) {
      auto cell = UILocationCell::Instantiate();
      list->Add(cell);
      cell->BindLocation(std::move(place), std::move(options));
    };
    auto categories = Instantiate<UIRoomCategoryPicker>();
    categories->SetCategory(UIRoomCategoryPicker::AllCategories[3]);
    list->Add(categories);
    auto party = Instantiate<UIEventBannerCell>();
    party->BindImage("addressables://HomeScreenBackgroundNight");
    list->Add(party);
    auto square = Instantiate<UIPublicRoomCell>();
    // A null address is allowed: the picture shows, and a press on it does nothing.
    square->BindRoom("addressables://HomeScreenBackgroundDay", nullptr);
    list->Add(square);
    const std::vector friends{MakeUser("ann"), MakeUser("noor"), MakeUser("theo")};
    // Each call makes a new room for 25 people, so marks set on one do not show on another.
    auto room = [&](std::string name, int count) {
      auto made = std::make_shared<RoomInfo>();
      made->Id = made->Name = std::move(name);
      made->Owner = friends.front();
      made->ActiveUsersCount = count;
      made->MaxCount = 25;
      return made;
    };
    add(room("Sofa Club", 0));
    // This room is full, 25 of 25, and counts 12 friends while only three are given as users.
    auto busy = room("Everybody who has ever owned a lamp", 25);
    busy->ActiveFriendsCount = 12;
    busy->TopActiveFriends = friends;
    using enum ILocationInfo::DirectoryBadge;
    busy->Badges = {Event, Live, Requires18Plus};
    busy->BoostCount = 1;
    busy->IsPinned = true;
    busy->Language = "de";
    add(busy);
    add(busy, {.Caption = "Until midnight"});

    auto world = std::make_shared<WorldInfo>();
    world->Name = world->WorldName = "Lemonade Beach";
    world->ShortDescription = "Two bubbles a glass.";
    world->LikesCount = 4812;
    add(world);
    // A copy, so that the new name and the owned room leave the plain world unchanged; the ratings
    // bar below still uses that one.
    auto rented = std::make_shared<WorldInfo>(*world);
    rented->OwnedRoom = std::make_shared<OwnedRoom>();
    rented->Name = rented->OwnedRoom->Title = "Third palm from the left";
    // Counted from now, so that 12 days are left whenever the preview is opened.
    rented->OwnedRoom->ExpiresAt = Clock::Current().UtcNow() + std::chrono::hours(24 * 12);
    for (auto style : {DirectorySectionStyle::Default, DirectorySectionStyle::DatesEmphasized}) {
      add(rented, {.Style = style});
    }

    auto bar = Instantiate<UIWorldRatingsBar>();
    bar->BindWorld(std::make_shared<WorldProfile>(WorldProfile{.Info = world, .LikeStatus = LikeStatus::Liked}));
    list->Add(bar);
  }
};
VIEW_CLASS(GalleryPlaces, UIView)

}  // namespace Vaziza::UI
