#pragma once
#include "rooms/directory/DirectoryRecords.h"
#include "ui/lists/UIRecyclableCell.h"
#include "ui/texts/Countdown.h"

namespace Vaziza::UI {

class UILabel;

// A picture with a title, which leads to a place or an address. It may say how long something goes on, or how many take
// part.
class UIDirectoryBanner : public UIView {
  VIEW(UIDirectoryBanner)

 public:
  static Ref<UIDirectoryBanner> Instantiate(const DirectoryBanner& banner);

 private:
  BIND(UIImage, _image);
  BIND(UILabel, _titleLabel);
  BIND(UILabel, _subtitleLabel);
  BIND(UILabel, _timeleftLabel);
  BIND(Engine::VisualElement, _players);
  BIND(UILabel, _playersLabel);
  Countdown _countdown;
};

// With the places that belong to it, in one group.
class UICompoundBannerCell : public UIRecyclableCell {
  VIEW(UICompoundBannerCell)

 public:
  void BindBanner(const DirectoryBanner& banner);
  void PrepareForReuse() override;
};

}  // namespace Vaziza::UI
