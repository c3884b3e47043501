#pragma once
#include "ui/ITrackableCell.h"
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza {
class ILocationInfo;
class RoomInfo;
class WorldInfo;
}  // namespace Vaziza

namespace Vaziza::UI {

class AdsTracker;
class UIActiveFriendsIndicator;
class UILabel;

// What lists say of somebody's room in a world.
enum class DirectorySectionStyle {
  Default,
  Specific,         // the list is about one world
  DatesEmphasized,  // they are the user's own, who pays for them
};
std::string Describe(const WorldInfo& world, DirectorySectionStyle style);

// A line that shows a place, and who is there. A tap leads there.
class UILocationCell : public UIRecyclableCell, public ITrackableCell {
  VIEW(UILocationCell)

 public:
  enum class Position { Alone, Middle, Last };  // in a group below a banner
  struct Options {
    std::string Caption{};  // in place of the description
    DirectorySectionStyle Style = DirectorySectionStyle::Default;
    UILocationCell::Position Position = UILocationCell::Position::Alone;
    Ref<const Vaziza::AdMetadata> AdMetadata{};
    Weak<UI::AdsTracker> AdsTracker{};
    std::function<void(const Ref<ILocationInfo>&)> OnTap{}, OnLongTap{};  // in place of what a place does
  };
  static Ref<UILocationCell> Instantiate() { return UIView::Instantiate<UILocationCell>(); }
  void BindLocation(Ref<ILocationInfo> place, Options options);
  void BindLocation(Ref<ILocationInfo> place) { BindLocation(std::move(place), {}); }

  void PrepareForReuse() override;
  void ForgetCallbacks() override;
  void WillDisplay() override;
  void WillEndDisplaying() override;
  Ref<const Vaziza::AdMetadata> AdMetadata() const override { return _options.AdMetadata; }
  void OnAdViewed(const Ref<const Vaziza::AdMetadata>& ad) override;

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  void Update();
  void ShowRoom(const RoomInfo& room);
  void ShowWorld(const WorldInfo& world);
  void ShowLanguage(const std::string& language, bool isShown);
  void LogClick();
  void Open();
  void OpenMore();

  BIND(UIImage, _image);
  BIND(UILabel, _name);
  BIND(Engine::VisualElement, _voiceBadge);
  BIND(Engine::VisualElement, _boostBadge);
  BIND(UILabel, _boostLabel);
  BIND(Engine::VisualElement, _eventBadge);
  BIND(Engine::VisualElement, _homeRoomBadge);
  BIND(Engine::VisualElement, _pinnedIcon);
  BIND(UILabel, _owner);
  BIND(Engine::VisualElement, _statsContainer);
  BIND(UILabel, _avatarCount);
  BIND(UIActiveFriendsIndicator, _activeFriendsIndicator);
  BIND(Engine::VisualElement, _userScoreIcon);
  BIND(UILabel, _likesCount);
  BIND(UILabel, _eighteenPlusBadge);
  BIND(UILabel, _language);
  BIND(UILabel, _sponsoredLabel);
  BIND(UILabel, _expirationLabel);
  BIND(UILabel, _priceLabel);
  Ref<ILocationInfo> _place;
  Options _options;
  std::vector<Connection> _listening;
};

// What is there before any place is known
class UIRoomSkeletonCell : public UIRecyclableCell {
  VIEW(UIRoomSkeletonCell)
};

}  // namespace Vaziza::UI
