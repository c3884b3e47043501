/*
 * Computes the rectangles of a tree of boxes by the flexbox rules. ComputeLayout sizes the node it
 * is called on and hands over to Place, which stores the rectangle and lets a Container arrange
 * the children; that calls Place on each of them, so the work runs down the tree. On the way,
 * parents ask children for ContentWidth and ContentHeight, whose answers are kept in the nodes
 * until MarkLayoutDirty clears them up to the root. Rectangles that change leave a mark on the
 * node and its ancestors, and TakeLayoutChanges follows these marks afterwards.
 */
#include "engine/ui/Flexbox.h"

namespace Vaziza::Engine {

namespace {

constexpr float Infinity = std::numeric_limits<float>::infinity();
constexpr float Tolerance = 1 / 128.f;  // sums of items that fill a line exactly must not break it

// Unset is a NaN, so comparisons with it are false. std::max and std::min then return their first
// argument: std::max(0.f, unset) is 0, but std::max(unset, 0.f) stays unset. The code below relies
// on both, so the order of such arguments matters.
bool IsSet(float value) { return !std::isnan(value); }
float Or(float value, float fallback) { return IsSet(value) ? value : fallback; }
// Two unset values count as the same here. With == alone, a space that has an unset part would not
// even equal itself, and no kept measurement for it would be found again.
bool IsSame(float a, float b) { return a == b || (!IsSet(a) && !IsSet(b)); }

float Resolve(Length length, float whole) {  // unset for keywords, and for percentages of what is unset
  if (length.Unit() == LengthUnit::Pixel) return length.Value();
  return length.Unit() == LengthUnit::Percent ? length.Value() * whole / 100 : FlexNode::Unset;
}
bool IsRow(FlexDirection direction) {
  return direction == FlexDirection::Row || direction == FlexDirection::RowReverse;
}
bool IsReversed(FlexDirection direction) {
  return direction == FlexDirection::ColumnReverse || direction == FlexDirection::RowReverse;
}
bool IsItem(const LayoutStyle& style) {
  return style.display != DisplayStyle::None && style.position != Position::Absolute;
}
// Negative free space gives a negative offset: centred with -20, an item starts 10 before the line
// and ends 10 behind it. Stretch and Auto yield 0.
float Offset(Align align, float free) {
  return align == Align::Center ? free / 2 : align == Align::FlexEnd ? free : 0;
}

}  // namespace

// Everything that has two axes is indexed by 0 for x and 1 for y.
struct FlexNode::Edges {
  float start[2], end[2];

  float Sum(int axis) const { return start[axis] + end[axis]; }

  static Edges Resolved(const Sides<Length>& sides, float percentX, float percentY) {  // unset for keywords
    return {{Resolve(sides.left, percentX), Resolve(sides.top, percentY)},
            {Resolve(sides.right, percentX), Resolve(sides.bottom, percentY)}};
  }
  static Edges Margin(const LayoutStyle& style, float percentWidth) {  // an automatic one is 0 at first
    // Percentages of all four margins refer to the width, also those at the top and bottom.
    Edges edges = Resolved(style.margin, percentWidth, percentWidth);
    for (float* edge : {&edges.start[0], &edges.start[1], &edges.end[0], &edges.end[1]}) *edge = Or(*edge, 0);
    return edges;
  }
  static Edges Border(const LayoutStyle& style) {
    auto& border = style.border;
    return {{std::max(0.f, border.left), std::max(0.f, border.top)},
            {std::max(0.f, border.right), std::max(0.f, border.bottom)}};
  }
  static Edges BorderAndPadding(const LayoutStyle& style, float percentWidth) {
    Edges edges = Border(style), padding = Resolved(style.padding, percentWidth, percentWidth);
    for (int axis : {0, 1}) {
      // Zero comes first so that an unset padding, such as a percentage of an unset width, counts
      // as 0 instead of making the sum unset.
      edges.start[axis] += std::max(0.f, padding.start[axis]);
      edges.end[axis] += std::max(0.f, padding.end[axis]);
    }
    return edges;
  }
};

// The working copy of one box for one pass: its style resolved to pixels, then the sizes and
// position found so far. The node being computed in ComputeLayout and absolute children use it
// too, to share the resolving and clamping.
struct FlexNode::Item {
  Item(FlexNode& child, const LayoutStyle& parent, float percentWidth, float percentHeight)
      : node(&child), style(child._style), margin(Edges::Margin(*style, percentWidth)) {
    align = style->alignSelf == Align::Auto ? parent.alignItems : style->alignSelf;
    auto borderAndPadding = Edges::BorderAndPadding(*style, percentWidth);
    auto set = [&](int axis, Length wanted, Length least, Length most, float percent, Length before, Length after) {
      edges[axis] = borderAndPadding.Sum(axis);
      preferred[axis] = Resolve(wanted, percent);
      // The border box can't be smaller than its border and padding. An unset minimum loses the
      // comparison and leaves just those.
      min[axis] = std::max(edges[axis], Resolve(least, percent));
      max[axis] = Or(Resolve(most, percent), Infinity);
      isStartAuto[axis] = before.IsAuto();
      isEndAuto[axis] = after.IsAuto();
    };
    auto& sides = style->margin;
    set(0, style->width, style->minWidth, style->maxWidth, percentWidth, sides.left, sides.right);
    set(1, style->height, style->minHeight, style->maxHeight, percentHeight, sides.top, sides.bottom);
  }

  // The minimum is applied last and wins over a smaller maximum: 50 with a maximum of 30 and a
  // minimum of 40 becomes 40.
  float Clamped(int axis, float value) const { return std::max(std::min(value, max[axis]), min[axis]); }
  float Outer(int axis) const { return size[axis] + margin.Sum(axis); }
  bool HasAutoMargin(int axis) const { return isStartAuto[axis] || isEndAuto[axis]; }

  FlexNode* node;
  const LayoutStyle* style;
  Edges margin;
  bool isStartAuto[2], isEndAuto[2];
  float preferred[2], min[2], max[2], size[2] = {};  // of the border box
  float edges[2];                                    // border and padding
  float position[2] = {};
  // The base is the size before limits, the hypothetical one is clamped, and the violation is what
  // clamping added to the size that flexing wanted, so it is negative where a maximum cut it.
  float base = 0, hypothetical = 0, violation = 0;  // along the main axis
  Align align;
  bool isStretched = false, isFrozen = false, isHeightDefinite = false;
};

struct FlexNode::Line {
  // Refers to the container's own vector, so no item may be added once the lines are broken.
  std::span<Item> items;
  float length = 0, cross = 0, position = 0;
};

namespace {

// Items and lines of the containers being laid out, one entry for each level of nesting, kept for the next time.
template <class T>
class Levels {
 public:
  // Containers keep references to their vectors while children open deeper levels. A deque leaves
  // these references valid when it grows at the end. Clearing a vector keeps its memory for the
  // next container at this depth. Enter and Leave must be paired, innermost first, which
  // Container's constructor and destructor see to.
  std::vector<T>& Enter() {
    if (_depth == _levels.size()) _levels.emplace_back();
    auto& level = _levels[_depth++];
    level.clear();
    return level;
  }
  void Leave() { --_depth; }

 private:
  std::deque<std::vector<T>> _levels;
  size_t _depth = 0;
};

}  // namespace

bool FlexNode::Space::operator==(const Space& other) const {
  return IsSame(width, other.width) && IsSame(height, other.height) && isHeightDefinite == other.isHeightDefinite &&
         IsSame(percentWidth, other.percentWidth) && IsSame(percentHeight, other.percentHeight);
}

FlexNode::FlexNode() {
  // Shared by all nodes that have no style yet, so that _style can be followed without a check.
  static const LayoutStyle initial;
  _style = &initial;
}

FlexNode::~FlexNode() {
  if (_parent) _parent->RemoveChild(*this);
  // The tree doesn't own its nodes: children live on without a parent.
  for (auto* child : _children) child->_parent = nullptr;
}

void FlexNode::InsertChild(size_t index, FlexNode& child) {
  // This comes before the insertion, so the index counts without the child if it moves within the
  // same parent: to bring the first of three to the end, pass 2. The index must not exceed the
  // number of children left.
  if (child._parent) child._parent->RemoveChild(child);
  _children.insert(_children.begin() + index, &child);
  child._parent = this;
  MarkLayoutDirty();
  // The child's mark is useless unless its new ancestors carry it too, because TakeLayoutChanges
  // turns back at the first node without one.
  if (child._hasChanges) MarkChanged();  // that nobody has taken where it was before
}

void FlexNode::RemoveChild(FlexNode& child) {
  auto found = std::ranges::find(_children.rbegin(), _children.rend(), &child);  // mostly the last one
  // The base of a reverse iterator lies one behind its element, hence the step before it is
  // converted.
  if (found != _children.rend()) _children.erase(std::next(found).base());
  child._parent = nullptr;
  MarkLayoutDirty();
}

void FlexNode::SetLayoutStyle(const LayoutStyle& style) {
  // Only the address is kept, so the style has to outlive its use here. If it is altered in place,
  // the kept sizes are stale until MarkLayoutDirty is called.
  _style = &style;
  MarkLayoutDirty();
}

void FlexNode::SetMeasured(bool isMeasured) {
  if (_isMeasured == isMeasured) return;
  _isMeasured = isMeasured;
  MarkLayoutDirty();
}

void FlexNode::MarkLayoutDirty() {
  // Doesn't stop at an ancestor that is dirty already: measuring fills the kept sizes without
  // clearing _isDirty, so there may be new ones to drop further up.
  for (auto* node = this; node; node = node->_parent) {
    node->_isDirty = true;
    node->_widths[0].reset();
    node->_widths[1].reset();
    node->_heights = {};
  }
}

void FlexNode::ComputeLayout(float width, float height) {
  if (_style->display == DisplayStyle::None) return Hide();
  const float given[2] = {width, height};
  Item item(*this, *_style, width, height);
  for (int axis : {0, 1}) {
    // The style's own size comes first, then the given one less the margins: 300 with margins of
    // 10 on both sides gives 280. If both are unset, the content decides. The width is settled
    // first because the content's height depends on it.
    float size = Or(item.preferred[axis], given[axis] - item.margin.Sum(axis));
    if (!IsSet(size)) {
      auto space = MakeSpace(axis == 0 ? Unset : item.size[0], item.preferred[1], true, width, height);
      size = axis == 0 ? FitWidth(Infinity, space) : ContentHeight(space);
    }
    item.size[axis] = item.Clamped(axis, size);
  }
  bool isHeightDefinite = IsSet(item.preferred[1]) || IsSet(height);
  auto space = MakeSpace(item.size[0], item.size[1], isHeightDefinite, width, height);
  // A node within a tree can be computed by itself. If that changes its arrangement, the parent
  // must not take its own last pass for current, or it would return early and never put this node
  // back into the space it assigns.
  if (_parent && (_isDirty || _placed != space)) _parent->MarkLayoutDirty();
  // The position is the parent's business and stays what it was.
  Place({Or(_layout.x, 0), Or(_layout.y, 0), item.size[0], item.size[1]}, space);
}

void FlexNode::TakeLayoutChanges(std::vector<Change>& changes) {
  if (!_hasChanges) return;
  // Cleared on the way down, so that a later MarkChanged climbs through here again.
  _hasChanges = false;
  // Compares with what was reported last, not with the previous pass: a box that moved from 0 to
  // 10 and back between two calls isn't listed. Parents come before their children.
  if (_layout != _reported || _isDisplayed != _wasDisplayed) {
    changes.push_back({this, _reported});
    _reported = _layout;
    _wasDisplayed = _isDisplayed;
  }
  for (auto* child : _children) child->TakeLayoutChanges(changes);
}

void FlexNode::KeepLayoutChange(const Rect& before) {
  // Puts a change back: the next TakeLayoutChanges lists the node again with this as its old
  // rectangle, unless its layout is equal to it by then.
  _reported = before;
  MarkChanged();
}

FlexNode::Space FlexNode::MakeSpace(float width, float height, bool isHeightDefinite, float percentWidth,
                                    float percentHeight) const {
  auto refers = [](std::initializer_list<Length> lengths) {
    return std::ranges::any_of(lengths, [](Length length) { return length.Unit() == LengthUnit::Percent; });
  };
  auto& padding = _style->padding;
  // Percentages that the node's style doesn't use are dropped, so that spaces which lead to the
  // same result compare equal. Without percentages in the padding, a parent of 300 and one of 400
  // make no difference here.
  if (!refers({padding.left, padding.top, padding.right, padding.bottom})) percentWidth = Unset;
  // The container reads this one only to find the limit of a line, and a definite height settles
  // that already.
  if ((isHeightDefinite && IsSet(height)) || !refers({_style->minHeight, _style->maxHeight})) percentHeight = Unset;
  return {width, height, isHeightDefinite, percentWidth, percentHeight};
}

void FlexNode::Hide() {
  // If the node is hidden and clean, so is everything below it. If it is dirty, a displayed child
  // may have been added since.
  if (!_isDisplayed && !_isDirty) return;
  _isDirty = false;
  // Otherwise Place could find the same space as before the hiding, return early and leave the
  // children hidden.
  _placed.reset();
  SetLayout({}, false);
  for (auto* child : _children) child->Hide();
}

void FlexNode::SetLayout(const Rect& rect, bool isDisplayed) {
  if (_layout == rect && _isDisplayed == isDisplayed) return;
  _layout = rect;
  _isDisplayed = isDisplayed;
  MarkChanged();
}

void FlexNode::MarkChanged() {
  // Stops at the first marked node, which relies on the ancestors of a marked node being marked as
  // well. InsertChild keeps that true when subtrees move.
  for (auto* node = this; node && !node->_hasChanges; node = node->_parent) node->_hasChanges = true;
}

// One container while it is laid out. The numbers are those of the steps in "CSS Flexible Box Layout Module Level 1",
// section 9; ContentWidth and ContentHeight are 4 and 15.
class FlexNode::Container {
 public:
  Container(FlexNode& node, const Space& space)
      : _node(node),
        _style(*node._style),
        _edges(Edges::BorderAndPadding(_style, space.percentWidth)),
        _inner{std::max(space.width - _edges.Sum(0), 0.f), std::max(space.height - _edges.Sum(1), 0.f)},
        _percentWidth(_inner[0]),
        _percentHeight(space.isHeightDefinite ? _inner[1] : Unset),
        _isRow(IsRow(_style.flexDirection)),
        _isMultiLine(_style.flexWrap == Wrap::Wrap || _style.flexWrap == Wrap::WrapReverse),
        _main(_isRow ? 0 : 1),
        _cross(1 - _main),
        _items(Items().Enter()),
        _lines(Lines().Enter()) {
    // The cross axis runs backwards only for WrapReverse. Reversed axes are laid out like others
    // and mirrored in PlaceItem.
    _isReversed[_main] = IsReversed(_style.flexDirection);
    _isReversed[_cross] = _style.flexWrap == Wrap::WrapReverse;
    _limit = _inner[_main];
    // A column whose height is open, or merely follows from its lines, breaks where its style
    // limits it: a maximum of 200 with 20 of border and padding allows 180. Without a limit it
    // stays a single line. Percentages in the height itself don't count here, as they resolve to
    // unset.
    if (!IsSet(_limit) || IsHeightFromLines(space)) {
      float height = Or(Resolve(_style.height, Unset), Infinity);
      float max = Or(Resolve(_style.maxHeight, space.percentHeight), Infinity);
      float min = Or(Resolve(_style.minHeight, space.percentHeight), 0);
      _limit = std::max(std::max(std::min(height, max), min) - _edges.Sum(1), 0.f);
    }
  }
  ~Container() {
    // Given back in the reverse order of the constructor. A container must therefore be gone
    // before the one around it.
    Lines().Leave();
    Items().Leave();
  }

  float ContentWidth(Fit fit) {
    // In a row the items add up, in a column the widest counts: 50 and 80 give 130 or 80. A
    // wrapping row at its narrowest has one item per line and counts like a column.
    float width = 0;
    for (auto* child : _node._children) {
      if (!IsItem(*child->_style)) continue;
      auto& item = AddItem(*child);
      float part = item.preferred[0];
      if (!IsSet(part)) {
        part = child->ContentWidth(fit, SpaceForWidth(item, KnownHeight(item), true));
        // Passed upwards, because a width that depends on a descendant's height must not be reused
        // for another height by any ancestor measured through it.
        _node._isWidthFromHeight |= child->_isWidthFromHeight;
      }
      if (_isRow && !(_isMultiLine && fit == Fit::Min)) {
        // An item that can't flex from its basis to its content stays with the basis.
        float basis = Resolve(item.style->flexBasis, Unset);  // if it is unset, neither comparison holds
        // With a basis of 50 and content of 120, an item counts as 120 if it can grow and as 50 if
        // it can't. Shrinking works likewise the other way round.
        if (part > basis ? item.style->flexGrow <= 0 : part < basis && item.style->flexShrink <= 0) part = basis;
      }
      part = item.Clamped(0, part) + item.margin.Sum(0);
      width = _isRow && !(_isMultiLine && fit == Fit::Min) ? width + part : std::max(width, part);
    }
    // A node measures its own content only if no child takes part in the flow. Hidden and absolute
    // children don't prevent it.
    if (_items.empty() && _node._isMeasured) width = _node.Measure(fit == Fit::Min ? 0 : Infinity).x;
    return width + _edges.Sum(0);
  }

  // All columns side by side, with no item narrower than the widest needs to be.
  float ColumnWidths(float widest) {
    // Replaces the unset width for laying out the columns only; _percentWidth was copied before,
    // so percentages of the items stay unset.
    _inner[0] = widest - _edges.Sum(0);
    CollectItems();
    if (_items.empty()) return widest;
    BreakLines();
    float width = _edges.Sum(0);
    for (auto& line : _lines) {
      float column = 0;
      for (auto& item : line.items) column = std::max(column, item.Outer(0));
      width += column;
    }
    return width;
  }

  float ContentHeight() {
    CollectItems();
    if (_items.empty()) return (_node._isMeasured ? _node.Measure(_inner[0]).y : 0) + _edges.Sum(1);
    BreakLines();
    float height = 0;
    for (auto& line : _lines) {
      // The height of a row's items depends on their final widths, so its lines are flexed first.
      // A column needs only the lengths that BreakLines summed up.
      if (_isRow) FlexLine(line), MeasureLine(line);
      height = _isRow ? height + line.cross : std::max(height, line.length);
    }
    return height + _edges.Sum(1);
  }

  void PlaceChildren() {
    // The order is binding: sizes along the line determine those across it, all lines must be
    // measured before the rest is shared among them, and positions need the final sizes. PlaceItem
    // comes last because it turns positions into the parent's coordinates.
    CollectItems();
    BreakLines();
    for (auto& line : _lines) FlexLine(line), MeasureLine(line);
    AlignLines();
    for (auto& line : _lines) {
      JustifyItems(line);
      AlignItems(line);
    }
    for (auto& item : _items) PlaceItem(item);
    for (auto* child : _node._children) {
      if (child->_style->display == DisplayStyle::None) child->Hide();
      else if (child->_style->position == Position::Absolute) PlaceAbsolute(*child);
    }
  }

 private:
  bool IsHeightFromLines(const Space& space) const {  // not they from it
    // Asks whether the height is at least what the content takes by itself. If that is 300, a
    // height of 300 or 400 leaves the lines as they were measured, while 200 breaks them anew. The
    // inner question has an unset height, for which the constructor doesn't come here, so this
    // doesn't recurse without end.
    if (_isRow || !_isMultiLine || space.isHeightDefinite) return false;
    return space.height >= _node.ContentHeight({space.width, Unset, false, space.percentWidth, space.percentHeight});
  }

  static Levels<Item>& Items() {
    // One stack per thread, shared by the nested containers of all nodes.
    static thread_local Levels<Item> levels;
    return levels;
  }
  static Levels<Line>& Lines() {
    static thread_local Levels<Line> levels;
    return levels;
  }

  Item& AddItem(FlexNode& child) {
    // The reference returned is valid until the next item is added. Measuring a child in between
    // is fine, as its containers work on deeper levels.
    auto& item = _items.emplace_back(child, _style, _percentWidth, _percentHeight);
    item.isStretched = (item.align == Align::Stretch || item.align == Align::Auto) && !item.HasAutoMargin(_cross) &&
                       (_isRow ? item.style->height : item.style->width).IsAuto();
    return item;
  }

  // Steps 1 to 3: the items, and how long they would like to be.
  void CollectItems() {
    for (auto* child : _node._children) {
      if (!IsItem(*child->_style)) continue;
      auto& item = AddItem(*child);
      // In a column the width comes first, because HeightOf measures at item.size[0].
      if (!_isRow) item.size[0] = WidthInColumn(item, _inner[0], KnownHeight(item), true);
      float basis = item.style->flexBasis.IsAuto()
                        ? item.preferred[_main]
                        : Resolve(item.style->flexBasis, _isRow ? _percentWidth : _percentHeight);
      item.isHeightDefinite = _isRow ? IsSet(item.preferred[1]) : IsSet(basis) || IsSet(_percentHeight);
      if (!IsSet(basis)) {
        basis = _isRow ? child->ContentWidth(Fit::Max, SpaceForWidth(item, KnownHeight(item), true)) : HeightOf(item);
      }
      // The base ignores the limits, while the size starts out clamped: a base of 50 with a
      // minimum of 80 breaks lines as 80, and FlexLine still sees both numbers.
      item.base = std::max(basis, item.edges[_main]);
      item.hypothetical = item.size[_main] = item.Clamped(_main, item.base);
    }
  }

  float KnownHeight(const Item& item) const {  // before the line is laid out
    float height = item.preferred[1];
    // In a single line, a stretched item will be as high as the container, so its height is known
    // early: 100 inside with margins of 5 gives 90. With several lines it depends on the line.
    if (!IsSet(height) && _isRow && !_isMultiLine && item.isStretched) height = _inner[1] - item.margin.Sum(1);
    return IsSet(height) ? item.Clamped(1, height) : Unset;
  }
  float WidthInColumn(const Item& item, float column, float height, bool isHeightDefinite) const {
    float width = item.preferred[0];
    if (!IsSet(width)) {
      width = column - item.margin.Sum(0);
      // With several columns, stretching must wait for AlignItems, which knows how wide each one
      // is. Until then the item is fitted to its content.
      bool isFilling = item.isStretched && !_isMultiLine;
      if (!isFilling) width = item.node->FitWidth(width, SpaceForWidth(item, height, isHeightDefinite));
    }
    return item.Clamped(0, width);
  }
  float HeightOf(const Item& item) const {  // at its present width
    float percentHeight = _isRow ? _percentHeight : Unset;
    return item.node->ContentHeight(item.node->MakeSpace(item.size[0], Unset, false, _percentWidth, percentHeight));
  }
  Space SpaceForWidth(const Item& item, float height, bool isHeightDefinite) const {
    return item.node->MakeSpace(Unset, height, isHeightDefinite, _percentWidth, _percentHeight);
  }

  // Step 5
  void BreakLines() {
    for (size_t first = 0, next = 0; first < _items.size(); first = next) {
      auto& line = _lines.emplace_back();
      for (; next < _items.size(); ++next) {
        float length = line.length + _items[next].Outer(_main);
        // A line takes its first item however long it is, otherwise the loop would not advance.
        // With a limit of 100, items of 60, 50 and 120 end up in three lines.
        if (_isMultiLine && next > first && length > _limit + Tolerance) break;
        line.length = length;
      }
      line.items = std::span(_items).subspan(first, next - first);
    }
  }

  // Step 6: lets the items take up the free space, or give up what is missing, until none breaks its limits any more
  // (9.7).
  void FlexLine(Line& line) const {
    const float length = _inner[_main];
    const bool isGrowing = line.length < length;
    auto factorOf = [&](const Item& item) {
      return std::min(std::max(0.f, isGrowing ? item.style->flexGrow : item.style->flexShrink), Length::Limit);
    };
    auto weightOf = [&](const Item& item) {
      // When shrinking, larger items give up more: if 30 are missing, bases of 200 and 100 without
      // border and padding lose 20 and 10 at equal factors.
      return factorOf(item) * (isGrowing ? 1 : item.base - item.edges[_main]);
    };
    for (auto& item : line.items) {
      // An item whose limit already pushed it against the direction of flexing keeps its clamped
      // size from the start.
      bool isBeyond = isGrowing ? item.base > item.hypothetical : item.base < item.hypothetical;
      item.isFrozen = isBeyond || factorOf(item) == 0;
    }
    float initial = Unset;
    for (size_t round = 0; round < line.items.size(); ++round) {  // each freezes an item at least
      float free = length, factors = 0, weights = 0, violation = 0;
      for (auto& item : line.items) {
        free -= (item.isFrozen ? item.size[_main] : item.base) + item.margin.Sum(_main);
        if (item.isFrozen) continue;
        factors += factorOf(item);
        weights += weightOf(item);
      }
      if (factors == 0) return;
      if (!IsSet(initial)) initial = free;
      // Factors that sum up to less than 1 hand out only that part: a single item with a factor of
      // 0.5 takes 50 of 100. It is measured by the free space of the first round, so that freezing
      // others doesn't alter the share.
      if (factors < 1 && std::abs(initial * factors) < std::abs(free)) free = initial * factors;
      for (auto& item : line.items) {
        if (item.isFrozen) continue;
        float wanted = item.base + (weights > 0 ? free * weightOf(item) / weights : 0);
        item.size[_main] = item.Clamped(_main, wanted);
        item.violation = item.size[_main] - wanted;
        if (std::abs(item.violation) < Tolerance) item.violation = 0;  // rounded, not beyond its limits
        violation += item.violation;
      }
      for (auto& item : line.items) {
        // With a length of 300, three items of base 0 and factor 1 want 100 each. If the first may
        // be 40 at most, the violation is -60 and only that one freezes; the next round shares
        // 260, 130 each. A positive sum freezes those at their minimum instead, and zero ends the
        // work.
        item.isFrozen |= violation == 0 || (violation > 0 ? item.violation > 0 : item.violation < 0);
      }
    }
  }

  // Steps 7 and 8: across the line
  void MeasureLine(Line& line) const {
    for (auto& item : line.items) {
      if (_isRow) {
        float height = KnownHeight(item);
        item.size[1] = IsSet(height) ? height : item.Clamped(1, HeightOf(item));
      } else {
        // Computed again because flexing may have changed the height, on which the width of a
        // wrapping column inside depends.
        item.size[0] = WidthInColumn(item, _inner[0], item.size[1], item.isHeightDefinite);
      }
      line.cross = std::max(line.cross, item.Outer(_cross));
    }
    // A single line fills the container even if its items are larger or smaller.
    if (!_isMultiLine && IsSet(_inner[_cross])) line.cross = _inner[_cross];
  }

  // Steps 9 and 16
  void AlignLines() {
    float free = _inner[_cross], extra = 0, position = 0;
    for (auto& line : _lines) free -= line.cross;
    if (_isMultiLine) {
      position = Offset(_style.alignContent, free);
      // Lines of 30 and 40 in 100 get 15 more each. Nothing is taken away if they don't fit.
      if (_style.alignContent == Align::Stretch) extra = std::max(free, 0.f) / _lines.size();
    }
    for (auto& line : _lines) {
      line.position = position;
      line.cross += extra;
      position += line.cross;
    }
  }

  // Positions count from where the axis starts until the items are placed.
  float StartMargin(const Item& item, int axis) const {
    // On a reversed axis, counting begins at the right or bottom, where the end margin is met
    // first.
    return _isReversed[axis] ? item.margin.end[axis] : item.margin.start[axis];
  }

  // Step 12
  void JustifyItems(Line& line) const {
    float free = _inner[_main], count = line.items.size(), autos = 0, position = 0, between = 0;
    for (auto& item : line.items) {
      free -= item.Outer(_main);
      autos += item.isStartAuto[_main] + item.isEndAuto[_main];
    }
    // Automatic margins take the free space before justifyContent sees any: 60 among three of them
    // is 20 each. If nothing is free they stay 0.
    if (free > 0 && autos > 0) {
      for (auto& item : line.items) {
        if (item.isStartAuto[_main]) item.margin.start[_main] = free / autos;
        if (item.isEndAuto[_main]) item.margin.end[_main] = free / autos;
      }
      free = 0;
    }
    // With 60 free and three items, SpaceBetween puts 30 between them, SpaceAround 20 with 10 at
    // the ends, and SpaceEvenly 15 everywhere.
    switch (_style.justifyContent) {
      case Justify::Center: position = free / 2; break;
      case Justify::FlexEnd: position = free; break;
      case Justify::SpaceBetween: between = count > 1 ? std::max(free, 0.f) / (count - 1) : 0; break;
      case Justify::SpaceAround: between = free / count, position = between / 2; break;
      case Justify::SpaceEvenly: position = between = free / (count + 1); break;
      case Justify::FlexStart: break;
    }
    if (between < 0) {  // what doesn't fit begins at the left or top
      between = 0;
      // On a reversed axis, 130 of items in 100 start at -30 and reach 100; mirrored, they cover 0
      // to 130.
      position = _isReversed[_main] ? free : 0;
    }
    for (auto& item : line.items) {
      item.position[_main] = position + StartMargin(item, _main);
      position += item.Outer(_main) + between;
    }
  }

  // Steps 11, 13 and 14
  void AlignItems(Line& line) const {
    for (auto& item : line.items) {
      if (item.isStretched) {
        item.size[_cross] = item.Clamped(_cross, line.cross - item.margin.Sum(_cross));
        // A stretched height counts as definite from here on, so percentages of the item's
        // children can refer to it.
        item.isHeightDefinite |= _isRow;
      } else if (!_isRow && _isMultiLine) {
        // The first fit was to the whole container; now the item has to fit its own column.
        item.size[0] = WidthInColumn(item, line.cross, item.size[1], item.isHeightDefinite);
      }
      float free = line.cross - item.Outer(_cross), before = Offset(item.align, free);
      if (item.HasAutoMargin(_cross)) {
        bool isBefore = _isReversed[_cross] ? item.isEndAuto[_cross] : item.isStartAuto[_cross];
        // Without room, automatic margins yield nothing and the item overflows to the right or
        // bottom, also when the axis is reversed.
        if (free <= 0) before = _isReversed[_cross] ? free : 0;
        else before = isBefore ? free / (item.isStartAuto[_cross] + item.isEndAuto[_cross]) : 0;
      }
      item.position[_cross] = line.position + StartMargin(item, _cross) + before;
    }
  }

  void PlaceItem(Item& item) const {
    auto inset = Edges::Resolved(item.style->inset, _percentWidth, _percentHeight);
    for (int axis : {0, 1}) {
      // Mirrors within the content box: with 100 inside, a size of 30 at 10 moves to 60.
      if (_isReversed[axis]) item.position[axis] = _inner[axis] - item.position[axis] - item.size[axis];
      // Insets shift the item after everything is laid out, so its siblings don't notice. If both
      // sides are set, left and top win.
      item.position[axis] += _edges.start[axis] + Or(inset.start[axis], -Or(inset.end[axis], 0));
    }
    Place(item, _percentWidth, _percentHeight);
  }
  static void Place(const Item& item, float percentWidth, float percentHeight) {
    item.node->Place(
        {item.position[0], item.position[1], item.size[0], item.size[1]},
        item.node->MakeSpace(item.size[0], item.size[1], item.isHeightDefinite, percentWidth, percentHeight));
  }

  struct Frame {  // an axis of the padding box, as an absolute child sees it
    float whole, contentStart, contentSize;
    float start, end;      // the insets
    float available = 0;  // for the border box between them
    bool IsHeld() const { return IsSet(start) && IsSet(end); }
  };

  // Section 4.1
  void PlaceAbsolute(FlexNode& child) const {
    auto border = Edges::Border(_style);
    // The padding box, to which the insets and percentages of an absolute child refer.
    const float whole[2] = {_inner[0] + _edges.Sum(0) - border.Sum(0), _inner[1] + _edges.Sum(1) - border.Sum(1)};
    const auto inset = Edges::Resolved(child._style->inset, whole[0], whole[1]);
    Item item(child, _style, whole[0], whole[1]);
    Frame frames[2];
    for (int axis : {0, 1}) {
      auto& frame = frames[axis] = {whole[axis], _edges.start[axis] - border.start[axis], _inner[axis],
                                    inset.start[axis], inset.end[axis]};
      float room = IsSet(frame.start) || IsSet(frame.end) ? frame.whole - Or(frame.start, 0) - Or(frame.end, 0)
                                                          : RoomWithoutInsets(ShareBefore(item, axis), frame);
      frame.available = std::max(room, 0.f) - item.margin.Sum(axis);
      auto align = axis == 0 ? Align::Stretch : item.style->alignSelf;
      // Two insets give an unset size: 10 and 20 in 200 leave 170 without margins. For the height,
      // an alignment of its own turns this off, and the content decides.
      bool isFilling = frame.IsHeld() && (align == Align::Auto || align == Align::Stretch);
      if (!IsSet(item.preferred[axis]) && isFilling) item.preferred[axis] = frame.available;
      // Clamped before the loop below, because the width may be measured from this height.
      if (IsSet(item.preferred[axis])) item.preferred[axis] = item.Clamped(axis, item.preferred[axis]);
    }
    item.isHeightDefinite = IsSet(item.preferred[1]);
    for (int axis : {0, 1}) {
      float size = item.preferred[axis];
      if (!IsSet(size)) {
        auto space = child.MakeSpace(axis == 0 ? Unset : item.size[0], item.preferred[1], true, whole[0], whole[1]);
        size = axis == 0 ? child.FitWidth(frames[0].available, space) : child.ContentHeight(space);
      }
      item.size[axis] = item.Clamped(axis, size);
      item.position[axis] = border.start[axis] + AbsolutePosition(item, axis, frames[axis]);
    }
    Place(item, whole[0], whole[1]);
  }

  float AbsolutePosition(const Item& item, int axis, const Frame& frame) const {
    if (!IsSet(frame.start)) {
      // Counted back from the far edge: with 200 in all, an inset of 20 and a size of 50 lead to
      // 130.
      if (IsSet(frame.end)) return frame.whole - frame.end - item.margin.end[axis] - item.size[axis];
      float free = frame.contentSize - item.Outer(axis);
      return frame.contentStart + item.margin.start[axis] + ShareBefore(item, axis) * free;
    }
    float position = frame.start + item.margin.start[axis], free = frame.available - item.size[axis];
    if (!IsSet(frame.end)) return position;
    if (item.isStartAuto[axis]) {
      if (!item.isEndAuto[axis]) return position + free;
      // Two automatic margins centre the box. If it is too wide, it keeps to its left inset,
      // whereas one that is too high sticks out evenly.
      return position + (free < 0 && axis == 0 ? 0 : free / 2);
    }
    if (item.isEndAuto[axis] || axis == 0 || item.style->alignSelf == Align::Auto) return position;
    // Aligned between its insets. What doesn't fit may reach over them as long as it stays in the parent.
    float offset = Offset(item.style->alignSelf, free);
    if (free >= 0) return position + offset;
    float last = std::max(frame.whole, frame.start + frame.available + item.margin.Sum(axis)) - frame.start;
    // Insets of 10 and 60 in 100 leave 30. A centred box of 60 would start at -5, but is held at
    // 0, the edge of the parent.
    return position + std::max(std::min(offset, last - item.Outer(axis)), std::min(-frame.start, 0.f));
  }

  // Without insets a box stands where it would as the only item: the share of the free space that lies before it.
  float ShareBefore(const Item& item, int axis) const {
    float share = 0;
    if (axis == _cross) share = Offset(item.align, 1);
    else if (_style.justifyContent == Justify::FlexEnd) share = 1;
    else if (_style.justifyContent == Justify::Center || _style.justifyContent > Justify::SpaceBetween) share = 0.5f;
    return _isReversed[axis] ? 1 - share : share;
  }
  static float RoomWithoutInsets(float share, const Frame& frame) {
    // How far the box can grow from where it stands. Centred, it grows both ways, so the nearer
    // edge counts twice: content from 10 to 70 in 100 has its centre at 40, which allows 80.
    if (share == 0) return frame.whole - frame.contentStart;
    if (share == 1) return frame.contentStart + frame.contentSize;
    float center = frame.contentStart + frame.contentSize / 2;
    return 2 * std::min(center, frame.whole - center);
  }

  FlexNode& _node;
  const LayoutStyle& _style;
  const Edges _edges;
  float _inner[2];                            // the content box; a size is unset while it is being measured
  const float _percentWidth, _percentHeight;  // what percentages of the items refer to
  const bool _isRow, _isMultiLine;
  const int _main, _cross;
  bool _isReversed[2];
  float _limit;  // how long a line may become
  std::vector<Item>& _items;
  std::vector<Line>& _lines;
};

float FlexNode::ContentWidth(Fit fit, const Space& space) {
  auto& known = _widths[static_cast<int>(fit)];
  // The height is compared only if the width depends on it, which spares measuring again for each
  // height tried.
  if (known && IsSame(known->space.percentWidth, space.percentWidth) &&
      (!_isWidthFromHeight || known->space == space)) {
    return known->value;
  }
  bool isWrapping = _style->flexWrap != Wrap::NoWrap;
  // Set before measuring, since the container may add to it what it learns from the children.
  _isWidthFromHeight = isWrapping && !IsRow(_style->flexDirection);
  float width = Container(*this, space).ContentWidth(fit);
  if (isWrapping && fit == Fit::Max) {
    width = std::max(width, ContentWidth(Fit::Min, space));
    // Needs a new container, because the first one's list is already filled with items.
    if (!IsRow(_style->flexDirection)) width = Container(*this, space).ColumnWidths(width);
  }
  known = Measured{space, width};
  return width;
}

float FlexNode::FitWidth(float available, const Space& space) {
  float width = ContentWidth(Fit::Max, space);
  // With a widest of 200 and a narrowest of 60, 300 available gives 200, 100 gives 100 and 40
  // gives 60.
  return width <= available ? width : std::max(available, ContentWidth(Fit::Min, space));
}

float FlexNode::ContentHeight(const Space& space) {
  for (auto& known : _heights) {
    if (known && known->space == space) return known->value;
  }
  float height = Container(*this, space).ContentHeight();
  // Keeps the two latest answers, the newest first.
  _heights = {Measured{space, height}, _heights[0]};
  return height;
}

void FlexNode::Place(const Rect& rect, const Space& space) {
  // Done even if the rest is skipped: children's rectangles are relative to this one, so a box
  // that merely moves needs no new arrangement inside.
  SetLayout(rect, true);
  if (!_isDirty && _placed == space) return;
  _placed = space;
  _isDirty = false;
  Container(*this, space).PlaceChildren();
}

}  // namespace Vaziza::Engine
