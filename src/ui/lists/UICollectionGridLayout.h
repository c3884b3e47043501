#pragma once
#include "ui/lists/UICollectionLayout.h"

namespace Vaziza::UI {

// Rows of cells that are all of one size. That comes from the first cell, or from a function, and is fitted to the
// width that there is. "Width" is across the axis in which the list scrolls, "height" along it. Under languages that are
// written from the right, rows of vertical lists begin there; horizontal lists are mirrored as a whole.
class UICollectionGridLayout final : public UICollectionLayout {
 public:
  struct Options {
    float spacing = 0;
    int columns = 0;            // 0: as many as there is room for
    bool fixedHeight = false;   // otherwise cells keep their proportions
    bool autoSpacing = false;   // what cells leave of the width is shared out,
    bool centerContent = true;  // left and right of the row, or else between the cells
    std::optional<float> cellAspectRatio{};  // width by height
    float windowInsetMultiplier = 0;  // cells are made so many rows ahead
  };
  UICollectionGridLayout() = default;
  explicit UICollectionGridLayout(const Options& options) : _options(options) {}

  // For cells whose size depends on their data: the size of each, for the width that there is.
  std::function<Vector2(float width)> CellSizeProvider;
  int ColumnCount() const { return _columnCount; }
  void EnforceColumnCount(int count) { _columnCount = count; }  // until the width changes

  int Count() const override { return static_cast<int>(_items.size()); }
  void Insert(int index, int count) override;
  void Remove(int index, int count) override;
  void RemoveAll() override { Remove(0, Count()); }
  float Update(float min, float max) override;
  void UpdateSize(int index, int count) override;
  void InvalidateAllItemSizes() override { ++_sizeIteration; }
  void RecycleAllItems() override;
  float GetCellOffset(int index) override;
  Ref<UIView> GetVisibleCell(int index) const override;

 private:
  struct Item {
    Ref<UIView> cell{};
    int sizeIteration = 0;  // for which the cell has its size
    bool isVisible = false;
    bool hasFailed = false;  // no cell could be made; tried again once it has left the screen
  };
  struct Size {  // across and along the axis
    float width = 0, height = 0;
  };
  bool IsVertical() const;
  Size FromAxes(Vector2 size) const { return IsVertical() ? Size{size.x, size.y} : Size{size.y, size.x}; }
  Vector2 ToAxes(Size size) const {
    return IsVertical() ? Vector2{size.width, size.height} : Vector2{size.height, size.width};
  }
  void MeasureFirstCell();
  void UpdateCellSize(float width);
  void UpdateSpacing(float cellWidth);
  int RowCount() const { return _columnCount > 0 ? (Count() + _columnCount - 1) / _columnCount : 0; }
  float Length() const { return std::max(0.0f, _pitch.height * static_cast<float>(RowCount()) - _spacing); }
  Ref<UIView> MakeCell(int index);
  void PlaceCell(int index, Size position);
  void RecycleItem(Item& item, int index);
  void RecycleOutside(int begin, int end);

  Options _options;
  std::vector<Item> _items;
  float _width = -1;  // for which the sizes were computed
  std::optional<Size> _desired;
  Size _min, _max;
  Size _pitch;  // from one cell to the next
  float _spacing = 0, _margin = 0;  // before the first cell of a row
  int _columnCount = 0;
  int _sizeIteration = 1;
  int _cellsBegin = 0, _cellsEnd = 0;  // no item outside has a cell
};

}  // namespace Vaziza::UI
