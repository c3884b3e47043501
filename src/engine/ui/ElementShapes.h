#pragma once
#include "engine/ui/ElementInternals.h"
#include "engine/ui/InterfaceAssets.h"

namespace Vaziza::Engine {

// Where a picture shows: a box with corners that may be round.
struct PictureFrame {
  Rect rect;
  CornerRadii radii;
  Rect seen;        // without what a border on top hides
  float inset = 0;  // by which it ends before the border's outer edge
  InterfaceShapes::Clip Clip() const;
};

// A picture that lies at its place, as far as its frame reaches. Smooth edges don't meet those of others.
void AddPicture(InterfaceShapes& shapes, const PictureFrame& frame, const Rect& place, const Rect& uv, Color tint,
                bool isSmooth);

// Background, picture and border as the style says. What the element paints itself is not in it.
void AddStyledBox(InterfaceShapes& shapes, const ElementInternals& element, const MeshPurpose& purpose,
                  InterfaceAssets& assets);
CornerRadii RadiiOf(const BoxStyle& style, Vector2 size);
CornerRadii RadiiWithin(const BoxStyle& style, Vector2 size, const Rect& part);  // of a part, around the same middles

}  // namespace Vaziza::Engine
