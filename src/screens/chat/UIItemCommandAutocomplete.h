#pragma once
#include "core/Newest.h"
#include "core/Timers.h"
#include "screens/chat/UITextCommands.h"

namespace Vaziza {
class GameItem;
}

namespace Vaziza::UI {

class UICollectionCells;
class UITinyItemCard;

// Finds the item that somebody writes about: among what they own, and with more than two letters in the shop.
class UIItemCommandAutocomplete : public ITextCommandView {
  VIEW(UIItemCommandAutocomplete)

 public:
  void UpdateSearch(const std::string& arguments) override;
  bool PickFirst() override;

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  using Items = std::vector<Ref<const GameItem>>;
  void Search();
  static Task<Items> Find(std::string query);
  void Pick(const GameItem& item);

  BIND(UICollectionCells, _section);
  BIND(UILabel, _noResults);
  std::optional<std::string> _query, _answered;
  bool _picksFirst = false;  // as soon as it is found
  Items _items;
  CallsDebouncer _soon{0.3f};
  Newest _search;
};

class UIItemCommandCell : public UIView {
  VIEW(UIItemCommandCell)

 public:
  static Ref<UIItemCommandCell> Instantiate(const GameItem& item);

 private:
  BIND(UITinyItemCard, _itemCard);
  BIND(UILabel, _itemName);
};

}  // namespace Vaziza::UI
