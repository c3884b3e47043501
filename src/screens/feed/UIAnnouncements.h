/*
 * A page that loads announcements, and the cell that shows one of them and answers when it is
 * pressed.
 */
#pragma once
#include "social/feed/FeedRecords.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UICollection;
class UICollectionCells;
class UIImage;
class UILabel;

// What the makers want to tell.
class UIAnnouncements : public UINavigationView, public INarrowPage {
  VIEW(UIAnnouncements)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Load();

  BIND(UICollection, _collection);
  BIND(UICollectionCells, _announcementCells);
  // The cells are made from it by index, so their number has to change along with it.
  std::vector<Announcement> _announcements;
};

class UIAnnouncementCell : public UIView {
  VIEW(UIAnnouncementCell)

 public:
  static Ref<UIAnnouncementCell> Instantiate(Announcement announcement);

 private:
  void Show();
  void Open();

  BIND(UIImage, _image);
  BIND(UILabel, _typeLabel);
  BIND(UILabel, _date);
  BIND(UILabel, _title);
  // A copy, so the cell does not depend on the vector of the page, which a load replaces.
  Announcement _announcement;
};

}  // namespace Vaziza::UI
