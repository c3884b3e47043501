/*
 * A view that joins two loads in one list: the outfit of the day, and a grid of posts whose
 * provider stays the same through every refresh.
 */
#pragma once
#include "ui/UIView.h"

namespace Vaziza {
struct OutfitOfTheDayInfo;
}

namespace Vaziza::UI {

class PostGridProvider;
class UICollection;
class UICollectionCells;
class UIImage;
class UILabel;
class UIPullToRefresh;

// Looks of people whom the user may not know, below what everybody dresses up as today.
class UIDiscover : public UIView {
  VIEW(UIDiscover)

 public:
  void Refresh(bool isAwaited = false);
  void Reset() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override { _session.Close(); }

 private:
  Task<> LoadOutfitOfTheDay();

  BIND(UIPullToRefresh, _pullToRefresh);
  BIND(UICollection, _collection);
  BIND(Engine::VisualElement, _ootdContent);
  BIND(UILabel, _ootdTitle);
  BIND(UILabel, _ootdCaption);
  BIND(UIImage, _ootd);
  BIND(Engine::VisualElement, _submitLook);
  BIND(Engine::VisualElement, _viewLooks);
  BIND(UICollectionCells, _cells);
  // Made in Bind, before it belongs to the cells. Whether loading has begun is told by the cells,
  // not by this.
  Ref<PostGridProvider> _provider;
  // Null until an outfit has loaded.
  Ref<const OutfitOfTheDayInfo> _ootdInfo;
  // Its listener holds a plain pointer to the view, so it is closed on disposal.
  Connection _session;
};

}  // namespace Vaziza::UI
