#pragma once
#include "social/inbox/MessageMedia.h"
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UIPageView.h"

namespace Vaziza::UI {

class UIImage;

// The photos, films and GIFs of a message, one at a time over the whole screen.
class UIMessageMediaViewer : public UINavigationView, public UIPageViewProvider {
  VIEW(UIMessageMediaViewer)

 public:
  // The time is how far the first one has been seen, if it is a film.
  static void Open(std::vector<Inbox::MessageMedia> media, int index, double videoTimestamp,
                   std::function<void(int index)> onMore, std::function<void(double time)> onVideoClosed = nullptr);
  static Ref<UIMessageMediaViewer> Instantiate(std::vector<Inbox::MessageMedia> media, int index,
                                               double videoTimestamp = 0);
  std::function<void(int index)> OnMore;  // what else can be done with that one
  std::function<void(double time)> OnVideoClosed;  // how far the first one has been seen now
  void ForgetCallbacks() override;

  Ref<UIView> ViewForPage(int pageIndex) override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnWillDispose() override;

 private:
  void Save();
  void Turn(int pages);

  BIND(UIPageView, _pageView);
  BIND(VisualElement, _closeButton);
  BIND(VisualElement, _saveButton);
  BIND(VisualElement, _moreButton);
  std::vector<Inbox::MessageMedia> _media;
  int _firstPage = 0;
  Weak<class UIMessageMediaViewerPage> _first;
  double _videoTimestamp = 0;
};

class UIMessageMediaViewerPage : public UIView {
  VIEW(UIMessageMediaViewerPage)

 public:
  void Show(const Inbox::MessageMedia& media, double videoTimestamp);
  double VideoTimestamp() const;

 protected:
  void Bind() override;

 private:
  void UpdateVideoPlayButton();

  BIND(UIImage, _image);
  BIND(VisualElement, _videoPlay);
  bool _isVideo = false;
};

}  // namespace Vaziza::UI
