#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza {
class User;
class WorldInfo;
}  // namespace Vaziza

namespace Vaziza::UI {

class MyRoomsProvider;
class UICollectionCells;
class UIPullToRefresh;

// The rooms of somebody. From one's own page one comes to new ones, and to those in worlds.
class UIMyRooms : public UINavigationView {
  VIEW(UIMyRooms)

 public:
  static Ref<UIMyRooms> Instantiate(const User& owner, bool inWorlds = false);  // only those there, or only the others

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  BIND(UIPullToRefresh, _pullToRefresh);
  BIND(Engine::VisualElement, _subscriptions);
  BIND(UICollectionCells, _cells);
  BIND(Engine::VisualElement, _newRoomButton);
  Ref<MyRoomsProvider> _provider;
  std::vector<Connection> _listening;
};

// The rooms in worlds that the user has by the month.
class UIRoomSubscriptions : public UINavigationView {
  VIEW(UIRoomSubscriptions)

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  void LoadData();
  void ShowOptions(const Ref<WorldInfo>& room);
  Task<> AskAndCancel(Ref<WorldInfo> room);

  BIND(UICollectionCells, _cells);
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
