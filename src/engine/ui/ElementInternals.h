#pragma once
#include "engine/ui/ElementTransitions.h"
#include "engine/ui/Flexbox.h"
#include "engine/ui/Panel.h"
#include "engine/ui/StyleCascade.h"
#include "engine/ui/VisualElement.h"

// What the toolkit's own sources know of an element, and nobody else.
namespace Vaziza::Engine {

class InterfaceMesh;

// For whom an element's mesh is made.
struct MeshPurpose {
  Vector2 size;            // of the element, on whole pixels
  float pixelsPerUnit = 1;  // at which it is seen
  bool isUpright = true;   // straight edges need no smoothing
  friend bool operator==(const MeshPurpose&, const MeshPurpose&) = default;
};

struct ScheduledAction {
  VisualElement* element;  // none once it has ended
  std::function<void()> action;
  VisualElement::Timing timing;
  double left;     // seconds until it is due, while the element is on no panel
  double due = 0;  // while it is on one
};

struct ElementInternals {
  // What has to be resolved anew. The first four are inline values of a group.
  enum StyleChange : uint8_t {
    Layout = 1, Text = 2, Box = 4, Transform = 8,
    Inherited = 16,   // the parent's text style
    Match = 32,       // other rules may apply
    MatchBelow = 64,  // the same for all descendants
  };

  struct Node final : FlexNode {
    explicit Node(VisualElement& element) : element(element) {}
    Vector2 Measure(float width) override { return element.MeasureContent(width); }
    VisualElement& element;
  };

  // What few elements have.
  struct Rare {
    std::string tooltip;
    std::map<std::string, std::any, std::less<>> properties;
    std::vector<Ref<ScheduledAction>> schedule;
    ElementTransitions transitions;
  };

  explicit ElementInternals(VisualElement& element);

  static ElementInternals& Of(const VisualElement& element) { return *element._internals; }
  static ElementInternals& Of(FlexNode& node) { return Of(static_cast<Node&>(node).element); }
  static void Paint(VisualElement& element, InterfaceShapes& shapes) { element.Paint(shapes); }
  static bool HasMark(const VisualElement& element) { return element._mark; }  // of its own
  static void SetPseudoState(VisualElement& element, PseudoState state, bool set) {
    element.SetPseudoState(state, set);
  }

  Rare& GetRare() {
    if (!rare) rare = std::make_unique<Rare>();
    return *rare;
  }

  // --- Tree
  void Place(int index, Ref<VisualElement> child, VisualElement& parent);
  void Take(const Ref<VisualElement>& child, Panel* destination);
  void Move(VisualElement& child, int index);
  void JoinPanel(Panel& joined, Panel* origin);  // with all below, and the events about it
  void LeavePanel(Panel* destination);
  void UpdateEnabled();

  // --- Style
  void MarkStyle(uint8_t changes);
  void MarkStyle(StyleFeature feature);  // that the element has gained or lost
  void ApplyInline(const StyleDeclarations& declarations);
  void AddOwnStyle(Ref<const StyleDeclarations> declarations);
  void ResolveStyle();       // of this element, and first of its ancestors as far as it is due
  void ResolveStyleBelow();  // of this element and all below
  const StyleGroups& Resolved() {
    ResolveStyle();
    return style;
  }

  void ResolveOwnStyle();
  void ShowStyle(const StyleGroups& shown);
  void AdvanceTransitions(double now);
  uint8_t ApplySheets();

  // --- Looks
  void MarkMesh();     // has to be painted anew
  void MarkRepaint();  // is drawn differently, with the same mesh
  void MarkBounds();   // it or something inside lies elsewhere
  Transform2D ToParent() const;
  bool IsClipping() const;
  Rect ClipRect() const;

  VisualElement& element;
  Panel* panel = nullptr;
  Node node;

  StyleSubject subject;
  Ref<const SheetStyle> fromSheets;  // and from the parent; none before the first look
  StyleGroups target;      // with inline values
  StyleGroups style;       // that is shown: on the way there, while values change over time
  uint8_t styleChanges = Match;
  bool styleChangesBelow = false;
  bool isStyled = false;  // on a panel, which has been told
  bool isShown = false;   // since it came to its panel, so that changes can be seen
  bool isMeasured = false;

  Ref<InterfaceMesh> mesh;  // none if there is nothing to draw
  MeshPurpose meshPurpose;
  int glyphGeneration = 0;
  bool isMeshDirty = true, isClippingDisabled = false;
  bool isTooFull = false;  // what it paints itself is larger than it is: whoever clips cuts that, too
  mutable std::optional<Rect> boundingBox;

  Ref<const VisualTreeAsset> source;  // the template that it was cloned from
  std::unique_ptr<Rare> rare;
};

}  // namespace Vaziza::Engine
