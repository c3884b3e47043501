/*
 * Lists the announcements and opens what a pressed one leads to. The page keeps the records in a
 * vector and loads them when it is displayed with none. The list asks it for cells by index, and
 * each cell works on its own copy of a record. A press on a post goes back from the cell to the
 * page, whose navigation stack receives the loaded post.
 */
#include "screens/feed/UIAnnouncements.h"

#include "commands/Events.h"
#include "l10n/strings/screens/feed.h"
#include "net/InBackground.h"
#include "screens/feed/UIFeedHeader.h"
#include "screens/feed/posts/UIPostFull.h"
#include "social/feed/FeedManager.h"
#include "ui/lists/UILoadingCell.h"

namespace Vaziza::UI {

VIEW_CLASS(UIAnnouncements, UINavigationView)
VIEW_CLASS(UIAnnouncementCell, UIView)

void UIAnnouncements::Bind() {
  NavigationItem().SetTitle(Strings::announcements);
  _announcementCells->SetProvider(std::make_shared<UICollectionDelegateProvider>(
      [this](int index) { return UIAnnouncementCell::Instantiate(_announcements[size_t(index)]); }));
}

void UIAnnouncements::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  // A filled list is kept for as long as the page lives. If the answer was empty, the next display
  // asks again.
  if (_announcements.empty()) Load();
}

void UIAnnouncements::Load() {
  RunAsync([this](Ref<AsyncContext>) {
    return KeepAsking("UIAnnouncements.Load", [this]() -> Task<> {
      auto announcements = co_await Module::Get<FeedManager>().GetAnnouncementsAsync();
      // The page may have been disposed of while the answer was on its way.
      if (IsDisposed()) co_return;
      _announcements = std::move(announcements);
      // The vector is replaced before the cells, as the provider reads it by index. If 5 records
      // become 3, all cells go and AddCells(3) asks for the indices 0 to 2.
      _collection->PerformUpdates([this] {
        _announcementCells->RemoveAllCells();
        _announcementCells->AddCells(int(_announcements.size()));
      });
    });
  }, {.modal = false, .disable = false});
}

Ref<UIAnnouncementCell> UIAnnouncementCell::Instantiate(Announcement announcement) {
  auto cell = UIView::Instantiate<UIAnnouncementCell>();
  cell->_announcement = std::move(announcement);
  cell->Show();
  return cell;
}

void UIAnnouncementCell::Show() {
  _title->SetEmojiPrelocalizedText(_announcement.Title);
  _typeLabel->SetDisplay(_announcement.Type != AnnouncementType::None);
  if (_announcement.Type != AnnouncementType::None) _typeLabel->SetPrelocalizedText(NameOf(_announcement.Type));
  _date->SetPrelocalizedText(LocalizedValue::DayAndMonth(_announcement.StartTime));
  _image->Load(_announcement.ThumbnailUrl, {.resizeMode = ImageResizeMode::ScaleToFill});
  EnableInClassList("announcement-cell__announcements-type__ended", _announcement.HasEnded());
  BindPress(*this, [this] { Open(); });
}

void UIAnnouncementCell::Open() {
  // An event that has ended opens nothing, and one that has not is done after this command: the
  // check for Post below returns for both.
  if (_announcement.Type == AnnouncementType::Event && !_announcement.HasEnded()) ScheduleCommand(OpenEventInfo{});
  auto* page = GetFirstAncestor<UIAnnouncements>();
  if (_announcement.Type != AnnouncementType::Post || !page) return;
  // Whoever presses another one meanwhile wants that one.
  page->RunAsync([this, self = Share(), page](Ref<AsyncContext>) -> Task<> {
    const Connection waiting = ShowLoadingSoon(*this);
    const auto post = As<UserPost>(co_await Module::Get<FeedManager>().GetPostAsync(_announcement.ContentId));
    // Asked for after the wait, as the page may have left its stack meanwhile. Then, or if the
    // content is no UserPost, nothing is pushed.
    auto* pages = page->NavigationController();
    if (post && pages) pages->Push(UIPostFull::Instantiate(post, true));
  }, {.modal = false, .disable = false});
}

}  // namespace Vaziza::UI
