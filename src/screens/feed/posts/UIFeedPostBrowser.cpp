/*
 * Shows another list's posts on a page of their own, scrolled to the one that was chosen.
 * Instantiate copies the provider of that list, gives the copy a playback manager and hands it to
 * the cells. The copy also decides what a press on a look does, except on a profile.
 */
#include "screens/feed/posts/UIFeedPostBrowser.h"

#include "commands/Main.h"
#include "core/signals/FeedSignals.h"
#include "l10n/strings/screens/feed/posts.h"
#include "screens/feed/PostsDataProvider.h"
#include "screens/feed/looks/UIFeedLooksBrowser.h"
#include "screens/feed/posts/FeedVideoPlaybackManager.h"

namespace Vaziza::UI {

VIEW_CLASS(UIFeedPostBrowser, UINavigationView)

namespace {

class BrowserProvider final : public PostsDataProvider {
 public:
  explicit BrowserProvider(const PostsDataProvider& list) : PostsDataProvider(list) {}

 private:
  // After a look come the others of this list. On a profile, those are all that its owner has.
  void Bind(UIView& cell, int index) override {
    PostsDataProvider::Bind(cell, index);
    auto* post = dynamic_cast<UIFeedCell*>(&cell);
    // On a profile OnPress is not set here, so the media cell opens the look by itself.
    if (!post || List.Context == fbs::feed::ScreenContext::Profile) return;
    post->OnPress = [this](auto& pressed) {
      const auto look = As<UserPost>(pressed);
      // False hands the press back to the cell, which may pause a film or open an outfit.
      if (!look || !look->Look) return false;
      ScheduleCommand(PushToCurrentNavigationStack{UIFeedLooksBrowser::Among(*this, look->Id)});
      return true;
    };
  }
};

}  // namespace

Ref<UIFeedPostBrowser> UIFeedPostBrowser::Instantiate(const PostsDataProvider& list, const std::string& firstPostId) {
  auto page = UIView::Instantiate<UIFeedPostBrowser>();
  page->NavigationItem().SetTitle(Strings::posts);
  auto provider = std::make_shared<BrowserProvider>(list);
  // Cells copy the list when they are made, so this page's playback has to be in it before
  // SetProvider.
  provider->List.Playback = std::make_shared<FeedVideoPlaybackManager>(*page->_collection);
  page->_postCells->SetProvider(provider);
  const int first = provider->IndexOf(firstPostId);
  // Index 0 needs no scrolling, and a negative one leaves the page at its beginning.
  if (first > 0) page->_postCells->ScrollTo(first);
  return page;
}

void UIFeedPostBrowser::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::PostPinned>([this](auto& signal) {  // it comes first now
    const auto post = As<UserPost>(signal.Post);
    if (post && post->IsPinned) _collection->ScrollToBeginning();
  });
}

}  // namespace Vaziza::UI
