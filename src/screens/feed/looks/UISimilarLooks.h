#pragma once
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UITabPageView.h"

namespace Vaziza {
class GameItem;
}

namespace Vaziza::UI {

class UICollectionCells;

// How people wear something. For the page of an item: it is not there if nobody does.
class UISimilarLooks : public UIView {
  VIEW(UISimilarLooks)

 public:
  void Show(Ref<const GameItem> item);

 protected:
  void Bind() override;

 private:
  BIND(Engine::VisualElement, _seeAllButton);
  BIND(UICollectionCells, _cells);
  Ref<const GameItem> _item;
};

// All of them: those that many like, and the latest.
class UIBrowseSimilarLooks : public UINavigationView, private UITabPageViewProvider {
  VIEW(UIBrowseSimilarLooks)

 public:
  static Ref<UIBrowseSimilarLooks> Instantiate(Ref<const GameItem> item);

 private:
  Ref<UIView> ViewForPage(int index) override;
  std::string TabTitleForPage(int index) override;

  BIND(UITabPageView, _tabPageView);
  Ref<const GameItem> _item;
};

class UISimilarLooksList : public UIView {
  VIEW(UISimilarLooksList)

 public:
  void Show(Ref<const GameItem> item, fbs::networking::socket::feed::ItemPostsMode mode);

 private:
  BIND(UICollectionCells, _cells);
};

}  // namespace Vaziza::UI
