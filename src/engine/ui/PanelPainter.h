#pragma once
#include "engine/ui/ElementInternals.h"
#include "engine/ui/InterfaceAssets.h"

namespace Vaziza::Engine {

// Draws a panel's elements. Each keeps its own mesh, in its own units, and only the places of elements are found out
// for every drawing: so moving and fading cost no new mesh.
//
// What the layout gives comes to lie on whole pixels, edge by edge, so that neighbours meet. Translations are rounded
// on their own: what scrolls keeps its shape.
//
// What strangers show, all that has a mark, gets a share of each frame. The rest of it is left out.
class PanelPainter {
 public:
  explicit PanelPainter(InterfaceAssets& assets) : _assets(assets) {}
  // False: something was left out, and may come next time.
  bool Draw(VisualElement& root, Vector2 size, float scale, DrawingShare& strangers);

 private:
  struct Place {
    Transform2D toTarget;      // units from the top left of what is drawn into
    Vector2 layoutOrigin;      // what the layout alone has added up to
    bool isUpright = true;     // only moved or mirrored so far
    float opacity = 1;
    Rect visible;              // what clips leave, at most
    bool isOfStrangers = false;
  };
  struct Group {  // a subtree that fades as a whole
    Ref<RenderTexture> texture;
    Ref<InterfaceMesh> mesh;  // that shows it
    bool isOfStrangers;
    int lastDrawing = 0;
  };

  Place PlaceOf(const ElementInternals& element, const Place& parent) const;
  Transform2D OnPixels(const Place& place) const;
  void UpdateMesh(ElementInternals& element, const Place& place);
  void Draw(ElementInternals& element, const Place& parent);
  void DrawContent(ElementInternals& element, const Place& place);
  bool DrawAsGroup(ElementInternals& element, const Place& place, const Rect& bounds);  // false: there is no room for it
  // Whether parts of a subtree lie on each other: then they show through each other unless they fade as one.
  bool Overlaps(ElementInternals& element, const Place& place, std::vector<Rect>& drawn);
  Group* FindGroup(Vector2Int pixels, bool isOfStrangers);
  bool MayDraw(const Place& place, size_t triangles, const Rect& bounds, double letters = 0);  // so much within these
  bool MayDraw(const Place& place, const InterfaceMesh& mesh, const Transform2D& toTarget);

  InterfaceAssets& _assets;
  std::vector<std::unique_ptr<InterfaceRenderer>> _renderers;  // one for each group within a group
  size_t _depth = 0;
  std::vector<std::unique_ptr<Group>> _groups;
  float _scale = 1;
  double _pixels = 0;  // of the panel
  DrawingShare* _strangers = nullptr;
  int _drawing = 0;
  bool _isWhole = true;
};

}  // namespace Vaziza::Engine
