#pragma once
#include "ui/lists/UICollectionLayout.h"

namespace Vaziza::UI {

// One item after another, each as long as its cell. Until an item has had its first cell, its length is a guess.
class UICollectionStackLayout final : public UICollectionLayout {
 public:
  struct Options {
    float estimatedItemSize = 40;      // where the provider has no better guess
    float spacing = 0;                 // between two cells
    float windowInsetMultiplier = 1;  // cells are made so many guessed items ahead
  };
  UICollectionStackLayout() = default;
  explicit UICollectionStackLayout(const Options& options) : _options(options) {}

  float EstimatedItemSize() const { return _options.estimatedItemSize; }
  float EstimatedSizeWithSpacing() const;  // of all items
  float Spacing() const { return _options.spacing; }
  void SetSpacing(float spacing) { _options.spacing = spacing; }  // of items that come later

  int Count() const override { return static_cast<int>(_items.size()); }
  void Insert(int index, int count) override;
  void Remove(int index, int count) override;
  void RemoveAll() override { Remove(0, Count()); }
  float Update(float min, float max) override;
  void UpdateSize(int index, int count) override;
  void InvalidateAllItemSizes() override;
  void RecycleAllItems() override { RecycleOutside(0, 0); }
  float GetCellOffset(int index) override;
  Ref<UIView> GetVisibleCell(int index) const override;

 private:
  struct Item {
    float size = 0;  // with the spacing
    bool isMeasured = false, isVisible = false;
    bool hasFailed = false;  // no cell could be made; tried again once it has left the screen
    Ref<UIView> cell{};
  };
  bool IsVertical() const;
  float Estimate(int index) const;
  float Measure(UIView& cell) const;
  void Resize(Item& item, float size, bool isMeasured);
  void CreateCell(int index, float position);
  void SetVisible(Item& item, bool isVisible);
  void RecycleItem(Item& item, int index);
  void RecycleOutside(int begin, int end);

  Options _options;
  std::vector<Item> _items;
  double _size = 0;                  // of all items
  int _cellsBegin = 0, _cellsEnd = 0;  // no item outside has a cell
};

}  // namespace Vaziza::UI
