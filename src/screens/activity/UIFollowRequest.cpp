/*
 * Lists the people who asked to follow the user, page by page, and shows the first of them as
 * figures. Each display starts with a new provider, whose OnChanged redraws the figures after the
 * first page and after each removal. An answer goes from the cell to UserFollower, and only then
 * does the provider remove the row. ShowWaiting draws the figures here and in the cell that counts
 * the requests.
 */
#include "screens/activity/UIFollowRequest.h"

#include "commands/Main.h"
#include "l10n/strings/screens/activity.h"
#include "screens/people/UIUserListCell.h"
#include "social/UserFollower.h"
#include "social/UserLists.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/images/UserImages.h"
#include "ui/lists/UICollectionSkeletonAsyncProvider.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/lists/UIRecyclableCell.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFollowRequest, UINavigationView)

class UIFollowRequestCell : public UIRecyclableCell {
  VIEW(UIFollowRequestCell)

 public:
  void BindUser(const Ref<User>& user, std::function<void()> onAnswered);

 protected:
  void Bind() override;

 private:
  void OpenProfile() { ScheduleCommand(PushUserProfileToCurrentNavigationStack{_user}); }
  void Answer(bool accept);

  BIND(UIUserThumbnail, _thumbnail);
  BIND(UILabel, _nameLabel);
  BIND(UIButton, _acceptButton);
  BIND(VisualElement, _cancelButton);
  Ref<User> _user;
  std::function<void()> _onAnswered;
};
VIEW_CLASS(UIFollowRequestCell, UIRecyclableCell)

void UIFollowRequestCell::Bind() {
  BindPress(*this, [this] { OpenProfile(); }, {.effect = PressEffect::Highlight});
  BindPress(*_acceptButton, [this] { Answer(true); });
  BindPress(*_cancelButton, [this] { Answer(false); });
}

// The user must not be null, as the name is read at once.
void UIFollowRequestCell::BindUser(const Ref<User>& user, std::function<void()> onAnswered) {
  _user = user;
  _onAnswered = std::move(onAnswered);
  _thumbnail->Load(user);
  _nameLabel->SetPrelocalizedText(user->Name);
}

void UIFollowRequestCell::Answer(bool accept) {
  // Copies, because the cell may belong to somebody else when the answer is through. The callback
  // must be set, as it is called unchecked. An error skips it, and the row stays for another try.
  RunAsync([user = _user, accept, done = _onAnswered](Ref<AsyncContext>) -> Task<> {
    co_await Module::Get<UserFollower>().RespondToFollowRequest(user, accept);
    done();
  });
}

namespace {

class FollowRequestsCellsProvider final : public UICollectionSkeletonAsyncProvider<Ref<User>> {
 public:
  std::function<void(std::span<const Ref<User>>)> OnChanged;

 private:
  Task<Result> FetchPageAsync(PageRequest page) override {
    // Each page begins after the last user of the one before; the first has no such id.
    auto users = co_await GetFollowRequests(page.Last ? std::optional(page.Last->Id) : std::nullopt);
    // Later pages cannot change who comes first, so only page 0 redraws the figures. An empty one
    // hides them. This must come before the move below, which gives the users away.
    if (page.Index == 0 && OnChanged) OnChanged(users);
    co_return PrefetchResult(std::move(users));
  }
  std::string IdOf(const Ref<User>& user) const override { return user ? user->Id : ""; }
  Ref<UIView> AsyncCellForIndex(int) override { return UIView::Instantiate<UIFollowRequestCell>(); }
  void Bind(UIView& cell, int index) override {
    // The user is remembered and not the index, which shifts with each removal: once row 0 is
    // gone, row 1 takes its place.
    const auto user = Items()[size_t(index)];
    // Held weakly, since the page may have a new provider before the answer arrives. If the old
    // one is gone or removes nothing, the figures stay as they are. The cast holds because
    // AsyncCellForIndex makes no other kind of cell.
    static_cast<UIFollowRequestCell&>(cell).BindUser(user, [user, weak = weak_from_this()] {
      const auto self = std::static_pointer_cast<FollowRequestsCellsProvider>(weak.lock());
      if (!self || !self->RemoveItem(user->Id)) return;
      if (self->OnChanged) self->OnChanged(self->Items());
    });
  }
  Ref<UIView> SkeletonCell() override { return UIView::Instantiate<UIUserSkeletonCell>(); }
  int NumberOfSkeletonCells() override { return 6; }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::no_follow_requests_message); }
};

}  // namespace

void UIFollowRequest::Bind() {
  NavigationItem().SetTitle(Strings::follow_requests);
  // Hidden until the first page tells whether anybody waits.
  _people->SetDisplay(false);
}

void UIFollowRequest::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  // A new provider loads the list again, so requests answered elsewhere since the last display do
  // not linger.
  auto provider = std::make_shared<FollowRequestsCellsProvider>();
  provider->OnChanged = [door = Weak<VisualElement>(_people.Get())](auto users) {
    if (auto people = door.lock()) ShowWaiting(*people, users);
  };
  _section->SetProvider(provider);
}

void ShowWaiting(Engine::VisualElement& door, std::span<const Ref<User>> users) {
  UIView::ClearAndDisposeChildren(door);
  door.SetDisplay(!users.empty());
  // Of five users the first three are taken, and of two both. They are added from the last to the
  // first, as later children are drawn over earlier ones: 2, 1, 0. With nobody the loop does not
  // run.
  const auto shown = users.first(std::min<size_t>(users.size(), 3));
  // The first stands in front.
  for (size_t i = shown.size(); i-- > 0;) {
    auto person = Engine::Make<UIImage>();
    person->AddToClassList("waiting__person");
    // The number is the place among the users, not the order of adding, so the style of the first
    // is always that of 0.
    person->AddToClassList(fmt::format("waiting__person-{}", i));
    LoadFigure(*person, shown[i], UserFigure::Leaning);
    door.Add(person);
  }
}

}  // namespace Vaziza::UI
