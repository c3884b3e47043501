/*
 * Uploads interface shapes into buffers and paints them part by part, as triangles or as boxes
 * described by uniforms. Begin sets the transforms and the bottom of the clip stack; it has to
 * come before PushClip and Draw, as both read the top of that stack. Draw collects in _shapes the
 * clips that cut the mesh and hands its parts to DrawPart, which picks a program by keywords,
 * fills in the uniforms and issues the draw call. Upright clips with sharp corners only narrow the
 * scissor, the others are tested in the shader.
 */
#include "engine/graphics/InterfaceRenderer.h"

#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/GraphicsLibrary.h"

namespace Vaziza::Engine {

namespace {

constexpr int MaxShapes = 8;  // as in the shader; of more that cut one mesh the innermost count

// True for scaling, mirroring and quarter turns. The comparison is exact, so the slightest other
// rotation counts as turned.
bool KeepsBoxesUpright(const Transform2D& t) { return (t.x.y == 0 && t.y.x == 0) || (t.x.x == 0 && t.y.y == 0); }

// The rows of a filled box, in pixels, that it covers from side to side: those between its corners. None if its sides
// lie between pixels.
Rect FullRows(const auto& box, const Transform2D& toDisplay) {
  if (box.isBorder || !KeepsBoxesUpright(toDisplay)) return {};
  Rect place = BoundsOf(box.rect, toDisplay);
  for (float edge : {place.x, place.y, place.Max().x, place.Max().y}) {
    // Within a hundredth of a pixel an edge counts as whole, so rounding errors of the transform
    // don't rule a box out.
    if (std::abs(edge - std::round(edge)) > 0.01f) return {};
  }
  const CornerRadii& r = box.radii;
  const float radius = std::max({r.topLeft, r.topRight, r.bottomRight, r.bottomLeft});
  // The larger scale and the rounding up keep every row with a part of a corner out. A radius of 6
  // at a scale of 1.5 takes 9 pixels off both ends: of a box 60 pixels high 42 rows are left.
  const float corner = std::ceil(radius * std::max(Length(toDisplay.x), Length(toDisplay.y)));
  const float bottom = std::round(place.y) + corner, top = std::round(place.Max().y) - corner;
  if (top <= bottom) return {};
  return Rect::FromMinMax({std::round(place.x), bottom}, {std::round(place.Max().x), top});
}

}  // namespace

Ref<InterfaceMesh> InterfaceMesh::Create(const InterfaceShapes& shapes) {
  auto mesh = Share(new InterfaceMesh);
  mesh->Set(shapes);
  return mesh;
}

InterfaceMesh::InterfaceMesh() {
  glGenVertexArrays(1, &_array);
  glGenBuffers(1, &_vertexBuffer);
  glGenBuffers(1, &_indexBuffer);
  // Has to be bound before the rest: it records the index buffer and the attribute pointers.
  // Later, binding it alone brings both back, which Set and DrawPart rely on.
  glBindVertexArray(_array);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _indexBuffer);
  glBindBuffer(GL_ARRAY_BUFFER, _vertexBuffer);
  auto attribute = [](VertexAttribute name, int components, GLenum type, size_t offset) {
    auto index = static_cast<GLuint>(name);
    glEnableVertexAttribArray(index);
    // GL_TRUE turns the colour bytes 0 to 255 into 0 to 1; it has no effect on floats.
    glVertexAttribPointer(index, components, type, GL_TRUE, sizeof(InterfaceVertex), reinterpret_cast<void*>(offset));
  };
  attribute(VertexAttribute::Position, 2, GL_FLOAT, offsetof(InterfaceVertex, position));
  attribute(VertexAttribute::Uv, 2, GL_FLOAT, offsetof(InterfaceVertex, uv));
  attribute(VertexAttribute::Color, 4, GL_UNSIGNED_BYTE, offsetof(InterfaceVertex, color));
}

InterfaceMesh::~InterfaceMesh() {
  if (!IsDeviceOpen()) return;
  glDeleteVertexArrays(1, &_array);
  glDeleteBuffers(1, &_vertexBuffer);
  glDeleteBuffers(1, &_indexBuffer);
}

void InterfaceMesh::Set(const InterfaceShapes& shapes) {
  _parts = shapes._parts;
  _letters = shapes._letters;
  glBindVertexArray(_array);
  glBindBuffer(GL_ARRAY_BUFFER, _vertexBuffer);
  const auto vertices = std::as_bytes(std::span(shapes._vertices)), indices = std::as_bytes(std::span(shapes._indices));
  glBufferData(GL_ARRAY_BUFFER, vertices.size(), vertices.data(), GL_STATIC_DRAW);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, indices.size(), indices.data(), GL_STATIC_DRAW);
  // Starts without a value, so that the origin isn't drawn into the bounds of shapes that lie
  // elsewhere. Boxes have no vertices and are added by their rectangles.
  std::optional<Rect> bounds;
  auto include = [&](const Rect& rect) { bounds = bounds ? Union(*bounds, rect) : rect; };
  for (auto& vertex : shapes._vertices) include({vertex.position.x, vertex.position.y, 0, 0});
  for (auto& part : _parts) {
    if (part.box) include(part.box->rect);
  }
  _bounds = bounds.value_or(Rect{});
}

size_t InterfaceMesh::TriangleCount() const {
  size_t count = 0;
  for (auto& part : _parts) count += part.box ? 2 : part.indexCount / 3;
  return count;
}

// Areas are summed, not merged: two letters of 10 by 10 on the same spot within the part give 200.
double InterfaceMesh::LettersWithin(const Rect& part) const {
  double area = 0;
  for (auto& letter : _letters) {
    const Rect seen = Intersection(letter, part);
    if (!seen.IsEmpty()) area += double(seen.width) * seen.height;
  }
  return area;
}

InterfaceRenderer::InterfaceRenderer() : _shader(Shader::Find("Interface")) {
  // Corners by their signs, y down. The frame has four for each side, from the left one clockwise: two outside, two
  // inside (z is 1); their uv tells the side.
  std::vector<MeshVertex> vertices{{{-1, -1, 0}, {}}, {{1, -1, 0}, {}}, {{1, 1, 0}, {}}, {{-1, 1, 0}, {}}};
  std::vector<uint16_t> indices{0, 1, 2, 0, 2, 3};
  // The first corner comes again at the end, so that each side runs from one entry to the next:
  // side 0 from {-1, 1} to {-1, -1}, the left edge.
  const Vector2 corners[] = {{-1, 1}, {-1, -1}, {1, -1}, {1, 1}, {-1, 1}};
  for (int side = 0; side < 4; ++side) {
    Vector2 a = corners[side], b = corners[side + 1], uv{static_cast<float>(side), 0};
    auto first = static_cast<uint16_t>(vertices.size());
    for (Vector3 corner : {Vector3{a.x, a.y, 0}, {b.x, b.y, 0}, {b.x, b.y, 1}, {a.x, a.y, 1}}) {
      vertices.push_back({corner, uv});
    }
    // The frame's indices follow the six of the square, and DrawPart counts on that order. Side 0
    // starts at vertex 4 and adds 4, 5, 6, 4, 6, 7.
    for (int i : {0, 1, 2, 0, 2, 3}) indices.push_back(static_cast<uint16_t>(first + i));
  }
  _boxes = Mesh::Create(vertices, indices);
}

void InterfaceRenderer::Begin(float pixelsPerUnit) {
  auto target = GraphicsDevice::Current().TargetSize();
  Vector2 size{static_cast<float>(target.x), static_cast<float>(target.y)};
  // From units with y down to pixels with y up: at 2 pixels per unit and a target 600 high, the
  // point (10, 20) lands on (20, 560).
  _toDisplay = {{pixelsPerUnit, 0}, {0, -pixelsPerUnit}, {0, size.y}};
  // From pixels to clip space, -1 to 1: in a target 800 wide, x = 400 gives 0.
  _toTarget = {{2 / size.x, 0}, {0, 2 / size.y}, {-1, -1}};
  // The bottom entry spans the whole target and must outlast all pops, as Draw reads the last
  // entry without a test. Clips left over from before are dropped.
  _clips.assign(1, {Rect{0, 0, size.x, size.y}, {}});
}

bool InterfaceRenderer::Shape::Covers(Vector2 pixel) const {
  Vector2 p = fromDisplay(pixel);
  float radius = p.y < 0 ? (p.x < 0 ? radii.topLeft : radii.topRight)
                         : (p.x < 0 ? radii.bottomLeft : radii.bottomRight);
  // Measured from the centre of the corner's arc. With a half size of {50, 20} and a radius of 10,
  // the pixel at (49, 0) gives {9, -10} and is covered, as 9 is within reach; (49, 19) gives {9,
  // 9}, whose length of 12.7 is not.
  Vector2 q{std::abs(p.x) - halfSize.x + radius, std::abs(p.y) - halfSize.y + radius};
  // What ends where the clip does, as rows of a list do, fades by itself.
  const float reach = radius + 0.01f;
  const bool isInCorner = radius > 0 && q.x > 0 && q.y > 0;
  return isInCorner ? Length(q) <= reach : std::max(q.x, q.y) <= reach;
}

InterfaceRenderer::Shape InterfaceRenderer::ShapeOf(const Rect& rect, const CornerRadii& radii,
                                                    const Transform2D& toDisplay, const Transform2D& fromDisplay) {
  const CornerRadii r = radii.Within(rect);
  // Root of the determinant, the even scale that keeps the area: scales of 1 and 4 give 2. The
  // sign goes, since _toDisplay mirrors y.
  const float scale = std::sqrt(std::abs(toDisplay.x.x * toDisplay.y.y - toDisplay.x.y * toDisplay.y.x));
  // Read from the right: pixels go back to the units of the rectangle, its centre moves to the
  // origin, and the scale brings them to pixel size. Half size and radii take the same scale, or
  // Covers would compare unlike lengths.
  return {Transform2D::Scale({scale, scale}) * Transform2D::Translate(-rect.Center()) * fromDisplay,
          rect.Size() * (scale / 2),
          {r.topLeft * scale, r.topRight * scale, r.bottomRight * scale, r.bottomLeft * scale}};
}

void InterfaceRenderer::PushClip(const Rect& rect, const Transform2D& toPanel, const CornerRadii& radii) {
  // The scissor is inherited, so the last entry holds the intersection of all of them. Shapes are
  // not: FindShapes walks the stack for those.
  Clip clip{_clips.back().scissor, {}};
  const Transform2D toDisplay = _toDisplay * toPanel;
  const auto fromDisplay = toDisplay.Inverse();
  // A transform without an inverse flattens the box to nothing, so the scissor becomes empty. The
  // entry is pushed all the same, to keep PopClip in step.
  if (!fromDisplay || rect.IsEmpty()) {
    clip.scissor = {};
  } else if (radii == CornerRadii{} && KeepsBoxesUpright(toDisplay)) {
    // Edges are rounded rather than the size, so clips that share an edge meet without gap or
    // overlap: 10.4 becomes 10 for both.
    Rect box = BoundsOf(rect, toDisplay);
    clip.scissor = Intersection(clip.scissor, Rect::FromMinMax({std::round(box.x), std::round(box.y)},
                                                               {std::round(box.Max().x), std::round(box.Max().y)}));
  } else {
    clip.shape = ShapeOf(rect, radii, toDisplay, *fromDisplay);
  }
  _clips.push_back(clip);
}

void InterfaceRenderer::SetBox(const ShaderProgram& program, const InterfaceShapes::Box& box,
                               const Transform2D& toDisplay) {
  static const PropertyId middle("_Box"), scales("_Scale"), radii("_Radii"), colors("_Colors"), uv("_Uv"),
      widths("_Widths"), inset("_Inset");
  const Vector2 center = box.rect.Center(), scale{Length(toDisplay.x), Length(toDisplay.y)};
  const CornerRadii& r = box.radii;
  // Radii and inset have one value for both directions and take the geometric mean, 4 for scales
  // of 2 and 8. Widths take the scale across their own side.
  const float mean = std::sqrt(scale.x * scale.y);
  glUniform4f(program.Location(middle), center.x, center.y, box.rect.width / 2, box.rect.height / 2);
  glUniform2f(program.Location(scales), scale.x, scale.y);
  glUniform4f(program.Location(radii), r.topLeft * mean, r.topRight * mean, r.bottomRight * mean, r.bottomLeft * mean);
  // Reads 16 floats from here on, so the four colours have to lie in a row without gaps, left
  // first.
  glUniform4fv(program.Location(colors), 4, &box.colors.left.r);
  glUniform1f(program.Location(inset), box.inset * mean);
  glUniform4f(program.Location(uv), box.uv.x, box.uv.y, box.uv.width, box.uv.height);
  glUniform4f(program.Location(widths), box.widths.left * scale.x, box.widths.top * scale.y, box.widths.right * scale.x,
              box.widths.bottom * scale.y);
}

void InterfaceRenderer::SetShapes(const ShaderProgram& program) {
  static const PropertyId countId("_ClipCount"), clipsId("_Clips"), sizesId("_ClipSizes"), radiiId("_ClipRadii");
  std::array<Transform2D, MaxShapes> transforms;
  std::array<Vector2, MaxShapes> sizes;
  std::array<CornerRadii, MaxShapes> radii;
  // FindShapes stops at eight, but Draw may put the clip of a part in front. Of nine the last one,
  // the outermost, is then left out.
  const size_t count = std::min<size_t>(_shapes.size(), MaxShapes);
  for (size_t i = 0; i < count; ++i) {
    transforms[i] = _shapes[i]->fromDisplay;
    sizes[i] = _shapes[i]->halfSize;
    radii[i] = _shapes[i]->radii;
  }
  const auto length = static_cast<GLsizei>(count);
  glUniform1i(program.Location(countId), length);
  // The arrays are read as packed floats: six for a transform, two for a size, four for the radii.
  // Another field in one of these types would shift all that follows it.
  glUniformMatrix3x2fv(program.Location(clipsId), length, GL_FALSE, &transforms[0].x.x);
  glUniform2fv(program.Location(sizesId), length, &sizes[0].x);
  glUniform4fv(program.Location(radiiId), length, &radii[0].topLeft);
}

// Most meshes lie wholly inside the clips around them: then the pixels need no test.
void InterfaceRenderer::FindShapes(const Rect& bounds, const Transform2D& toDisplay) {
  _shapes.clear();
  const Vector2 min = bounds.Min(), max = bounds.Max();
  // A rounded box is convex: if it covers all four corners, it covers everything between them,
  // however the mesh is turned.
  const Vector2 corners[] = {toDisplay(min), toDisplay({max.x, min.y}), toDisplay(max), toDisplay({min.x, max.y})};
  // From the innermost clip outwards, so that the limit drops outer ones. The pointers hold only
  // until _clips changes.
  for (size_t i = _clips.size(); i-- > 0 && _shapes.size() < MaxShapes;) {
    auto& shape = _clips[i].shape;
    if (shape && !std::ranges::all_of(corners, [&](Vector2 p) { return shape->Covers(p); })) {
      _shapes.push_back(&*shape);
    }
  }
}

void InterfaceRenderer::DrawPart(const Sight& sight, const InterfaceShapes::Part& part, const Rect& scissor,
                                 bool isInside) {
  if (scissor.IsEmpty()) return;
  // Each combination is a program of its own. A textured box cut by two shapes gets TEXTURED,
  // CLIPPED, NESTED and BOX; with one shape NESTED is missing.
  uint32_t keywords = (part.texture ? _shader->KeywordBit("TEXTURED") : 0) |
                      (_shapes.empty() ? 0 : _shader->KeywordBit("CLIPPED")) |
                      (_shapes.size() > 1 ? _shader->KeywordBit("NESTED") : 0);
  if (part.box) keywords |= _shader->KeywordBit(part.box->isBorder ? "BORDER" : "BOX");
  if (isInside) keywords |= _shader->KeywordBit("INSIDE");
  auto& program = _shader->Program(keywords);
  GraphicsDevice::Current().Use(*_shader, program);
  // The software renderer then leaves out what lies below, too.
  const bool isOpaque = part.box ? isInside && !part.texture && part.box->colors.left.a >= 1 : part.isOpaque;
  // Without blending the old pixel is lost, so nothing may shine through: neither the tint nor a
  // clip with its smooth edges. Boxes qualify only in their full rows, since pixels at their edges
  // may be covered in part.
  if (isOpaque && sight.tint.a >= 1 && _shapes.empty()) glDisable(GL_BLEND);
  else glEnable(GL_BLEND);
  glEnable(GL_SCISSOR_TEST);
  glScissor(static_cast<GLint>(scissor.x), static_cast<GLint>(scissor.y), static_cast<GLsizei>(scissor.width),
            static_cast<GLsizei>(scissor.height));

  static const PropertyId transformId("_Transform"), tintId("_Tint"), textureId("_Texture");
  const Transform2D toTarget = _toTarget * sight.toDisplay;
  glUniformMatrix3x2fv(program.Location(transformId), 1, GL_FALSE, &toTarget.x.x);
  glUniform4f(program.Location(tintId), sight.tint.r, sight.tint.g, sight.tint.b, sight.tint.a);
  if (part.texture) {
    auto texture = std::ranges::find(program.uniforms, textureId, &ShaderProgram::Uniform::id);
    glActiveTexture(GL_TEXTURE0 + texture->unit);
    glBindTexture(GL_TEXTURE_2D, part.texture->_id);
    glUniform1f(texture->premultiplied, part.texture->IsPremultiplied());
  }
  if (!_shapes.empty()) SetShapes(program);
  if (part.box) {
    SetBox(program, *part.box, sight.toDisplay);
    glBindVertexArray(_boxes->_array);
    const bool isBorder = part.box->isBorder;
    // The offset is in bytes: a border skips the six indices of the square, 12 bytes, and draws
    // the 24 of the frame.
    glDrawElements(GL_TRIANGLES, isBorder ? 24 : 6, GL_UNSIGNED_SHORT,
                   reinterpret_cast<void*>((isBorder ? 6 : 0) * sizeof(uint16_t)));
  } else {
    // The indices already count from the first vertex of the whole mesh, so only their start
    // differs from part to part: index 6 is at byte 24.
    glBindVertexArray(sight.mesh._array);
    glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(part.indexCount), GL_UNSIGNED_INT,
                   reinterpret_cast<void*>(part.firstIndex * sizeof(uint32_t)));
  }
}

void InterfaceRenderer::Draw(const InterfaceMesh& mesh, const Transform2D& toPanel, Color tint) {
  const Sight sight{mesh, _toDisplay * toPanel, tint};
  const Transform2D& toDisplay = sight.toDisplay;
  const Rect& scissor = _clips.back().scissor;
  // Leaves early, before any clip is looked at. Rehearse therefore needs an alpha above zero.
  if (tint.a <= 0 || !BoundsOf(mesh._bounds, toDisplay).Overlaps(scissor)) return;
  // Once for the whole mesh, by its overall bounds: a clip that cuts one part is tested for all of
  // them.
  FindShapes(mesh._bounds, toDisplay);
  for (auto& part : mesh._parts) {
    if (part.clip) {
      const auto fromDisplay = toDisplay.Inverse();
      if (!fromDisplay) continue;
      const Shape shape = ShapeOf(part.clip->rect, part.clip->radii, toDisplay, *fromDisplay);
      // In front, as the innermost. The pointer is to a local, so it has to go again before this
      // turn of the loop ends.
      _shapes.insert(_shapes.begin(), &shape);
      DrawPart(sight, part, scissor, false);
      _shapes.erase(_shapes.begin());
      continue;
    }
    // Looking for the edges is most of the work of a large box, and only a few of its rows have any.
    constexpr float worthwhile = 32;
    // Triangles, borders and turned boxes get no rows and are drawn in one piece below.
    const Rect rows = part.box ? FullRows(*part.box, toDisplay) : Rect{};
    if (rows.height < worthwhile) {
      DrawPart(sight, part, scissor, false);
      continue;
    }
    // Clamped, so that the strips never leave the scissor. With rows from 110 to 390 and a scissor
    // from 200 to 500, bottom is 200 and the strip below is empty, which DrawPart skips; the one
    // above goes from 390 to 500.
    const float bottom = std::clamp(rows.y, scissor.y, scissor.Max().y);
    const float top = std::clamp(rows.Max().y, scissor.y, scissor.Max().y);
    DrawPart(sight, part, Intersection(scissor, rows), true);
    // Without radii FullRows took nothing off the ends, so the whole box is painted already.
    if (part.box->radii == CornerRadii{}) continue;
    DrawPart(sight, part, Rect::FromMinMax(scissor.Min(), {scissor.Max().x, bottom}), false);
    DrawPart(sight, part, Rect::FromMinMax({scissor.x, top}, scissor.Max()), false);
  }
}

bool InterfaceRenderer::Rehearse(int step) {
  // Takes the step apart digit by digit: the remainder chooses, the quotient is left for the next
  // choice. Step 13 gives kind 1, a small box, then 1, clipped, then size 1, 3 by 3, then 0, not
  // into a texture.
  auto next = [&](int count) { return std::exchange(step, step / count) % count; };
  enum { Quad, SmallBox, LargeBox, Border, Kinds };
  const int kind = next(Kinds);
  const bool isClipped = next(2);
  // Whether a side is a power of two makes another program, and so do levels, which pictures of furniture have.
  struct Size {
    Vector2Int pixels{};
    int levels = 1;
  };
  constexpr Size sizes[] = {{}, {{3, 3}}, {{4, 4}}, {{4, 3}}, {{3, 4}}, {{4, 4}, 3}};
  const auto [size, levels] = sizes[next(std::size(sizes))];
  const bool isInTexture = next(2);
  // There are 4 * 2 * 6 * 2 = 96 combinations: steps 0 to 95 leave nothing over, 96 leaves 1 and
  // ends it.
  if (step > 0) return false;

  InterfaceShapes shapes;
  if (size.x > 0) shapes.SetTexture(Texture2D::Create(size.x, size.y, TextureFormat::Rgba32, CpuCopy::Drop, levels));
  // At one pixel per unit the large box has 40 full rows and is split by Draw, while the small one
  // with 20 stays below the 32 it asks for.
  constexpr Rect small{0, 0, 40, 20}, large{0, 0, 40, 40};
  const Color color = Color::White();
  switch (kind) {
    case Quad: shapes.AddQuad(small, {0, 0, 1, 1}, color); break;
    case SmallBox: shapes.AddBox(small, {}, color); break;
    case LargeBox: shapes.AddBox(large, {}, color); break;
    case Border: shapes.AddBorder(small, {}, {1, 1, 1, 1}, {color, color, color, color}); break;
  }
  auto& device = GraphicsDevice::Current();
  const bool wasDisplayDrawn = device._isDisplayDrawn;
  {
    const TargetScope target(isInTexture ? RenderTexture::Create(64, 64) : nullptr);
    // Resets the clip stack, so a rehearsal must not come between the clips and draws of a page.
    Begin(1);
    // A circle that leaves out the corner at the origin, where all the shapes start, so FindShapes
    // is sure to keep it.
    if (isClipped) PushClip(large, {}, CornerRadii::All(20));
    Draw(*InterfaceMesh::Create(shapes), {}, color.WithAlpha(0.001f));
  }
  // Put back after the target's scope has ended, so that the rehearsal leaves no trace in the
  // flag.
  device._isDisplayDrawn = wasDisplayDrawn;
  return true;
}

}  // namespace Vaziza::Engine
