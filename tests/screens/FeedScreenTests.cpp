/*
 * Covers the feed from picking media to browsing looks and pulling a sheet. The first tests call
 * plain functions for trimming a selection and framing a picture. The others put real views on a
 * panel, feed them posts from small coroutines instead of a server, and run frames until loading
 * and layout are done. Positions and sizes are then read from the views themselves, so the
 * expected numbers follow from the heights set in each test.
 */
#include "screens/feed/PostsDataProvider.h"
#include "screens/feed/create/MediaAsset.h"
#include "screens/feed/create/UICreateTextPost.h"
#include "screens/feed/looks/UIFeedLooksBrowser.h"
#include "screens/feed/posts/PostActions.h"
#include "social/feed/Post.h"
#include "ui/TouchTest.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/UITextField.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/UIBottomDrawer.h"
#include "ui/popups/UIBottomSheet.h"

namespace Vaziza::UI {

namespace {

// "v" is a film, "p" a photo.
MediaAssets Pick(std::string_view kinds) {
  MediaAssets assets;
  for (char kind : kinds) {
    MediaMetadata metadata;
    metadata.Type = kind == 'v' ? MediaMetadata::MediaType::Video : MediaMetadata::MediaType::Image;
    // The letter also serves as the path, which lets KindsOf turn the kept assets back into a
    // string to compare.
    assets.push_back(std::make_shared<UIMediaPickerAsset>(std::string(1, kind), metadata));
  }
  return assets;
}
std::string KindsOf(const MediaAssets& assets) {
  std::string kinds;
  for (auto& asset : assets) kinds += asset->MediaPath;
  return kinds;
}

}  // namespace

TEST(MediaPicker, KeepsWhatFitsTogether) {
  auto mixed = UIMediaPickerConfiguration::Inbox(), few = mixed;
  few.MaxVideoSelectionCount = 2;
  const auto feed = UIMediaPickerConfiguration::Feed(), room = UIMediaPickerConfiguration::RoomThumbnail();
  // In the feed the first pick decides: after a photo films are dropped, and a film stands alone.
  // Twelve photos are cut to nine. The inbox mixes both, but with a video limit of 2, "vpvp" keeps
  // just "vp", so the photo counts too. A room thumbnail takes one photo and no film.
  const std::tuple<std::string_view, UIMediaPickerConfiguration, std::string_view> cases[] = {
      {"pvp", feed, "pp"}, {"vpp", feed, "v"}, {"pppppppppppp", feed, "ppppppppp"}, {"pvp", mixed, "pvp"},
      {"vpvp", few, "vp"}, {"pp", room, "p"}, {"v", room, ""},                      {"", feed, ""}};
  for (auto& [picked, configuration, kept] : cases) EXPECT_EQ(KindsOf(TrimAssets(Pick(picked), configuration)), kept);
}

TEST(MediaPicker, FramesPictures) {
  const Vector2 wide{200, 100}, window{100, 100};
  auto crop = [&](const MediaFraming& framing) {
    const auto area = framing.CropIn(window);
    return std::array{area.x, area.y, area.width, area.height};
  };
  // The picture is twice as wide as the window. Fit shows all 200 of its width and so leaves part
  // of the window empty, while Fill shows the middle 100, starting at 50.
  const auto fit = MediaFraming::Fit(wide, window), fill = MediaFraming::Fill(wide, window);
  EXPECT_EQ(crop(fit), (std::array{0, 0, 200, 100}));
  EXPECT_EQ(crop(fill), (std::array{50, 0, 100, 100}));
  EXPECT_FALSE(fit.Fills(window));
  EXPECT_TRUE(fill.Fills(window));
  // It comes back from where nothing can be seen.
  EXPECT_EQ(crop(fill.Moved({500, 30}, window).Settled(window, false)), (std::array{0, 0, 100, 100}));
  // Shrunk to a fifth, the picture would be smaller than when it just fits. Settling with the flag
  // set brings it back to filling the window, with the same area as Fill.
  EXPECT_EQ(crop(fit.Scaled(0.2f, window / 2, window).Settled(window, true)), (std::array{50, 0, 100, 100}));
  // What lies under the fingers stays there.
  EXPECT_EQ(crop(fill.Scaled(2, {0, 0}, window)), (std::array{50, 0, 50, 50}));
  // At this scale the visible part would be far less than one pixel wide, so the width has a floor
  // of 1.
  EXPECT_GE(fill.Scaled(1e9f, {0, 0}, window).Width, 1);
}

TEST_F(TouchTest, WordsArePostedIfThereAreSomeAndNotTooMany) {
  const auto composer = UICreateTextPost::Instantiate();
  root.Add(composer);
  frames.Run(5);
  const auto field = composer->Q<UITextField>("_postText");
  const auto share = composer->Q<UIButton>("_share");
  // A single space counts as words, and the limit is inclusive: 2200 characters can be posted,
  // 2201 can't.
  const std::pair<std::string, bool> cases[] = {
      {"", false}, {" ", true}, {std::string(2200, 'a'), true}, {std::string(2201, 'a'), false}};
  for (auto& [text, canPost] : cases) {
    field->SetValue(text);
    frames.Run(2);
    EXPECT_EQ(share->EnabledSelf(), canPost) << text.size();
  }
}

// "d" is the fourth look, so the list has to stand at three window heights: 2400, then 1500, then
// 2100 as the frame changes. An offset kept in pixels would show another look after the first
// change.
TEST_F(TouchTest, TheLookThatWasPressedComesFirstAndStaysInOtherWindows) {
  PostPage looks;
  for (auto* id : {"a", "b", "c", "d", "e"}) {
    looks.Posts.push_back(std::make_shared<MediaPost>(id, PostType::Look, ""));
    As<UserPost>(looks.Posts.back())->Look.emplace();
  }
  auto mixed = looks;
  // The photo comes before "d" and moves it to index 4 in this list. Among has to leave the photo
  // out, or the expected offset of 3 heights would be wrong.
  mixed.Posts.insert(mixed.Posts.begin() + 1, std::make_shared<MediaPost>("photo", PostType::Photo, ""));
  const auto list = std::make_shared<PostsDataProvider>([looks](auto) -> Task<PostPage> { co_return looks; });
  const auto mixedList = std::make_shared<PostsDataProvider>([mixed](auto) -> Task<PostPage> { co_return mixed; });
  // Both lists must have their posts before the browsers are made, since these look for "d" among
  // what is loaded.
  for (auto& each : {list, mixedList}) each->Refresh();
  frames.Run(5);
  for (auto& browser : {UIFeedLooksBrowser::OfList(*list, "d"), UIFeedLooksBrowser::Among(*mixedList, "d")}) {
    auto frame = Add<Engine::VisualElement>();
    frame->Add(browser);
    browser->Style().SetFlexGrow(1);
    for (const float height : {800.0f, 500.0f, 700.0f}) {
      frame->Style().SetHeight(height);
      frames.Run(10);
      EXPECT_EQ(browser->Q<UICollection>("_collection")->ScrollView()->Value(), 3 * height);
    }
    // The old frame is taken out, so that the second browser is measured without it.
    frame->RemoveFromHierarchy();
  }
}

TEST_F(TouchTest, AfterTheLooksAmongLoadedPostsComeThoseOfFurtherPages) {
  const auto list = std::make_shared<PostsDataProvider>([](auto next) -> Task<PostPage> {
    // Page 0 holds a look, page 1 just a photo, and page 2 another look, after which there is no
    // more.
    const bool isLook = next.Index != 1;
    const auto post = std::make_shared<MediaPost>(std::to_string(next.Index), isLook ? PostType::Look : PostType::Photo, "");
    if (isLook) post->Look.emplace();
    co_return PostPage{{post}, next.Index < 2};
  });
  list->Refresh();
  frames.Run(5);
  const auto browser = UIFeedLooksBrowser::Among(*list, "0");
  browser->Style().SetHeight(500);
  root.Add(browser);
  frames.Run(10);
  // Two looks of 500 in a window of 500 leave 500 to scroll. With 0 the browser would have stopped
  // at the page that has no look in it.
  EXPECT_EQ(browser->Q<UICollection>("_collection")->ScrollView()->ScrollableSize(), 500);
}

// Scrolling up in the list raises the sheet above its usual height. The first pull down takes it
// back to that height, still expanded, and just the second one collapses it.
TEST_F(TouchTest, ASheetThatHasRisenIsPulledDownInTwoSteps) {
  UIScrollView::TouchBehaviour = TouchScrollBehavior::Elastic;
  // The behaviour is static and shared by all scroll views, so it is set back for the tests that
  // follow.
  const Connection end([] { UIScrollView::TouchBehaviour = TouchScrollBehavior::None; });
  const auto page = Engine::Make<UIView>();
  const auto list = Engine::Make<UIScrollView>();
  const auto content = Engine::Make<Engine::VisualElement>();
  // The content is 50 higher than the list, so there is something to scroll.
  content->Style().SetHeight(450);
  list->Style().SetHeight(400);
  list->Add(content);
  page->Add(list);
  page->AddStyleSheet(Engine::StyleSheet::Load("src/screens/feed/comments/Comments.css"));
  root.Add(UIBottomSheet::From(page, {.IsExpanded = true, .ShouldSnapToHalfExpanded = true}));
  frames.Run(30);
  auto& drawer = *UIBottomSheet::TryGetDrawer(*page);
  drawer.SetScrollView(list);
  const auto raising = RaiseOnceScrolled(*page, list);
  const float height = drawer.FullHeight();
  Drag({200, 700}, {200, 600});
  frames.Run(60);
  EXPECT_GT(drawer.FullHeight(), height + 100);
  // The list goes back to its top, so the pulls that follow have nothing left to scroll and can
  // move the sheet.
  list->SetValue(0);
  for (auto state : {DrawerState::Expanded, DrawerState::Collapsed}) {
    // Measured anew in each round, because the first pull has moved the list down along with the
    // sheet.
    const float top = list->WorldBound().y + 20;
    Drag({200, top}, {200, top + 300}, 5);
    frames.Run(60);
    EXPECT_EQ(drawer.State(), state);
    EXPECT_EQ(drawer.FullHeight(), height);
  }
}

}  // namespace Vaziza::UI
