#pragma once
#include "engine/ui/StyleProperties.h"

namespace Vaziza::Engine {

// A box of the flexbox layout. The algorithm is that of the web's flexible boxes, with border boxes and without
// automatic minimum sizes. Children are positioned against their parent, absolute ones too.
class FlexNode {
 public:
  static constexpr float Unset = std::numeric_limits<float>::quiet_NaN();

  FlexNode();
  virtual ~FlexNode();
  FlexNode(const FlexNode&) = delete;

  void InsertChild(size_t index, FlexNode& child);  // the caller owns the child and removes it before it dies
  void RemoveChild(FlexNode& child);
  FlexNode* Parent() const { return _parent; }
  std::span<FlexNode* const> Children() const { return _children; }

  void SetLayoutStyle(const LayoutStyle& style);  // must live as long as it is in use; call again when it has changed
  void SetMeasured(bool isMeasured);              // a leaf with content of its own, such as text
  void MarkLayoutDirty();                         // the content measures differently now

  // Lays out this node and all below that a change can have reached. Without a size of its own the node takes the given
  // one, and that of its content where it is unset. A node in the middle of a tree may be asked too: its parent places
  // it again in the next pass.
  void ComputeLayout(float width, float height = Unset);
  bool IsLayoutDirty() const { return _isDirty; }
  bool HasLayoutChanges() const { return _hasChanges; }  // that nobody has taken yet, here or below

  const Rect& Layout() const { return _layout; }  // relative to the parent; not-a-number before the first layout
  bool IsDisplayed() const { return _isDisplayed; }  // neither this node nor one above it was hidden in the last layout

  // Reports each node whose layout or display has changed since it was last reported, parents first.
  struct Change {
    FlexNode* node;
    Rect before;
  };
  void TakeLayoutChanges(std::vector<Change>& changes);
  void KeepLayoutChange(const Rect& before);  // nobody could be told: reports it again

 protected:
  // The size of the content, wrapped to a width that may be infinite.
  virtual Vector2 Measure([[maybe_unused]] float width) { return {}; }

 private:
  class Container;
  struct Edges;
  struct Item;
  struct Line;
  struct Space {  // what a layout depends on besides the node and its children
    float width, height;                // of the border box; the height may be unset
    bool isHeightDefinite;              // whether percentages below may refer to it
    float percentWidth, percentHeight;  // what percentages of this node refer to; unset if it has none that matter
    bool operator==(const Space& other) const;
  };
  enum class Fit { Min, Max };  // the narrowest width that holds the content, the one that it takes if it may

  Space MakeSpace(float width, float height, bool isHeightDefinite, float percentWidth, float percentHeight) const;
  // All of the border box.
  float ContentWidth(Fit fit, const Space& space);
  float ContentHeight(const Space& space);
  float FitWidth(float available, const Space& space);  // as wide as the content, if there is room
  void Place(const Rect& rect, const Space& space);
  void Hide();
  void SetLayout(const Rect& rect, bool isDisplayed);
  void MarkChanged();

  const LayoutStyle* _style;
  FlexNode* _parent = nullptr;
  std::vector<FlexNode*> _children;
  Rect _layout{Unset, Unset, Unset, Unset}, _reported = _layout;
  struct Measured {
    Space space;
    float value;
  };
  std::optional<Measured> _widths[2];               // by fit
  std::array<std::optional<Measured>, 2> _heights;  // the latest first
  std::optional<Space> _placed;                     // what the children are placed for
  bool _isWidthFromHeight = false;                  // columns that wrap need less width the higher they are
  bool _isMeasured = false, _isDirty = true, _isDisplayed = false, _wasDisplayed = false, _hasChanges = false;
};

}  // namespace Vaziza::Engine
