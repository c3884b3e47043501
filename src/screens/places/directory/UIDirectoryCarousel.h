#pragma once
#include "rooms/directory/DirectoryRecords.h"
#include "ui/pages/UIPageView.h"

namespace Vaziza::UI {

class UIActiveFriendsIndicator;
class UIButton;
class UILabel;

// A place that is open for a while, as if one stood in it.
class UIDirectoryCarouselSlide : public UIView {
  VIEW(UIDirectoryCarouselSlide)

 public:
  static Ref<UIDirectoryCarouselSlide> Instantiate(const DirectoryEntry& entry);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Refresh();
  void SetNotification(bool enable);

  BIND(UIImage, _image);
  BIND(UILabel, _timeLabel);
  BIND(Engine::VisualElement, _visitorsIcon);
  BIND(UILabel, _playersCountLabel);
  BIND(Engine::VisualElement, _eventBadge);
  BIND(UIActiveFriendsIndicator, _activeFriendsIndicator);
  BIND(UILabel, _titleLabel);
  BIND(UILabel, _captionLabel);
  BIND(UIButton, _notifyMeButton);
  BIND(UIButton, _unsubscribeButton);
  BIND(UIButton, _enterNowButton);
  DirectoryEntry _entry;
};

// Such places above a directory, one after the other. It begins with the first that the user has not seen.
class UIDirectoryCarousel : public UIView, public UIPageViewProvider {
  VIEW(UIDirectoryCarousel)

 public:
  void SetEntries(const std::vector<DirectoryEntry>& entries);
  bool IsEmpty() const { return _entries.empty(); }
  void SetRunning(bool isRunning);  // only while somebody can see it
  std::function<void()> OnEmpty;    // the last place has closed
  float WordsTop() const;           // where those about the place that is shown begin

  Ref<UIView> ViewForPage(int pageIndex) override;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;
  void OnDispose() override;

 private:
  int FirstUnseen() const;  // -1: the user has seen all
  void OnPage(int index);
  void ShowNext();
  void RemoveExpired();
  void UpdateIndicator();
  void StartOrStop();

  BIND(UIPageView, _pages);
  BIND(Engine::VisualElement, _indicator);
  std::vector<DirectoryEntry> _entries;
  Connection _clock, _expiry;
  bool _isRunning = true;
};

}  // namespace Vaziza::UI
