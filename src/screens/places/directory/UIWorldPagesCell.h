#pragma once
#include "screens/places/directory/UILocationCell.h"
#include "ui/pages/UIPageView.h"

namespace Vaziza::UI {

class UIScrollView;

// Places in columns of three that are swiped through.
class UIWorldPagesCell : public UIRecyclableCell {
  VIEW(UIWorldPagesCell)

 public:
  struct Entry {
    Ref<ILocationInfo> Location;
    UILocationCell::Options Options{};
  };
  void BindEntries(std::vector<Entry> entries);

 protected:
  void Bind() override;
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;

 private:
  void UpdateWidths();

  BIND(UIScrollView, _scrollView);
  BIND(Engine::VisualElement, _columns);
  std::vector<Ref<ILocationInfo>> _locations;
};

// A small tile: a place, and how many are there.
class UIWorldSmallCell : public UIView {
  VIEW(UIWorldSmallCell)

 public:
  static Ref<UIWorldSmallCell> Instantiate(const Ref<ILocationInfo>& location);

 private:
  BIND(UIImage, _thumbnail);
  BIND(UILabel, _nameLabel);
  BIND(UILabel, _visitorsCountLabel);
};

// Such tiles, on pages that are swiped through.
class UIWorldSmallPagesCell : public UIRecyclableCell, public UIPageViewProvider {
  VIEW(UIWorldSmallPagesCell)

 public:
  void BindLocations(std::vector<Ref<ILocationInfo>> locations);
  Ref<UIView> ViewForPage(int pageIndex) override;

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  BIND(UIPageView, _smallPages);
  int _columns = 2, _rows = 2;  // of a page
  std::vector<Ref<ILocationInfo>> _locations;
};

}  // namespace Vaziza::UI
