// What the main screen does when the window turns: the other layout goes on with all that was there.
#include <ranges>

#include "core/Async.h"
#include "rooms/ICurrentRoom.h"
#include "screens/feed/UIFeed.h"
#include "screens/inbox/UIInbox.h"
#include "screens/main/Game.h"
#include "screens/main/UIRoomLoading.h"
#include "screens/places/directory/UIRoomDirectory.h"
#include "screens/profile/UIProfile.h"
#include "screens/room/UIRoomContainer.h"
#include "screens/season/UISeasonHudContainer.h"
#include "screens/shop/UIShop.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/pages/UIPageView.h"
#include "ui/pages/UISplitController.h"
#include "ui/popups/UIBottomSheet.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/popups/UIPopup.h"

namespace Vaziza::UI {

// What was opened over the pages opens again there, in that layout's own way.
struct Game::LayoutChanged : Engine::EventOf<LayoutChanged> {
  static constexpr std::string_view Name = "LayoutChanged";
  LayoutChanged() : EventOf(Path::Target) {}
  Game* Layout = nullptr;
};

// Shows the command's view and leaves on that view a callback which can show it again in another
// layout. TakeOver of the new layout sends LayoutChanged, and the callback then calls the same
// show method there with a copy of the command.
template <class Command>
Ref<UIView> Game::OpenView(const Command& command, Ref<UIView> (Game::*show)(const Command&)) {
  // The list holds weak references, so views that are gone or disposed are cleared out before a
  // new one is added.
  std::erase_if(_opened, [](auto& weak) {
    const auto view = weak.lock();
    return !view || view->IsDisposed();
  });
  // The order of opening matters: LetGo walks this list from its end.
  _opened.push_back(command.View);
  auto again = command;  // it forgets this when it closes
  // The callback lives in the view. A copy that held the view too would make the view own itself,
  // and it would never be freed.
  again.View = nullptr;
  again.Animation = UIPopup::Animation::None;
  if constexpr (requires { again.CommonNavigation; }) again.CommonNavigation = {};  // they have been told
  command.View->template RegisterCallback<LayoutChanged>([again, show](LayoutChanged& event) {
    auto popup = again;
    popup.View = std::static_pointer_cast<UIView>(event.Target());
    // A parent that has left its panel can't carry a popup any longer; without one, the show
    // method falls back to a place of its own.
    if (const auto parent = popup.ParentView.lock(); parent && !parent->GetPanel()) popup.ParentView.reset();
    if constexpr (requires { popup.Origin; }) {  // lists make their cells anew
      const auto origin = popup.Origin.lock();
      // The origin is kept only if it is still in a panel and outside a collection's cells.
      // Otherwise the popup opens with no origin.
      const bool stays = origin && origin->GetPanel() && !origin->template GetFirstAncestor<UICollectionCells>();
      if (!stays) popup.Origin.reset();
    }
    (event.Layout->*show)(popup);
  }).Keep();
  (this->*show)(command);
  return command.View;  // what is around it may change
}

// The template's body is in this source file, so other files can link only to the commands
// instantiated here. A new kind of command needs its own line.
template Ref<UIView> Game::OpenView(const Vaziza::OpenPopup&, Ref<UIView> (Game::*)(const Vaziza::OpenPopup&));
template Ref<UIView> Game::OpenView(const Vaziza::OpenAlert&, Ref<UIView> (Game::*)(const Vaziza::OpenAlert&));
template Ref<UIView> Game::OpenView(const Vaziza::OpenPopover&, Ref<UIView> (Game::*)(const Vaziza::OpenPopover&));
template Ref<UIView> Game::OpenView(const Vaziza::OpenModal&, Ref<UIView> (Game::*)(const Vaziza::OpenModal&));
template Ref<UIView> Game::OpenView(const OpenFullscreen&, Ref<UIView> (Game::*)(const OpenFullscreen&));

// A view with the pages above it. Its frame may lie on a page that goes on, too, and would stay there, empty.
Game::Pages Game::TakeOut(UIView& view) {
  // With no popup around the view, content is null as well and both tests for isItsFrame fail. So
  // popup is never null where it is disposed below.
  auto* popup = view.GetFirstAncestor<UIPopup>();
  const auto content = popup ? popup->ContentView() : nullptr;
  // This has to be known before the popup lets go of its content. The frame belongs to the view if
  // the view is the content itself, or lies in a bottom sheet that is the content.
  const bool isItsFrame = content.get() == &view || dynamic_cast<UIBottomSheet*>(content.get());
  if (popup) popup->LetGoOfContent();
  auto* stack = UINavigationController::Get(&view);
  Pages pages{std::static_pointer_cast<UIView>(view.Share())};
  // In a stack of a, b and c, taking b brings c along. A view outside the stack's own pages leaves
  // alone, and the list then holds just that view.
  if (stack && stack->IndexOf(&view) >= 0) pages = stack->Take(view);
  else view.RemoveFromHierarchy();
  if (isItsFrame) popup->Dispose();
  return pages;
}

// A page of a tab that isn't seen stays one of that tab, instead of coming to the front.
bool Game::IsInTabBehind(UIView& view) const {
  auto* stack = UINavigationController::Get(&view);
  // Index 0 is the tab's root, which travels through _pages, so only pages above it count. The
  // stack must lie in the tab views, but not in the page that is selected now.
  return stack && stack->IndexOf(&view) > 0 && _views->Contains(stack) && !_views->Page()->Contains(stack);
}

// The leaving half of a turn: gathers everything open into _openedPages and _pages, then disposes
// this layout. TakeOver of the next one reads these members, so this has to run first.
void Game::LetGo() {
  _isReplaced = true;
  _lastTab = CurrentTab();
  // The last opened comes first. A view lying above another in one stack is thus taken out by
  // itself, before the lower one would carry it along.
  for (auto& weak : _opened | std::views::reverse) {
    const auto view = weak.lock();
    auto* popup = view ? view->GetFirstAncestor<UIPopup>() : nullptr;
    // Behind a later page, a question would come before it in wide windows: whoever has gone on hasn't answered it.
    const bool isHiddenQuestion = dynamic_cast<UIGenericMenu*>(view.get()) && popup && popup->IsDismissible && !popup->IsDisplayed();
    if (popup && (popup->IsClosing() || isHiddenQuestion)) popup->Close(false, true);
    // Closing the popup just above may have disposed the view, so this is asked only now.
    if (!view || view->IsDisposed() || !Contains(view.get())) continue;
    // It stays in its stack and comes along when that tab's pages are taken out below.
    if (IsInTabBehind(*view)) continue;
    Pages pages;
    // If TakeOut throws, pages is still empty, and the checks that follow pass over it.
    Guarded([&] { pages = TakeOut(*view); });
    if (dynamic_cast<UIRoomDirectory*>(view.get()) && !pages.empty()) {  // a page of its own there
      _lastTab = Tab::Directory;
      // The directory moves to a tab entry, where TakeDirectory finds it. Only the pages above it
      // stay in the list of opened ones.
      _pages[Tab::Directory] = {view};
      pages.erase(pages.begin());
    }
    if (!pages.empty()) _openedPages.push_back(std::move(pages));
  }
  // It was filled from the newest to the oldest; TakeOver needs the lowest first, so that later
  // ones lie above.
  std::ranges::reverse(_openedPages);
  for (auto& [tab, pages] : _pages) {
    // The split view and its detail column are looked up before the page is taken out, as it has
    // no such ancestor afterwards.
    auto* split = UISplitController::Get(*pages.front());
    auto* details = split ? split->DetailNavigation() : nullptr;
    if (pages.front()->Parent()) Guarded([&] { pages = TakeOut(*pages.front()); });
    if (!details || details->StackCount() == 0) continue;
    // Pages of the detail column go behind the tab's own: a root with a and b beside it becomes
    // root, a, b. A layout with a single stack can push them in that order.
    std::ranges::move(details->Take(static_cast<UIView&>(*details->ElementAt(0))), std::back_inserter(pages));
  }
  const auto stack = _views->Page()->Q<UINavigationController>();
  if (stack && stack->StackCount() > 1) {  // over the room, or over places to go
    // Everything from index 1 up goes to the front of the list, since it lies below whatever was
    // opened over the pages.
    _openedPages.insert(_openedPages.begin(), stack->Take(static_cast<UIView&>(*stack->ElementAt(1))));
  }
  if (auto directory = _views->Page()->Q<UIRoomDirectory>()) _pages[Tab::Directory] = TakeOut(*directory);
  _roomContainer->LetGo();
  _toasts.Close();
  // These live on in the next layout, so they must be out of this one before Dispose.
  for (const Ref<UIView>& view : {_roomDesigner, _eventPopup, Ref<UIView>(_loading), Ref<UIView>(_seasonHud)}) {
    if (view) Guarded([&] { view->RemoveFromHierarchy(); });
  }
  Guarded([&] { Dispose(); });
}

// The arriving half of a turn: moves the session, the pages and the open views over from the
// layout that has let go, and shows them from the bottom up.
void Game::TakeOver(Game& before) {
  _session = std::move(before._session);
  _joining = std::move(before._joining);
  // The joining still refers to the old layout and must be pointed at this one.
  _joining->SetGame(*this);
  _hasJoined = before._hasJoined;
  _hasLostRoom = before._hasLostRoom;
  _staysOnPage = before._staysOnPage;
  _pages = std::move(before._pages);

  const auto* rooms = Module::TryGet<ICurrentRoom>();
  // A loading screen comes before a loaded room, and only with neither of them is the room shown
  // as not joined.
  if (before._loading) ShowLoading(std::move(before._loading));
  else if (rooms && rooms->IsRoomLoaded()) _roomContainer->TakeOver(*before._roomContainer);
  else _roomContainer->ShowNotJoined();
  ShowKindOfRoom();
  ShowSeasonHud(std::move(before._seasonHud));
  // Selecting a tab can ask PagesOf or TakeDirectory for its pages. Before _pages is moved over,
  // they would make new ones.
  SelectTab(before._lastTab);
  SetRoomUIHidden(before._isUIHidden);
  if (before._isHiddenForWorld) SetRoomUI(RoomUIChangeMode::World, true);
  if (before._eventPopup) OpenEventPopup(std::move(before._eventPopup));
  if (before._openingEditor.IsRunning()) EnterEditor();
  if (before._roomDesigner) ShowDesigner(std::move(before._roomDesigner));

  for (auto& pages : before._openedPages) {
    Guarded([&] {
      // The event reaches the callback that OpenView left on the view, which calls the show method
      // on this layout.
      auto event = LayoutChanged::GetPooled();
      event->Layout = this;
      event->SetTarget(pages.front());
      pages.front()->SendEvent(*event);
      if (!pages.front()->Parent()) ShowInFullScreen({.View = pages.front()});  // it had no command of its own
      auto* stack = UINavigationController::Get(pages.front().get());
      // The first page is in place already, and PushAll adds only those above it.
      if (stack) PushAll(*stack, pages);
    });
    // The callback calls the show method directly, past OpenView, so the view is noted here again
    // for the next turn.
    _opened.push_back(pages.front());
    if (UINavigationController::Get(pages.front().get())) continue;
    // With no stack around the first page, each further one gets a full screen of its own.
    for (auto& page : pages | std::views::drop(1)) OpenInFullScreen({.View = page});  // sheets have none above them
  }
  UpdateNewUserJourney();
}

// Whatever isn't named gets the shop, so tabs for the room and the directory must be dealt with
// before this is called.
static Ref<UIView> MakePage(Game::Tab tab) {
  switch (tab) {
    case Game::Tab::Feed: return UIView::Instantiate<UIFeed>();
    case Game::Tab::Inbox: return UIInbox::Instantiate();
    case Game::Tab::Profile: return UIView::Instantiate<UIProfile>();
    default: return UIView::Instantiate<UIShop>();
  }
}

// Hands out a tab's root with all pages above it, and makes the root if there is none yet.
Game::Pages Game::PagesOf(Tab tab) {
  auto& pages = _pages[tab];
  if (pages.empty()) pages.push_back(MakePage(tab));
  // The full list goes to the caller while the root alone stays behind: from root, a, b the entry
  // keeps just root. LetGo finds the tab by it later.
  return std::exchange(pages, {pages.front()});
}

Ref<UIView> Game::TakeDirectory(bool isEmbedded) {
  // The entry is removed as it is read, so a kept directory is handed out once and the next call
  // makes a new one.
  const auto kept = _pages.extract(Tab::Directory);
  if (!kept) return UIRoomDirectory::Instantiate(isEmbedded);
  static_cast<UIRoomDirectory&>(*kept.mapped().front()).SetEmbedded(isEmbedded);
  return kept.mapped().front();
}

// Leaves out the first page, which has to be the stack's root or shown in it already.
void Game::PushAll(UINavigationController& stack, const Pages& pages) {
  for (auto& page : pages | std::views::drop(1)) stack.Push(page, false);
}

}  // namespace Vaziza::UI
