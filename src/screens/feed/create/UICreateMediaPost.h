#pragma once
#include "rooms/RoomAddress.h"
#include "screens/feed/create/MediaAsset.h"
#include "screens/feed/posts/PostWords.h"
#include "social/feed/FeedRecords.h"
#include "ui/pages/UICarousel.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza {

namespace Engine {
struct Picture;
}
class MediaPost;
class WorldInfo;

namespace UI {

class UIMuteVideosButton;
class UIPageIndicator;
class UIPostHeader;

// Says something about photos and films that were picked, and posts them. Only the words of a post can be edited.
class UICreateMediaPost : public UINavigationView, private ICarouselDataSource {
  VIEW(UICreateMediaPost)

 public:
  struct Configuration {
    MediaAssets Assets{};
    Ref<MediaPost> EditedPost{};  // one of these
    Ref<WorldInfo> World{};       // that it is about
    std::optional<Vaziza::RoomAddress> RoomAddress{};  // of the room that the photo shows
    std::vector<std::string> VisibleUserIds{};
    std::function<void()> OnFinish{};  // instead of closing; then the page below has the choice of media
  };
  static Ref<UICreateMediaPost> Instantiate(Configuration configuration);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  int ImageCount() override;
  void LoadImage(int index, UIImage& image) override;
  void OnCarouselPageChanged(int newPageIndex, std::span<const Ref<UIImage>> pages) override;

  void SetUp(Configuration configuration);
  void ShowMedia();
  void Update();
  void ChooseAgain();
  void RemoveCurrent();
  void Submit();
  Task<> PostAsync();
  void Finish();

  BIND(UICarousel, _media);
  BIND(UIPostHeader, _header);
  BIND(UITextField, _caption);
  BIND(UITextFieldCounter, _captionCounter);
  BIND(UIPageIndicator, _pageIndicator);
  BIND(Engine::VisualElement, _backButton);
  BIND(UILabel, _titleLabel);
  BIND(UIButton, _shareButton);
  BIND(UILabel, _shareLabel);
  BIND(Engine::VisualElement, _editButton);
  BIND(Engine::VisualElement, _deleteButton);
  BIND(UIMuteVideosButton, _muteButton);
  Configuration _configuration;
  std::vector<UploadLink> _sent;  // of the files, when nobody answered whether the post was made
  PostWords _words;
};

// Ask for the media first, and open nothing if there are none.
void WritePostAboutWorld(Ref<WorldInfo> world);
Task<> PostRoomPhoto(Ref<const Engine::Picture> picture, RoomAddress address, std::vector<std::string> visibleUserIds);

}  // namespace UI

}  // namespace Vaziza
