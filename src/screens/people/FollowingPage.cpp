/*
 * Builds the page of the people somebody follows, with a link to the worlds they follow. That
 * second list is fed by a provider that fetches page by page, makes the cells and binds them by
 * index. A cell's follow button sends the request without touching the cell; the signal for
 * changed worlds makes the provider refresh.
 */
#include "screens/people/FollowingPage.h"

#include "commands/Main.h"
#include "commands/People.h"
#include "commands/Places.h"
#include "commands/PopupCommands.h"
#include "core/RichText.h"
#include "l10n/strings/screens/people.h"
#include "rooms/directory/WorldDirectoryManager.h"
#include "rooms/directory/WorldInfo.h"
#include "rooms/directory/WorldProfile.h"
#include "screens/people/UIUserList.h"
#include "screens/people/UIUserListCell.h"
#include "screens/people/UsersProvider.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

// Cells are reused for other worlds, so BindWorld sets every look both ways and leaves nothing of
// the world before. The press handlers are bound once and read the world when pressed.
class UIFollowingWorldCell : public UIRecyclableCell {
  VIEW(UIFollowingWorldCell)

 public:
  void BindWorld(const Ref<WorldProfile>& world) {
    _world = world;
    _image->Load(world->Info->LocationThumbnailUrl(), {.resizeMode = ImageResizeMode::ScaleToFill});
    // Tags are removed so that a world's name can't bring formatting of its own into the label.
    _nameLabel->SetEmojiPrelocalizedText(RichTextUtils::RemoveAllTags(world->Info->Name));
    _followingLabel->SetText(world->IsFollowed ? Strings::following : Strings::follow);
    _followButton->EnableInClassList("button-primary", !world->IsFollowed);
    EnableInClassList("archived", world->IsArchived);
  }

 protected:
  void Bind() override {
    BindPress(*this, [this] { ScheduleCommand(OpenWorldProfile{_world->Info}); }, {.effect = PressEffect::Highlight});
    BindPress(*_followButton, [this] {  // the list follows when the servers have agreed
      // The request holds the world that was pressed, even if the cell is bound to another one
      // before it ends. It asks for the opposite of the present state.
      RunAsync([world = _world](Ref<AsyncContext>) {
        return Module::Get<WorldDirectoryManager>().FollowWorldAsync(world->Info->Id, !world->IsFollowed);
      });
    });
  }

 private:
  BIND(UIImage, _image);
  BIND(UILabel, _nameLabel);
  BIND(UIButton, _followButton);
  BIND(UILabel, _followingLabel);
  Ref<WorldProfile> _world;
};
VIEW_CLASS(UIFollowingWorldCell, UIRecyclableCell)

namespace {

class FollowedWorldsProvider final : public UICollectionSkeletonAsyncProvider<Ref<WorldProfile>> {
 public:
  explicit FollowedWorldsProvider(std::string userId)
      : _userId(std::move(userId)),
        _listening(Signal::AddListener<Signals::FollowedWorldsUpdate>([this](auto&) { Refresh(); })) {}

 private:
  Task<Result> FetchPageAsync(PageRequest page) override {
    // The id and the page's index choose what is fetched; HasMore tells the list whether another
    // page follows.
    auto followed = co_await WorldDirectoryManager::GetWorldsFollowedByUserAsync(_userId, page.Index);
    co_return PrefetchResult(std::move(followed.Worlds), followed.HasMore);
  }
  std::string IdOf(const Ref<WorldProfile>& world) const override { return world ? world->Info->Id : ""; }
  Ref<UIView> AsyncCellForIndex(int) override { return UIView::Instantiate<UIFollowingWorldCell>(); }
  void Bind(UIView& cell, int index) override {
    // The cast holds because AsyncCellForIndex makes no other type of cell; change both together.
    static_cast<UIFollowingWorldCell&>(cell).BindWorld(Items()[size_t(index)]);
  }
  Ref<UIView> SkeletonCell() override { return UIView::Instantiate<UIUserSkeletonCell>(); }
  int NumberOfSkeletonCells() override { return 6; }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::no_results); }

  const std::string _userId;
  // Declared last, so it is set up after the id and destroyed before it.
  const Connection _listening;
};

}  // namespace

Ref<UIView> MakeFollowingPage(const Ref<User>& user) {
  auto page = UIUserList::Instantiate(Strings::people_followed, UsersProvider::Following(user));
  // Offered just to the local user on their own page.
  if (user->IsLocal()) page->AddLink(Strings::find_friends, [] { ScheduleCommand(RouteToFindFriends()); });
  // The handler keeps the id alone, not the user. The provider is made at the press, so each
  // opening starts a list of its own.
  page->AddLink(Strings::worlds, [id = user->Id] {
    ScheduleCommand(PushToCurrentNavigationStack{
        UIUserList::Instantiate(Strings::worlds, std::make_shared<FollowedWorldsProvider>(id))});
  });
  return page;
}

}  // namespace Vaziza::UI
