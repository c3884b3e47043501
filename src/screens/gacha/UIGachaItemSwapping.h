#pragma once
#include "screens/gacha/UIGachaSwapButton.h"
#include "ui/lists/UIRecyclableCell.h"
#include "ui/pages/UINavigationView.h"
#include "ui/rewards/RewardItem.h"

namespace Vaziza::UI {

class UIButton;
class UICollectionCells;

// One copy of a thing, which may become another one.
struct UIGachaSwapDisplayItem {
  Ref<const GameItem> Item;
  bool IsSwappable = false, IsSelected = false;
  SwapState State = SwapState::Initial;
};

class UIGachaItemSwappingCell : public UIRecyclableCell {
  VIEW(UIGachaItemSwappingCell)

 public:
  void Show(const UIGachaSwapDisplayItem& item);
  void PrepareForReuse() override;

 protected:
  void OnWillDispose() override { _swapTween.Stop(false); }

 private:
  BIND(VisualElement, _cardContainer);
  BIND(VisualElement, _swapAnimation);  // the back of a card
  Ref<const GameItem> _item;
  Tween _swapTween;
};

// Gives things of a machine back for others: one chooses, holds the button, and turns over what has come.
class UIGachaItemSwapping : public UINavigationView, public IPanelConfigurator {
  VIEW(UIGachaItemSwapping)

 public:
  static Ref<UIGachaItemSwapping> Instantiate(OpenItemSwapping what);  // without rewards: of all that the user has
  static Color BackgroundColor(bool isLight);
  std::string_view PanelClass() const override { return "panel-controller-blindbox-gacha"; }

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override;

 private:
  void Load();
  void BindContent(const Rewards& rewards, std::span<const fbs::item::ItemRarity> rarities);
  void Update(int index);
  void UpdateSelection();
  void OnItemPressed(int index);
  void SelectAll();

  void Swap();
  void OnSwapped(const GameItems& all);
  void RevealNext();
  void Reveal(int index);
  void OpenAll();
  void Finish();
  void SetSwappingInProgress(bool isInProgress);
  void SetDraggable(bool isDraggable);
  void Close();

  BIND(VisualElement, _close);
  BIND(UIButton, _selectAll);
  BIND(UILabel, _selectAllLabel);
  BIND(VisualElement, _title);
  BIND(VisualElement, _whatCanIGet);
  BIND(VisualElement, _failed);
  BIND(UICollectionCells, _cells);
  BIND(UIGachaSwapButton, _swapButton);
  BIND(UIButton, _openAll);
  BIND(UIButton, _done);
  OpenItemSwapping _what;
  std::vector<UIGachaSwapDisplayItem> _items;
  bool _fromRewardsSummary = false, _isSwappingInProgress = false, _isClosed = false;
};

}  // namespace Vaziza::UI
