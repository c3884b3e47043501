#pragma once
#include "engine/ui/VisualElement.h"

namespace Vaziza::UI {

class UICollection;
class UICollectionCells;

// A part of a list: ordinary elements, such as a title, and at most one container of cells somewhere in it.
class UICollectionSection final : public Engine::VisualElement {
  ELEMENT(UICollectionSection)

 public:
  static constexpr std::string_view UssClassName = "collection-section";

  UICollectionSection();
  explicit UICollectionSection(Ref<UICollectionCells> cells);

  bool HideWhenEmpty = false;  // its title is not worth showing without cells
  void SetHideWhenEmpty(bool hide) { HideWhenEmpty = hide; }

  UICollection* Collection() const { return _collection; }
  const Ref<UICollectionCells>& Cells() const { return _cells; }
  bool IsEmpty() const;
  float CellsOffset() const { return _cellsOffset; }  // where its cells begin

  // --- For the list

  void Bind(UICollection& collection);
  float UpdateLayout(float min, float max);  // its length; the window is given in the section
  void Rebuild();                            // its own content may have another size
  void InvalidateLayout();                   // the same for its cells

 private:
  UICollection* _collection = nullptr;
  Ref<UICollectionCells> _cells;
  float _size = 0;  // without cells
  float _cellsOffset = 0;
};

}  // namespace Vaziza::UI
