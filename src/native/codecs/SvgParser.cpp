/*
 * Turns the text of an SVG document into the flat list of drawing steps, colours and gradients
 * that SvgDocument holds. Parse makes a temporary parser, whose constructor loads the XML, gathers
 * ids and class rules, settles the page and then walks the tree from the root. On this walk
 * AddElement works out an element's style and matrix, and places its shape or its children between
 * the steps that begin and end a group. Clips, masks, gradients and `use` targets are looked up by
 * id when an element needs them. Counters of elements, path data and depth run through the whole
 * walk and end it with an exception once a limit is passed.
 */
#include <pugixml.hpp>

#include "native/codecs/SvgValues.h"

namespace Vaziza {

using namespace Codecs;
using namespace std::string_view_literals;

namespace {

// Documents are small, but `use` elements can multiply what they refer to.
constexpr size_t MaxElements = 1 << 16, MaxPathSize = 1 << 20, MaxDashes = 10'000;
// Parse cuts the picture's box to this distance from the origin before its sides become int.
constexpr double MaxPosition = 1 << 20;
constexpr int MaxDepth = 64, MaxSeparateDepth = 8;  // groups with an opacity or a mask take a picture of their own each

// A fill or stroke as written, not looked up yet. currentColor stays a flag until PaintOf, because
// `color` may still change, in the same element or in a child that inherits the paint.
struct PaintValue {
  std::string_view gradient;  // its id; the colour stands in for one that is missing
  std::optional<Color32> color;
  bool isCurrentColor = false;
  bool IsNone() const { return gradient.empty() && !color && !isCurrentColor; }
};

// The properties of one element. StyleOf starts from a copy of the parent's, so all that stands
// outside `own` is inherited. The string views point into the parser's XML tree and must not
// outlive it.
struct Style {
  PaintValue fill{{}, Color32{}}, stroke;
  Color32 color;
  double fillOpacity = 1, strokeOpacity = 1;
  double lineWidth = 1, miterLimit = 4, dashOffset = 0;
  std::vector<double> dashes;
  cairo_line_cap_t lineCap = CAIRO_LINE_CAP_BUTT;
  cairo_line_join_t lineJoin = CAIRO_LINE_JOIN_MITER;
  cairo_fill_rule_t fillRule = CAIRO_FILL_RULE_WINDING, clipRule = CAIRO_FILL_RULE_WINDING;
  bool isVisible = true;

  struct {  // what children don't inherit
    // Unlike isVisible, which a child can set again, this ends the whole subtree in AddElement.
    bool isDisplayed = true;
    double opacity = 1;
    std::string_view clipPath, mask;  // ids
    bool masksByOpacity = false;
    Color32 stopColor;
    double stopOpacity = 1;
  } own;
};

// Text without a '#' gives an empty id, for which FindById finds nothing. So "none" needs no case
// of its own in `clip-path` and `mask`.
std::string_view ReferencedId(std::string_view text) {  // of "url(#id)", "url('#id')" and "#id"
  auto start = text.find('#');
  if (start == text.npos) return {};
  text.remove_prefix(start + 1);
  return text.substr(0, text.find_first_of("'\") "));
}

PaintValue ParsePaint(std::string_view text) {
  if (text == "none") return {};
  if (text == "currentColor") return {{}, {}, true};
  if (!text.starts_with("url")) return {{}, ParseSvgColor(text)};
  // In "url(#a) red" the bracket stands at 6, and " red" is left as the colour. Without a bracket,
  // `end` is the last character and nothing is left, which reads as no colour.
  auto end = std::min(text.find(')'), text.size() - 1);
  return {ReferencedId(text), ParseSvgColor(Trim(text.substr(end + 1)))};
}

double ParseNumber(std::string_view text, double fallback) { return TakeNumber(text).value_or(fallback); }

// "50%" gives 0.5, and "1.7" is cut to 1. TakeNumber moves `text` past the number, so the
// character now in front tells a percentage.
double ParseFraction(std::string_view text, double fallback) {
  auto number = TakeNumber(text);
  return number ? std::clamp(text.starts_with('%') ? *number / 100 : *number, 0.0, 1.0) : fallback;
}

cairo_fill_rule_t ParseFillRule(std::string_view text) {
  return text == "evenodd" ? CAIRO_FILL_RULE_EVEN_ODD : CAIRO_FILL_RULE_WINDING;
}

void Apply(Style& style, std::string_view name, std::string_view value) {
  using Setter = void (*)(Style&, std::string_view);
  // One table serves attributes, class rules and `style` attributes. A number that can't be read
  // gives the property's default, while an unreadable `color` keeps the inherited one.
  static const std::unordered_map<std::string_view, Setter> Setters{
      {"fill", [](Style& s, std::string_view v) { s.fill = ParsePaint(v); }},
      {"stroke", [](Style& s, std::string_view v) { s.stroke = ParsePaint(v); }},
      {"color", [](Style& s, std::string_view v) { s.color = ParseSvgColor(v).value_or(s.color); }},
      {"fill-opacity", [](Style& s, std::string_view v) { s.fillOpacity = ParseFraction(v, 1); }},
      {"stroke-opacity", [](Style& s, std::string_view v) { s.strokeOpacity = ParseFraction(v, 1); }},
      {"stroke-width", [](Style& s, std::string_view v) { s.lineWidth = ParseNumber(v, 1); }},
      {"stroke-miterlimit", [](Style& s, std::string_view v) { s.miterLimit = ParseNumber(v, 4); }},
      {"stroke-dasharray", [](Style& s, std::string_view v) { s.dashes = ParseNumbers(v); }},
      {"stroke-dashoffset", [](Style& s, std::string_view v) { s.dashOffset = ParseNumber(v, 0); }},
      {"stroke-linecap",
       [](Style& s, std::string_view v) {
         s.lineCap = v == "round" ? CAIRO_LINE_CAP_ROUND : v == "square" ? CAIRO_LINE_CAP_SQUARE : CAIRO_LINE_CAP_BUTT;
       }},
      {"stroke-linejoin",
       [](Style& s, std::string_view v) {
         s.lineJoin = v == "round"   ? CAIRO_LINE_JOIN_ROUND
                      : v == "bevel" ? CAIRO_LINE_JOIN_BEVEL
                                     : CAIRO_LINE_JOIN_MITER;
       }},
      {"fill-rule", [](Style& s, std::string_view v) { s.fillRule = ParseFillRule(v); }},
      {"clip-rule", [](Style& s, std::string_view v) { s.clipRule = ParseFillRule(v); }},
      {"visibility", [](Style& s, std::string_view v) { s.isVisible = v == "visible"; }},
      {"display", [](Style& s, std::string_view v) { s.own.isDisplayed = v != "none"; }},
      {"opacity", [](Style& s, std::string_view v) { s.own.opacity = ParseFraction(v, 1); }},
      {"clip-path", [](Style& s, std::string_view v) { s.own.clipPath = ReferencedId(v); }},
      {"mask-type", [](Style& s, std::string_view v) { s.own.masksByOpacity = v == "alpha"; }},
      {"mask", [](Style& s, std::string_view v) { s.own.mask = ReferencedId(v); }},
      {"stop-color", [](Style& s, std::string_view v) { s.own.stopColor = ParseSvgColor(v).value_or(s.color); }},
      {"stop-opacity", [](Style& s, std::string_view v) { s.own.stopOpacity = ParseFraction(v, 1); }},
  };
  value = Trim(value);
  auto setter = Setters.find(name);
  // StyleOf hands over all attributes, so names such as "d" or "id" end here without effect. An
  // inherited property needs no work for "inherit", since the style already holds the parent's
  // value.
  if (setter != Setters.end() && value != "inherit") setter->second(style, value);
}

void ApplyDeclarations(Style& style, std::string_view declarations) {
  for (auto declaration : Split(declarations, ';')) {
    auto colon = declaration.find(':');
    if (colon != declaration.npos) Apply(style, Trim(declaration.substr(0, colon)), declaration.substr(colon + 1));
  }
}

// Drops a namespace prefix: "svg:rect" gives "rect". Without a colon, find returns npos, and npos
// + 1 wraps round to 0, so the name stays whole.
std::string_view NameOf(pugi::xml_node node) {
  std::string_view name = node.name();
  return name.substr(name.find(':') + 1);
}

std::string_view ReferenceOf(pugi::xml_node node) {
  auto reference = node.attribute("href");
  return ReferencedId((reference ? reference : node.attribute("xlink:href")).value());
}

// A little more than the length: curves count by their control points.
double LengthOf(const SvgDocument::Path& path) {
  double length = 0;
  const cairo_path_data_t* last = nullptr;
  // header.length counts the header as well as its points: 4 for a curve, 2 for a line, 1 for a
  // closing, which has no point.
  for (size_t i = 0; i < path.size(); i += size_t(path[i].header.length)) {
    for (int point = 1; point < path[i].header.length; ++point) {
      auto next = &path[i + point];
      if (last) length += std::hypot(next->point.x - last->point.x, next->point.y - last->point.y);
      // `last` is kept from one subpath to the next, so the jumps between them count too.
      last = next;
    }
  }
  return length;
}

class SvgParser {
 public:
  SvgParser(std::string_view text, SvgDocument& document) : _document(document) {
    if (!_xml.load_buffer(text.data(), text.size())) throw Error("Invalid XML in an SVG document");
    auto root = _xml.document_element();
    if (NameOf(root) != "svg") throw Error("No SVG document");
    // This comes before the walk, since an element may refer to one that stands further down. The
    // page must be known by then as well: percentages are taken of it.
    ReadIdsAndStyleSheets();
    auto viewBox = ParseNumbers(root.attribute("viewBox").value());
    if (viewBox.size() == 4) {
      // A view box gives a corner and a size, a Box its four sides: "10 10 20 20" becomes 10, 10,
      // 30, 30.
      page = {viewBox[0], viewBox[1], viewBox[0] + viewBox[2], viewBox[1] + viewBox[3]};
    } else {
      page = {0, 0, ParseNumber(root.attribute("width").value(), 0), ParseNumber(root.attribute("height").value(), 0)};
    }
    cairo_matrix_t identity;
    cairo_matrix_init_identity(&identity);
    AddElement(root, {}, identity);
  }

  Box page;

 private:
  void ReadIdsAndStyleSheets() {
    struct Walker : pugi::xml_tree_walker {
      explicit Walker(SvgParser& parser) : parser(parser) {}
      bool for_each(pugi::xml_node& node) override {
        // emplace keeps the entry that is there, so of elements with the same id the first one
        // counts.
        if (auto id = node.attribute("id")) parser._ids.emplace(id.value(), node);
        if (NameOf(node) == "style") parser.ReadStyleSheet(node.text().get());
        return true;
      }
      SvgParser& parser;
    } walker(*this);
    _xml.traverse(walker);
  }

  // Drawing programs write rules for classes, nothing else.
  void ReadStyleSheet(std::string_view text) {
    for (auto rule : Split(text, '}')) {
      auto brace = rule.find('{');
      if (brace == rule.npos) continue;
      for (auto selector : Split(rule.substr(0, brace), ',')) {
        selector = Trim(selector);
        // The key is all that follows the dot. A selector such as ".a rect" is stored as "a rect",
        // which no single class name in StyleOf matches, so it has no effect.
        if (selector.starts_with('.')) _classes[selector.substr(1)].push_back(rule.substr(brace + 1));
      }
    }
  }

  // Later settings replace earlier ones: first the attributes, then the rules of each class in the
  // order in which the element names them, last the `style` attribute.
  Style StyleOf(pugi::xml_node node, const Style& parent) const {
    Style style = parent;
    style.own = {};
    for (auto attribute : node.attributes()) Apply(style, attribute.name(), attribute.value());
    for (auto name : Split(node.attribute("class").value(), ' ')) {
      auto rules = _classes.find(name);
      if (rules == _classes.end()) continue;
      for (auto declarations : rules->second) ApplyDeclarations(style, declarations);
    }
    ApplyDeclarations(style, node.attribute("style").value());
    return style;
  }

  // `user` is the element that refers to this one.
  void AddElement(pugi::xml_node node, const Style& parent, cairo_matrix_t matrix, pugi::xml_node user = {}) {
    // Elements reached through `use` count anew each time, which bounds documents whose `use`
    // elements multiply one another. A `use` that leads back to itself ends here too, once the
    // depth reaches 64.
    if (++_elementCount > MaxElements || _depth == MaxDepth) throw Error("SVG document too large");
    auto name = NameOf(node);
    bool isGroup =
        name == "g" || name == "a" || name == "switch" || name == "use" || name == "svg" || (name == "symbol" && user);
    PathBuilder builder;
    // Elements that are neither groups nor outlines, such as `defs`, `clipPath` or `mask`, end
    // here with all their children. These are drawn only where something refers to them.
    if (!isGroup && !AddOutline(node, name, builder)) return;
    Style style = StyleOf(node, parent);
    // The element's own transform applies first, then that of its surroundings.
    matrix = Chain(ParseTransform(node.attribute("transform").value()), matrix);
    cairo_matrix_t inverse = matrix;
    // A matrix without an inverse, as from scale(0), flattens the element to a line or a point.
    // The test runs on a copy, since cairo inverts in place.
    if (!style.own.isDisplayed || cairo_matrix_invert(&inverse) != CAIRO_STATUS_SUCCESS) return;

    ++_depth;
    SvgDocument::BeginGroup group{style.own.opacity, false, {}};
    // With an opacity of 0.5 and a fill opacity of 0.5, the fill gets 0.25 and the group's opacity
    // becomes 1. A shape with both fill and stroke can't do this: the fill would show through the
    // inner half of its stroke.
    if (!isGroup && (style.fill.IsNone() || style.stroke.IsNone())) {  // nothing overlaps: it needs no group
      style.fillOpacity *= group.opacity;
      style.strokeOpacity *= group.opacity;
      group.opacity = 1;
    }
    // This must happen before the group's step is added, as AddClips puts the list of steps aside
    // while it works.
    AddClips(style.own.clipPath, matrix, group.clips);
    auto mask = FindById(style.own.mask);
    bool isMasked = group.isMasked = mask && !_isClipping;
    bool isSeparate = group.opacity < 1 || isMasked;
    if (isSeparate && ++_separateDepth > MaxSeparateDepth) throw Error("SVG document too deep");
    bool isNeeded = isSeparate || !group.clips.empty();
    if (isNeeded) _document.steps.push_back(std::move(group));
    if (isGroup) {
      AddChildren(node, name, style, matrix, user);
    } else {
      AddShape(builder.path, style, matrix);
    }
    if (isMasked) {
      // A mask starts from the default style, not from that of the element it covers, but its
      // content is placed by that element's matrix. The name "g" makes AddChildren treat it as a
      // plain group.
      Style maskStyle = StyleOf(mask, {});
      _document.steps.push_back(SvgDocument::BeginMask{maskStyle.own.masksByOpacity});
      AddChildren(mask, "g", maskStyle, matrix, {});
    }
    if (isNeeded) _document.steps.push_back(SvgDocument::EndGroup{});
    _separateDepth -= isSeparate;
    --_depth;
  }

  void AddChildren(pugi::xml_node node, std::string_view name, const Style& style, cairo_matrix_t matrix,
                   pugi::xml_node user) {
    // The root is at depth 1. Its position and view box are skipped here and below, as its view
    // box already is the page and its units are the document's.
    if (name == "use" || (name == "svg" && _depth > 1)) {
      cairo_matrix_translate(&matrix, Length(node, "x", page.Width()), Length(node, "y", page.Height()));
    }
    if (name == "use") {
      // The used element inherits from the `use`, not from its own parent in the tree. An id that
      // isn't found draws nothing.
      if (auto used = FindById(ReferenceOf(node))) AddElement(used, style, matrix, node);
      return;
    }
    auto viewBox = ParseNumbers(node.attribute("viewBox").value());
    if (_depth > 1 && viewBox.size() == 4 && viewBox[2] > 0 && viewBox[3] > 0) {
      // The size that a `use` gives goes before the symbol's own; without either, the view box
      // keeps its size.
      auto sized = user.attribute("width") ? user : node;
      double width = Length(sized, "width", page.Width(), viewBox[2]),
             height = Length(sized, "height", page.Height(), viewBox[3]);
      // The smaller ratio keeps the proportions, and the rest is shared between both sides. A view
      // box of 10 by 20 in 100 by 100 gets the scale 5, is 50 wide and starts 25 from the left.
      double scale = std::min(width / viewBox[2], height / viewBox[3]);
      if (!(scale > 0)) return;
      cairo_matrix_translate(&matrix, (width - viewBox[2] * scale) / 2, (height - viewBox[3] * scale) / 2);
      cairo_matrix_scale(&matrix, scale, scale);
      cairo_matrix_translate(&matrix, -viewBox[0], -viewBox[1]);
    }
    for (auto child : node.children()) AddElement(child, style, matrix);
  }

  // In the element's own units; false if it draws nothing.
  bool AddOutline(pugi::xml_node node, std::string_view name, PathBuilder& builder) const {
    auto x = [&](const char* attribute) { return Length(node, attribute, page.Width()); };
    auto y = [&](const char* attribute) { return Length(node, attribute, page.Height()); };
    if (name == "path") {
      builder.AddData(node.attribute("d").value());
    } else if (name == "rect") {
      double width = x("width"), height = y("height");
      // Each radius falls back to the other: with ry="4" alone, both are 4.
      double radiusX = Length(node, "rx", page.Width(), y("ry")), radiusY = Length(node, "ry", page.Height(), x("rx"));
      if (width > 0 && height > 0) builder.AddRect(x("x"), y("y"), width, height, radiusX, radiusY);
    } else if (name == "circle") {
      if (double radius = x("r"); radius > 0) builder.AddEllipse(x("cx"), y("cy"), radius, radius);
    } else if (name == "ellipse") {
      double radiusX = x("rx"), radiusY = y("ry");
      if (radiusX > 0 && radiusY > 0) builder.AddEllipse(x("cx"), y("cy"), radiusX, radiusY);
    } else if (name == "line") {
      builder.MoveTo(x("x1"), y("y1"));
      builder.LineTo(x("x2"), y("y2"));
    } else if (name == "polyline" || name == "polygon") {
      auto points = ParseNumbers(node.attribute("points").value());
      // A last number without a partner is left out, and a list of fewer than two numbers gives no
      // path.
      for (size_t i = 0; i + 1 < points.size(); i += 2) {
        i == 0 ? builder.MoveTo(points[0], points[1]) : builder.LineTo(points[i], points[i + 1]);
      }
      if (name == "polygon" && !builder.path.empty()) builder.Close();
    }
    return !builder.path.empty();
  }

  void AddShape(const SvgDocument::Path& outline, const Style& style, const cairo_matrix_t& matrix) {
    SvgDocument::Shape shape{};
    shape.fillRule = _isClipping ? style.clipRule : style.fillRule;
    if (!_isClipping && style.isVisible) {
      shape.fill = PaintOf(style.fill, style, style.fillOpacity, outline, matrix);
      if (style.lineWidth > 0) shape.stroke = PaintOf(style.stroke, style, style.strokeOpacity, outline, matrix);
      shape.pen = PenOf(style, outline, matrix);
    }
    bool shows = shape.fill.kind != SvgDocument::Paint::None || shape.stroke.kind != SvgDocument::Paint::None;
    // A clip needs just the outline and its rule, so its shapes have no paint and are kept all the
    // same.
    if (!shows && !_isClipping) return;
    _pathSize += outline.size();
    if (_pathSize > MaxPathSize) throw Error("SVG document too large");
    // The path is stored in the document's units. PaintOf and PenOf got the outline as it was
    // before, since bounding boxes and dashes are measured in the shape's own units.
    shape.path = Transform(outline, matrix);
    _document.steps.push_back(std::move(shape));
  }

  static SvgDocument::Pen PenOf(const Style& style, const SvgDocument::Path& outline, const cairo_matrix_t& matrix) {
    SvgDocument::Pen pen{matrix,           style.lineWidth, std::max(style.miterLimit, 1.0),
                         style.dashOffset, style.dashes,    style.lineCap,
                         style.lineJoin};
    double period = 0;
    for (double& dash : pen.dashes) period += dash = std::max(dash, 0.0);
    // Keeps a pattern only if fewer than 10,000 repeats cover the path: a path 1000 long needs a
    // period above 0.1. This also drops patterns that add up to zero, which cairo refuses.
    if (!(period * MaxDashes > LengthOf(outline))) pen.dashes.clear();
    return pen;
  }

  void AddClips(std::string_view id, const cairo_matrix_t& matrix, std::vector<SvgDocument::Clip>& clips) {
    auto node = FindById(id);
    if (!node || node.attribute("clipPathUnits").value() == "objectBoundingBox"sv) return;
    if (_depth == MaxDepth) throw Error("SVG document too deep");

    ++_depth;
    // The children are drawn into an empty list, from which their outlines are then taken, and the
    // earlier steps come back. If something throws in between, nothing needs restoring, since
    // Parse then discards the whole document.
    auto drawing = std::exchange(_document.steps, {});
    bool wasClipping = std::exchange(_isClipping, true);
    Style style = StyleOf(node, {});
    auto toDocument = Chain(ParseTransform(node.attribute("transform").value()), matrix);
    AddChildren(node, "g", style, toDocument, {});
    _isClipping = wasClipping;
    auto steps = std::exchange(_document.steps, std::move(drawing));
    SvgDocument::Clip clip{{}, CAIRO_FILL_RULE_WINDING};
    // All outlines become one path, filled by the rule of the last. A clip without shapes is added
    // too, with an empty path.
    for (auto& step : steps) {
      if (auto shape = std::get_if<SvgDocument::Shape>(&step)) {
        clip.path.insert(clip.path.end(), shape->path.begin(), shape->path.end());
        clip.fillRule = shape->fillRule;
      }
    }
    clips.push_back(std::move(clip));
    // A clip path may be clipped itself. That one gets the plain `matrix`, without the transform
    // of this one. The depth is still raised, so a circle of references ends with the exception
    // above.
    AddClips(style.own.clipPath, matrix, clips);
    --_depth;
  }

  pugi::xml_node FindById(std::string_view id) const {
    auto found = id.empty() ? _ids.end() : _ids.find(id);
    return found == _ids.end() ? pugi::xml_node() : found->second;
  }

  size_t IndexOf(Color32 color) {
    auto found = std::ranges::find(_document.colors, color);
    // Equal colours share one entry. insert may move the table's memory, so its result replaces
    // the old iterator.
    if (found == _document.colors.end()) found = _document.colors.insert(found, color);
    return size_t(found - _document.colors.begin());
  }

  SvgDocument::Paint PaintOf(const PaintValue& value, const Style& style, double opacity,
                             const SvgDocument::Path& outline, const cairo_matrix_t& matrix) {
    if (auto node = FindById(value.gradient)) {
      auto gradient = GradientOf(node, outline, matrix);
      // An element that was found but gives no stops paints nothing; the colour beside the
      // reference counts only if the id isn't found.
      if (gradient.stops.empty()) return {};
      _document.gradients.push_back(std::move(gradient));
      return {SvgDocument::Paint::Gradient, _document.gradients.size() - 1, opacity};
    }
    auto color = value.isCurrentColor ? style.color : value.color;
    return color ? SvgDocument::Paint{SvgDocument::Paint::Solid, IndexOf(*color), opacity} : SvgDocument::Paint{};
  }

  // Without stops if it paints nothing.
  SvgDocument::Gradient GradientOf(pugi::xml_node node, const SvgDocument::Path& outline,
                                   const cairo_matrix_t& matrix) {
    // What a gradient doesn't say, it takes from the one that it refers to.
    std::vector<pugi::xml_node> sources{node};
    // At most 8 sources, so that gradients which refer to each other in a circle come to an end.
    while (auto next = sources.size() < 8 ? FindById(ReferenceOf(sources.back())) : pugi::xml_node())
      sources.push_back(next);
    auto sourceOf = [&](const char* attribute) {
      auto found = std::ranges::find_if(sources, [&](auto& source) { return bool(source.attribute(attribute)); });
      return found == sources.end() ? pugi::xml_node() : *found;
    };

    SvgDocument::Gradient gradient{};
    gradient.isRadial = NameOf(node) == "radialGradient";
    if (!gradient.isRadial && NameOf(node) != "linearGradient") return gradient;
    gradient.matrix = matrix;
    double width = page.Width(), height = page.Height();
    if (sourceOf("gradientUnits").attribute("gradientUnits").value() != "userSpaceOnUse"sv) {
      Box box = BoxOf(outline);
      if (box.IsEmpty()) return gradient;
      // The unit square is laid over the outline's box. Width and height are then 1, so "50%" and
      // "0.5" both mean the middle.
      cairo_matrix_translate(&gradient.matrix, box.left, box.top);
      cairo_matrix_scale(&gradient.matrix, box.Width(), box.Height());
      width = height = 1;
    }
    gradient.matrix =
        Chain(ParseTransform(sourceOf("gradientTransform").attribute("gradientTransform").value()), gradient.matrix);
    auto length = [&](const char* name, double whole, double fallback) {
      return Length(sourceOf(name), name, whole, fallback);
    };
    if (gradient.isRadial) {
      double x = length("cx", width, width / 2), y = length("cy", height, height / 2);
      gradient.to = {x, y, length("r", width, width / 2)};
      gradient.from = {length("fx", width, x), length("fy", height, y), 0};
      double distance = std::hypot(gradient.from.x - x, gradient.from.y - y), farthest = gradient.to.radius * 0.99;
      if (distance > farthest) {  // the focus must lie inside
        // With the centre at 0.5, a radius of 0.5 and fx at 1.2, the distance 0.7 exceeds 0.495,
        // and the focus moves along the same line to 0.995.
        gradient.from.x = x + (gradient.from.x - x) * farthest / distance;
        gradient.from.y = y + (gradient.from.y - y) * farthest / distance;
      }
    } else {
      gradient.from = {length("x1", width, 0), length("y1", height, 0), 0};
      gradient.to = {length("x2", width, width), length("y2", height, 0), 0};
    }
    std::string_view spread = sourceOf("spreadMethod").attribute("spreadMethod").value();
    gradient.extend = spread == "reflect"  ? CAIRO_EXTEND_REFLECT
                      : spread == "repeat" ? CAIRO_EXTEND_REPEAT
                                           : CAIRO_EXTEND_PAD;

    for (auto source : sources) {
      // Stops are not mixed: the nearest source that has any gives them all.
      if (!gradient.stops.empty()) break;
      for (auto stop : source.children()) {
        if (NameOf(stop) != "stop") continue;
        auto own = StyleOf(stop, {}).own;
        // Offsets never fall: 0.6 followed by 0.4 becomes 0.6 twice.
        double least = gradient.stops.empty() ? 0 : gradient.stops.back().offset;
        double offset = std::max(least, ParseFraction(stop.attribute("offset").value(), 0));
        gradient.stops.push_back({offset, own.stopOpacity, IndexOf(own.stopColor)});
      }
    }
    // Each painted shape gets a gradient of its own, so the stops count towards the limit that
    // AddShape checks.
    _pathSize += gradient.stops.size();
    return gradient;
  }

  // `whole` is what percentages refer to: "25%" of 200 is 50. A missing or unreadable attribute
  // gives the fallback.
  static double Length(pugi::xml_node node, const char* attribute, double whole, double fallback = 0) {
    std::string_view text = node.attribute(attribute).value();
    auto number = TakeNumber(text);
    if (!number) return fallback;
    return text.starts_with('%') ? *number / 100 * whole : *number;
  }

  SvgDocument& _document;
  pugi::xml_document _xml;
  std::unordered_map<std::string_view, pugi::xml_node> _ids;
  std::unordered_map<std::string_view, std::vector<std::string_view>> _classes;
  size_t _elementCount = 0, _pathSize = 0;
  int _depth = 0, _separateDepth = 0;
  bool _isClipping = false;
};

}  // namespace

std::unique_ptr<SvgDocument> SvgDocument::Parse(std::string_view text, bool legacy) {
  auto document = std::make_unique<SvgDocument>();
  // The parser and its XML tree are gone after this line, so the document may hold no view into
  // them.
  Box box = SvgParser(text, *document).page;
  document->staysInRect = !legacy && !box.IsEmpty();
  if (!document->staysInRect) box = document->PaintedBox();
  box = box.Within({-MaxPosition, -MaxPosition, MaxPosition, MaxPosition});
  if (box.IsEmpty()) return document;
  constexpr double Tolerance = 0.01;  // where whole numbers were drawn, others nearby are computed
  // A left side at 2.995 gives 3 rather than 2, and a right side at 24.004 gives 24 rather than
  // 25.
  int left = int(std::floor(box.left + Tolerance)), top = int(std::floor(box.top + Tolerance));
  int right = int(std::ceil(box.right - Tolerance)), bottom = int(std::ceil(box.bottom - Tolerance));
  document->rect = {left, top, right - left, bottom - top};
  return document;
}

}  // namespace Vaziza
