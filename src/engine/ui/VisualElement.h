#pragma once
#include <any>

#include "engine/Plane.h"
#include "engine/ui/ElementClass.h"
#include "engine/ui/Event.h"
#include "engine/ui/InlineStyle.h"

// The nodes of the interface. Lengths are panel units, y goes down. Parents own their children; whoever else keeps an
// element holds a Ref. Everything here belongs to the main thread.
namespace Vaziza::Engine {

class InterfaceShapes;
class StyleSheet;
class VisualTreeAsset;
struct ElementInternals;

class Focusable : public CallbackEventHandler {
 public:
  virtual const ElementClass& Class() const = 0;

  bool IsFocusable() const { return _isFocusable; }
  void SetFocusable(bool focusable) { _isFocusable = focusable; }
  int TabIndex() const { return _tabIndex; }  // negative ones are left out by the Tab key
  void SetTabIndex(int index) { _tabIndex = index; }
  bool DelegatesFocus() const { return _delegatesFocus; }  // to the first element inside that can have it
  void SetDelegatesFocus(bool delegates) { _delegatesFocus = delegates; }

  virtual bool CanGrabFocus() const = 0;
  virtual void Focus() = 0;
  virtual void Blur() = 0;

 private:
  bool _isFocusable = false, _delegatesFocus = false;
  int _tabIndex = 0;
};

// The style that results from sheets, parents and inline values. What does not come from the layout is current at
// once, sizes are those of the last layout and not-a-number before the first.
class ResolvedStyle {
 public:
  explicit ResolvedStyle(const VisualElement& element) : _element(element) {}

  // Valid until something writes a style.
  const LayoutStyle& Layout() const;
  const TextStyle& Text() const;
  const BoxStyle& Box() const;
  const TransformStyle& Transform() const;

  float Width() const;
  float Height() const;
  float MinWidth() const;
  float MinHeight() const;
  float MaxWidth() const;  // infinite without a limit
  float MaxHeight() const;
  Sides<float> Margin() const;
  Sides<float> Padding() const;
  Vector3 Translate() const;
  float FontSize() const { return Text().fontSize.Value(); }

 private:
  Vector2 ParentSize() const;
  Sides<float> InPixels(const Sides<Length>& sides) const;

  const VisualElement& _element;
};

enum class PseudoState : uint8_t { Hover = 1, Active = 2, Checked = 4, Focus = 8, Disabled = 16, Root = 32 };

class VisualElement : public Focusable {
  ELEMENT(VisualElement)

 public:
  static constexpr std::string_view DisabledUssClassName = "disabled";

  // Constructors add physical children and classes, nothing else: containers and names are not known yet.
  VisualElement();
  ~VisualElement() override;
  Ref<VisualElement> Share() { return std::static_pointer_cast<VisualElement>(shared_from_this()); }

  const std::string& Name() const { return _name; }
  void SetName(std::string name);
  const std::string& Tooltip() const;
  void SetTooltip(std::string tooltip);
  virtual std::string ToString() const;  // "Label title"

  // --- Children. An element may hand those that it is given to one inside it, its content container. They count as its
  // own here, and Parent leads back to it.

  virtual VisualElement& ContentContainer() { return *this; }
  VisualElement* Parent() const { return _parent; }
  std::span<const Ref<VisualElement>> Children() const;
  int ChildCount() const { return static_cast<int>(Children().size()); }
  const Ref<VisualElement>& ElementAt(int index) const;  // throws if there is none
  int IndexOf(const VisualElement* child) const;        // -1 for others

  // An element that has a parent moves. Removing one neither disposes nor changes it.
  void Add(Ref<VisualElement> child);
  void Insert(int index, Ref<VisualElement> child);
  void Remove(const Ref<VisualElement>& child);  // throws if it is none
  void RemoveAt(int index);
  void Clear();
  void RemoveFromHierarchy();
  void BringToFront();
  void SendToBack();
  void PlaceBehind(VisualElement& sibling);
  void PlaceInFront(VisualElement& sibling);
  void Sort(const std::function<int(VisualElement&, VisualElement&)>& compare);  // stable

  // --- The tree as it is drawn, an element's own parts included: styles, layout and events follow it.

  VisualElement* PhysicalParent() const { return _physicalParent; }
  std::span<const Ref<VisualElement>> PhysicalChildren() const { return _children; }
  void AddPhysical(Ref<VisualElement> child) { InsertPhysical(static_cast<int>(_children.size()), std::move(child)); }
  void InsertPhysical(int index, Ref<VisualElement> child);

  bool Contains(const VisualElement* other) const;  // this element counts
  bool IsChildOf(const VisualElement* ancestor) const;  // this element does not count
  VisualElement* FindCommonAncestor(const VisualElement* other) const;
  template <class T>
  T* GetFirstAncestor() const {
    for (auto* element = _physicalParent; element; element = element->_physicalParent) {
      if (auto* found = dynamic_cast<T*>(element)) return found;
    }
    return nullptr;
  }

  // --- Look-up among the descendants, parents before children; an empty name or class fits all.

  template <class T = VisualElement>
  Ref<T> Q(std::string_view name = {}, std::string_view className = {}) const {
    for (auto& child : Children()) {
      if ((name.empty() || child->_name == name) && (className.empty() || child->ClassListContains(className))) {
        if (auto found = std::dynamic_pointer_cast<T>(child)) return found;
      }
      if (auto found = child->template Q<T>(name, className)) return found;
    }
    return nullptr;
  }
  // This element first. The action may change the tree: it works on the children as they were.
  void ForEachInHierarchy(const std::function<void(VisualElement&)>& action);

  // --- Classes, states, sheets

  void AddToClassList(std::string_view name);
  void RemoveFromClassList(std::string_view name);
  void ToggleInClassList(std::string_view name) { EnableInClassList(name, !ClassListContains(name)); }
  void EnableInClassList(std::string_view name, bool enable);
  bool ClassListContains(std::string_view name) const;
  void ClearClassList();
  std::span<const std::string> GetClasses() const { return _classes; }

  bool HasPseudoState(PseudoState state) const { return _pseudoStates & static_cast<int>(state); }
  void SetCheckedPseudoState(bool checked) { SetPseudoState(PseudoState::Checked, checked); }
  void SetActivePseudoState(bool active) { SetPseudoState(PseudoState::Active, active); }

  std::span<const Ref<StyleSheet>> StyleSheets() const;
  void AddStyleSheet(Ref<StyleSheet> sheet);  // once
  void RemoveStyleSheet(const Ref<StyleSheet>& sheet);

  // --- Style

  InlineStyle& Style() { return _style; }
  const InlineStyle& Style() const { return _style; }
  Engine::ResolvedStyle ResolvedStyle() const { return Engine::ResolvedStyle(*this); }
  // A property that sheets name "--anything", as float, int, bool, std::string or Color. The type's default without it.
  template <class T>
  T GetCustomProperty(std::string_view name) const;

  bool IsDisplayed() const;       // by its inline style alone
  void SetDisplay(bool display);  // writes only what changes
  bool IsHierarchyDisplayed() const;  // with all above it, as of the last styling
  bool IsVisible() const;
  void SetVisible(bool visible);
  bool EnabledSelf() const { return _isEnabled; }
  bool EnabledInHierarchy() const { return _isEnabledInHierarchy; }
  void SetEnabled(bool enabled);

  // --- Places, as of the last layout; not-a-number before the first

  Rect Layout() const;           // in the parent
  Rect ContentRect() const;      // of what the padding leaves, in this element
  Rect LocalBound() const;       // in the parent, transformed
  Rect WorldBound() const;       // on the panel, transformed
  Rect BoundingBox() const;      // in this element, with all descendants that are not clipped
  Transform2D ToPanel() const;
  Matrix4x4 WorldTransform() const;
  Vector2 LocalToWorld(Vector2 point) const { return ToPanel()(point); }
  Rect LocalToWorld(const Rect& rect) const;
  Vector2 WorldToLocal(Vector2 point) const;  // not-a-number if the transform flattens the element
  Rect WorldToLocal(const Rect& rect) const;
  Vector2 ChangeCoordinatesTo(const VisualElement& other, Vector2 point) const {
    return other.WorldToLocal(LocalToWorld(point));
  }

  // The size that this element would have by itself, now: as wide as its content, or as its parent if asked. May be
  // called at any time; the next layout pass puts the element back in its place.
  Vector2 CalculateSize(bool considerParentWidth = false);
  std::optional<Vector2Int> GetPixelSize() const;

  // --- Pointers

  PickingMode Picking() const { return _pickingMode; }  // concerns this element, not those inside
  void SetPicking(PickingMode mode) { _pickingMode = mode; }
  virtual bool ContainsPoint(Vector2 local) const;
  virtual bool Overlaps(const Rect& local) const;
  // All events of a captured pointer go to this element, wherever they happen.
  void CapturePointer(int pointerId);
  void ReleasePointer(int pointerId);
  bool HasPointerCapture(int pointerId) const;

  // --- Focus and events

  bool CanGrabFocus() const override;
  void Focus() override;
  void Blur() override;
  bool HasFocus(bool includeChildren = true) const;
  void SendEvent(EventBase& event) override;
  void ForgetCallbacks() override;

  // --- Panel, time, painting

  Ref<Panel> GetPanel() const;  // none while the tree is on none
  float ScaledPixelsPerPoint() const;

  struct Timing {  // in seconds
    double delay = 0;
    double every = -1;                // repeats; 0: at every pass
    std::function<bool()> until = {};  // ends the repetition
  };
  // Runs the action in the panel's next pass, or later. Time does not pass for it while the element is on no panel. It
  // ends with the element or with the connection: Keep that where the element is meant.
  Connection Schedule(std::function<void()> action, Timing timing);
  Connection Schedule(std::function<void()> action) { return Schedule(std::move(action), Timing()); }

  void MarkDirtyRepaint();  // what this element paints has changed, but not its size
  void SetClippingDisabled(bool disabled);  // whatever its overflow style says

  // Whose it is, as the nearest element up the physical tree says; null: the program's. The interface of a world stands
  // in the program's panel, and its scripts reach nothing but their own.
  void SetMark(const void* owner) { _mark = owner; }
  const void* Mark() const;

  // Anything that code wants to keep with an element.
  const std::any* GetUserProperty(std::string_view key) const;
  void SetUserProperty(std::string_view key, std::any value);  // empty: removes it

  const Ref<const VisualTreeAsset>& VisualTreeAssetSource() const;  // the template that it was cloned from

 protected:
  template <class T, class... A>
  friend Ref<T> Make(A&&...);
  virtual void OnCreated() {}  // the object is complete; see Make

  // Adds what is special about an element's looks. It comes over background and border and below the children.
  virtual void Paint(InterfaceShapes&) {}

  // Elements with content of their own, such as text, measure it for a width that may be infinite.
  void SetMeasured(bool isMeasured);
  void MarkMeasureDirty();
  virtual Vector2 MeasureContent(float /*width*/) { return {}; }

  // The resolved style has changed, inherited values included. Called in the middle of a pass, before any event about
  // it: no place to change elements.
  virtual void OnStyleResolved() {}

 private:
  friend struct ElementInternals;
  friend class InlineStyle;
  friend class Engine::ResolvedStyle;
  void SetPseudoState(PseudoState state, bool set);
  int IndexOfPhysical(const VisualElement& child) const;
  void PlaceBeside(VisualElement& sibling, int offset);
  static VisualElement* FirstFocusable(VisualElement& element);

  std::string _name;
  std::vector<std::string> _classes;
  VisualElement* _parent = nullptr;
  VisualElement* _physicalParent = nullptr;
  const void* _mark = nullptr;
  std::vector<Ref<VisualElement>> _children;
  InlineStyle _style{*this};
  PickingMode _pickingMode = PickingMode::Position;
  uint8_t _pseudoStates = 0;
  bool _isEnabled = true, _isEnabledInHierarchy = true;
  std::unique_ptr<ElementInternals> _internals;
};

// Makes an element and then does what needs its final class; never make one in another way.
template <class T, class... A>
Ref<T> Make(A&&... arguments) {
  auto element = std::make_shared<T>(std::forward<A>(arguments)...);
  static_cast<VisualElement&>(*element).OnCreated();
  return element;
}

template <>
float VisualElement::GetCustomProperty(std::string_view name) const;
template <>
int VisualElement::GetCustomProperty(std::string_view name) const;
template <>
bool VisualElement::GetCustomProperty(std::string_view name) const;
template <>
std::string VisualElement::GetCustomProperty(std::string_view name) const;
template <>
Color VisualElement::GetCustomProperty(std::string_view name) const;

}  // namespace Vaziza::Engine
