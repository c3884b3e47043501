/*
 * Creates posts from chosen photos and videos, or edits the caption of an existing one. SetUp
 * decides what can be changed, and the page serves as data source to its carousel, from the post's
 * addresses when editing and from local assets otherwise. A change of media goes through
 * ShowMedia, which rebuilds the carousel and drops links uploaded for the former selection. Submit
 * either edits the caption or uploads the media and creates the post, then Finish hands over to
 * the caller or closes the page. Two functions at the end let the user pick media first and then
 * open this page.
 */
#include "screens/feed/create/UICreateMediaPost.h"

#include "commands/PopupCommands.h"
#include "commands/Toasts.h"
#include "core/Async.h"
#include "engine/graphics/Picture.h"
#include "l10n/strings/screens/feed/create.h"
#include "net/NetworkExceptions.h"
#include "rooms/directory/WorldInfo.h"
#include "screens/feed/create/UIMediaPicker.h"
#include "screens/feed/posts/UIMuteVideosButton.h"
#include "screens/feed/posts/UIPostHeader.h"
#include "social/User.h"
#include "social/feed/FeedManager.h"
#include "ui/fields/UITextFieldCounter.h"
#include "ui/images/UIProgressBar.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/pages/UnsavedChanges.h"

namespace Vaziza::UI {

VIEW_CLASS(UICreateMediaPost, UINavigationView)

Ref<UICreateMediaPost> UICreateMediaPost::Instantiate(Configuration configuration) {
  auto view = UIView::Instantiate<UICreateMediaPost>();
  view->SetUp(std::move(configuration));
  return view;
}

void UICreateMediaPost::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  _pageIndicator->IsLimited = true;
  _words.Attach(_caption.Get(), *_captionCounter, [this] {
    Update();
    // Only an edit asks before it is left. The words of a new post are kept as a draft.
    if (_configuration.EditedPost) AskAboutChanges(*this, true, _shareButton.Get());
  });
  BindPress(*_backButton, [this] { CloseWithoutAsking(*this); });
  BindPress(*_shareButton, [this] { Submit(); });
  BindPress(*_editButton, [this] { ChooseAgain(); });
  BindPress(*_deleteButton, [this] { RemoveCurrent(); });
  // The carousel gets its pages from ImageCount and LoadImage below and reports turns to
  // OnCarouselPageChanged.
  _media->SetDataSource(this);
}

void UICreateMediaPost::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  _caption->Focus();
}

void UICreateMediaPost::OnDispose() {
  UINavigationView::OnDispose();
  _words.Dispose();
}

void UICreateMediaPost::SetUp(Configuration configuration) {
  _configuration = std::move(configuration);
  const auto& post = _configuration.EditedPost;
  _titleLabel->SetText(post ? Strings::edit_post : Strings::new_post);
  _shareLabel->SetText(post ? Strings::done : Strings::post);
  const auto& world = post ? post->World : _configuration.World;
  _header->SetDisplay(world != nullptr);
  if (world) _header->BindAuthor(User::Local(), world);
  // An edit can't change its media, and with OnFinish the choice stays with whoever opened the
  // page.
  const bool hasChoice = !post && !_configuration.OnFinish;
  _editButton->SetDisplay(hasChoice);
  _deleteButton->SetDisplay(hasChoice);
  if (post) _words.Edit(post->Caption);
  else _words.KeepDraft("caption");  // whoever goes back to the pictures finds it again
  ShowMedia();
}

// --- Media

int UICreateMediaPost::ImageCount() {
  const auto& post = _configuration.EditedPost;
  return int(post ? post->MediaUrls.size() : _configuration.Assets.size());
}

void UICreateMediaPost::LoadImage(int index, UIImage& image) {
  image.SetScaling(Engine::ScaleMode::ScaleAndCrop);  // films, too, as in the post
  if (const auto& post = _configuration.EditedPost) {
    image.Load(post->MediaUrls.at(size_t(index)), {.resizeMode = ImageResizeMode::ScaleToFill, .videoLooping = true});
    return;
  }
  const auto& asset = *_configuration.Assets.at(size_t(index));
  image.Load(asset.ProcessedPath(), {.resizeMode = ImageResizeMode::ScaleToFill, .isOnDevice = true,
                                     .isVideo = asset.IsVideo(), .videoLooping = true});
}

void UICreateMediaPost::OnCarouselPageChanged(int newPageIndex, std::span<const Ref<UIImage>> pages) {
  // Only the page in view plays; the others are paused, so films don't run unseen.
  for (int i = 0; i < int(pages.size()); ++i) {
    if (i == newPageIndex) pages[size_t(i)]->PlayVideo();
    else pages[size_t(i)]->PauseVideo();
  }
  _pageIndicator->UpdateIndicators(newPageIndex);
}

void UICreateMediaPost::ShowMedia() {
  // Links kept from an unanswered attempt are for the former media. If they stayed, PostAsync
  // would skip the upload and post the old selection.
  _sent.clear();
  _media->PerformUpdates([this] {
    _media->RemoveAllImages();
    _media->AddImages(ImageCount());
  });
  _muteButton->SetDisplay(std::ranges::any_of(_configuration.Assets, [](auto& asset) { return asset->IsVideo(); }));
  Update();
}

void UICreateMediaPost::Update() {
  _shareButton->SetEnabled(ImageCount() > 0 && _words.Fits());
  _pageIndicator->SetUp(ImageCount());
  _pageIndicator->SetDisplay(ImageCount() > 1);
  // The page index can be negative, so it is raised to 0 for the indicator.
  _pageIndicator->UpdateIndicators(std::max(_media->PageView().PageIndex(), 0));
}

void UICreateMediaPost::ChooseAgain() {
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    auto assets = co_await PickMediaAsync(UIMediaPickerConfiguration::Feed(), _configuration.Assets);
    if (IsDisposed()) co_return;
    // An empty result keeps what was chosen before. If nothing is left either, as after the last
    // item was removed, there is nothing to post and the page closes.
    if (!assets.empty()) {
      _configuration.Assets = std::move(assets);
      ShowMedia();
    } else if (_configuration.Assets.empty()) {
      ClosePopupOrNavigateBack(*this);
    }
  }, {.modal = false, .disable = false});
}

void UICreateMediaPost::RemoveCurrent() {
  auto& assets = _configuration.Assets;
  const int page = _media->PageView().PageIndex();
  // The carousel may have no current page, or one beyond the list, and erasing there would be
  // undefined.
  if (page < 0 || page >= int(assets.size())) return;
  assets.erase(assets.begin() + page);
  ShowMedia();
  if (assets.empty()) ChooseAgain();
}

// --- Posting

void UICreateMediaPost::Submit() {
  // A second press while the first is still running is ignored, so it can't create the post twice.
  if (IsRunningAsync()) return;
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    const auto& post = _configuration.EditedPost;
    if (post) co_await Module::Get<FeedManager>().EditMediaPostAsync(post, std::string(Trim(_words.Text())));
    else co_await PostAsync();
    // An exception doesn't get here, so the page stays open for another try.
    if (!IsDisposed()) Finish();
  });
}

Task<> UICreateMediaPost::PostAsync() {
  std::vector<MediaContent> media;
  for (auto& asset : _configuration.Assets) media.push_back(asset->Content());
  const bool hasVideo = std::ranges::any_of(media, &MediaContent::IsVideo);
  const auto& room = _configuration.RoomAddress;
  // A room decides before the media does: a film from a room is InApp. Without a room one film is
  // enough, so two photos and a film make a Video post.
  FeedManager::NewMediaPost post{.Type = room ? PostType::InApp : hasVideo ? PostType::Video : PostType::Photo,
                                 .Caption = std::string(Trim(_words.Text())),
                                 .RoomAddress = room,
                                 .VisibleUserIds = _configuration.VisibleUserIds};
  // A world given in the configuration goes first. Otherwise a room that is itself a world
  // supplies its address as the id.
  if (_configuration.World) post.WorldId = _configuration.World->Id;
  else if (room && room->IsWorld()) post.WorldId = room->Value;
  // Takes the links of an attempt that got no answer and empties _sent. If there are any, the
  // upload is skipped.
  post.Links = std::exchange(_sent, {});
  if (post.Links.empty()) {
    const auto progress = Engine::Make<UIProgressBar>();
    // With a video among the media, the loading view gets a way to cancel the running task. It
    // lasts until the end of this block, before the one for creating the post appears.
    const auto sending = hasVideo ? ShowLoading([this] { CancelAsync(); }, progress) : ShowLoading(*this, progress);
    post.Links = co_await FeedManager::UploadMediaAsync(std::move(media), "posts",
                                                        [progress](float part) { progress->SetValue(part); });
  }
  const auto loading = ShowLoading(*this);
  try {
    co_await Module::Get<FeedManager>().CreateMediaPostAsync(post);
  } catch (const NoAnswerException&) {
    // Nobody knows whether the post was made, so the links are kept for a retry with the same
    // media. The exception goes on, which also keeps the draft.
    _sent = post.Links;
    throw;
  }
  _words.ForgetDraft();
  ScheduleCommand(ShowConfirmationToast{Strings::post_uploaded});  // rooms and worlds do not show it
}

void UICreateMediaPost::Finish() {
  // Called through a copy, so the function outlives the call even if it disposes of this page.
  if (const auto onFinish = _configuration.OnFinish) onFinish();
  else CloseWithoutAsking(*this);
}

// --- Whoever has no media yet

void WritePostAboutWorld(Ref<WorldInfo> world) {
  Async::Run([world = std::move(world)]() -> Task<> {
    auto assets = co_await PickMediaAsync(UIMediaPickerConfiguration::Feed());
    // Nothing was picked, so no page opens.
    if (assets.empty()) co_return;
    ScheduleCommand(
        OpenFullscreen{.View = UICreateMediaPost::Instantiate({.Assets = std::move(assets), .World = world})});
  });
}

Task<> PostRoomPhoto(Ref<const Engine::Picture> picture, RoomAddress address, std::vector<std::string> visibleUserIds) {
  // The picture becomes an asset first and is handed to the picker as its starting selection. What
  // comes back from there is posted, and an empty result ends it.
  auto assets = co_await PickMediaAsync(UIMediaPickerConfiguration::RoomScreenshot(),
                                        {co_await UIMediaPickerAsset::FromPictureAsync(picture)});
  if (assets.empty()) co_return;
  ScheduleCommand(OpenFullscreen{.View = UICreateMediaPost::Instantiate(
      {.Assets = std::move(assets), .RoomAddress = address, .VisibleUserIds = visibleUserIds})});
}

}  // namespace Vaziza::UI
