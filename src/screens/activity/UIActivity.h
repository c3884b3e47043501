#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class ActivitiesProvider;
class UICollection;
class UICollectionCells;
class UIPullToRefresh;

// What others have done with the user and their things. A tab of the inbox.
class UIActivity : public UIView {
  VIEW(UIActivity)

 public:
  void Reset() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;
  void OnDispose() override;

 private:
  void Refresh(bool isAwaited = false);
  template <class... Events>
  void RefreshOn();

  BIND(UIPullToRefresh, _pullToRefresh);
  BIND(UICollection, _collection);
  BIND(UICollectionCells, _activities);
  BIND(UICollectionCells, _suggestions);
  Ref<ActivitiesProvider> _provider;
  std::vector<Connection> _news;
};

}  // namespace Vaziza::UI
