/*
 * Declares the page of a room's spectators and the cell for one of them. Pages are made through
 * Instantiate, which also gives them their provider; cells are filled by Show and let go of their
 * picture in PrepareForReuse.
 */
#pragma once
#include "ui/lists/UIRecyclableCell.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza {

class RoomInfo;
class User;

namespace UI {

class SpectatorsProvider;
class UICollectionCells;
class UILabel;
class UIUserThumbnail;

// Who watches the room without being in it.
class UISpectators : public UINavigationView {
  VIEW(UISpectators)

 public:
  static Ref<UISpectators> Instantiate(const RoomInfo& room);

 protected:
  void OnDisplayBegin() override;

 private:
  BIND(UILabel, _title);
  BIND(UICollectionCells, _cells);
  Ref<SpectatorsProvider> _provider;
  // The number last put in the title, against which new counts are compared.
  int _count = 0;
};

class UISpectatorCell : public UIRecyclableCell {
  VIEW(UISpectatorCell)

 public:
  void Show(const Ref<User>& user);
  void PrepareForReuse() override;

 private:
  BIND(UIUserThumbnail, _thumbnail);
  BIND(UILabel, _displayName);
  BIND(UILabel, _username);
};

}  // namespace UI

}  // namespace Vaziza
