#pragma once
#include "core/Newest.h"
#include "rooms/directory/RoomDirectoryManager.h"
#include "ui/lists/SkeletonLoadingAnimator.h"

namespace Vaziza::UI {

class AdsTracker;
class UICollection;
class UICollectionSection;
class UIDirectoryCarousel;
class UIDirectoryFilters;
class UIPullToRefresh;
class UIScrollBackControl;

// What is there before any answer
class UIDirectorySkeletonContent : public UIView {
  VIEW(UIDirectorySkeletonContent)

 protected:
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;

 private:
  SkeletonLoadingAnimator _animator;
};

// Where one can go, as the servers have arranged it: places that are open for a while, what narrows the rest down, and
// section after section.
class UIDirectory : public UIView {
  VIEW(UIDirectory)

 public:
  // Asks for it once it is displayed. A placement may be about one world.
  void SetUp(RoomDirectoryPlacement placement, std::string worldId = {});
  bool HasWayUp = true;  // a button, once somebody has scrolled down
  void Reload(bool force, bool isAwaited = false);
  void Reset() override;
  enum class CarouselPlace { None, Above, Beside };  // on the screen: it scrolls away from above the list
  std::function<void(CarouselPlace place)> OnCarouselMoved;  // its words are what counts, not the rest of the picture

  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;
  void OnDispose() override;

 private:
  using Sections = std::vector<Ref<const DirectorySection>>;

  void Load(bool isAwaited = false);
  Task<> Fetch(Newest::Turn turn, bool isUnnoticed);
  Task<Sections> FetchSections(std::optional<DirectoryFilter> filter);
  Task<Ref<const DirectorySection>> LoadSeenPages(Ref<const DirectorySection> last);
  void ShowFailed(bool hasFailed);
  void ShowFilters();
  std::vector<std::string> Lists() const;
  void Renew(Sections sections);
  void Draw();
  void RemoveCollection();
  Ref<UICollectionSection> MakeSection(const Ref<const DirectorySection>& section, bool isLast);
  int ColumnsOf(const DirectorySection& section) const;
  void OnScrolled(float offset);
  void ShowCarousel(CarouselPlace place);

  BIND(Engine::VisualElement, _directoryContainer);
  BIND(UIPullToRefresh, _pullToRefresh);
  BIND(Engine::VisualElement, _filtersContainer);
  BIND(Engine::VisualElement, _skeletons);
  BIND(Engine::VisualElement, _failed);
  BIND(UIButton, _retry);

  RoomDirectoryPlacement _placement = RoomDirectoryPlacement::Travel;
  std::string _worldId;
  std::optional<Sections> _sections;  // none: they never came
  Clock::Utc _loadedAt;
  std::vector<DirectoryFilter> _filters;
  std::optional<DirectoryFilter> _selectedFilter, _shownFilter;

  Newest _loading;
  bool _needsReload = true;
  bool _isForced = false;  // until an answer is new enough
  bool _beginsAnew = false;  // at the top, whatever one looked at before
  int _columns = 1;
  bool _isLandscape = false;
  CarouselPlace _carouselPlace = CarouselPlace::None;

  Ref<UICollection> _collection;
  Ref<UI::AdsTracker> _adsTracker;
  Ref<UIDirectoryCarousel> _carousel;
  Ref<Engine::VisualElement> _stage;  // around it
  Ref<UIDirectoryFilters> _filterRow;
  Ref<Engine::VisualElement> _filtersBelowCarousel;
  Ref<UIScrollBackControl> _scrollUp;
  std::vector<Connection> _listening;
  Connection _scrolling;
};

}  // namespace Vaziza::UI
