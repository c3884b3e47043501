/*
 * Ties a tree of elements to a display or a texture: it scales the tree, finds what lies under a
 * point, and passes on input, updates and drawing. Settings or a display that change lead to
 * ApplySettings, which sets the scale and marks layout and drawing as outdated. IsDirty tells
 * whether a Draw is worthwhile, Update brings styles and layout up to date before it. Pointers,
 * focus, scheduled work and painting are left to helpers that the panel owns.
 */
#include "engine/ui/Panel.h"

#include "engine/graphics/GraphicsDevice.h"
#include "engine/ui/PanelPainter.h"
#include "engine/ui/PanelPointers.h"
#include "engine/ui/PanelWork.h"
#include "engine/ui/StyleSheet.h"

namespace Vaziza::Engine {

Panel::Panel(Ref<PanelSettings> settings)
    : _assets(InterfaceAssets::Get()),
      _settings(std::move(settings)),
      _root(Make<VisualElement>()),
      _focus(std::make_unique<FocusController>(std::make_unique<FocusRing>(*_root))),
      _pointers(std::make_unique<PanelPointers>(*this)),
      _work(std::make_unique<PanelWork>(*this)) {
  _root->SetPicking(PickingMode::Ignore);
  _root->AddStyleSheet(StyleSheet::Load("src/engine/ui/Controls.css"));
  ElementInternals::SetPseudoState(*_root, PseudoState::Root, true);
}

// Plain pointers that own nothing: Create adds a panel, its destructor removes it. Whoever wants
// to keep one needs a Ref.
static std::vector<Panel*> s_panels;

std::span<Panel* const> Panel::All() { return s_panels; }

// Elements may be held elsewhere and outlive the panel, so none of them may go on pointing to it.
static void ForgetPanel(VisualElement& element) {
  ElementInternals::Of(element).panel = nullptr;
  for (auto& child : element.PhysicalChildren()) ForgetPanel(*child);
}

Ref<Panel> Panel::Create(Ref<PanelSettings> settings) {
  Ref<Panel> panel(new Panel(std::move(settings)));
  s_panels.push_back(panel.get());
  // Comes after the constructor, when the panel is complete and listed, as joining hands it to the
  // root.
  ElementInternals::Of(*panel->_root).JoinPanel(*panel, nullptr);
  panel->ApplySettings();
  return panel;
}

Panel::~Panel() {
  std::erase(s_panels, this);
  ForgetPanel(*_root);
}

void Panel::SetSettings(Ref<PanelSettings> settings) {
  _settings = std::move(settings);
  ApplySettings();
}

void Panel::SetDisplay(Vector2Int pixels, float dpi) {
  if (_displaySize == pixels && _dpi == dpi) return;
  _displaySize = pixels;
  _dpi = dpi;
  ApplySettings();
}

void Panel::ApplySettings() {
  if (_settings->scaleMode == PanelSettings::ScaleMode::PhysicalSize) {
    _scale = _dpi / _settings->referenceDpi;
  } else {
    const Rect display = DisplayRect();
    const float width = display.width / static_cast<float>(_settings->referenceResolution.x);
    const float height = display.height / static_cast<float>(_settings->referenceResolution.y);
    // Blends the two ratios by powers: with width 2 and height 0.5 a match of 0 gives 2, a match
    // of 1 gives 0.5, and 0.5 gives 1.
    _scale = std::pow(width, 1 - _settings->match) * std::pow(height, _settings->match);
  }
  // Written as a negation so that NaN fails it, too. A display of 0 by 0, as before its size is
  // known, ends up with scale 1.
  if (!(_scale > 0 && std::isfinite(_scale))) _scale = 1;
  _root->MarkDirtyRepaint();
  ElementInternals::Of(*_root).node.MarkLayoutDirty();
}

Rect Panel::DisplayRect() const {
  const auto size = _settings->targetTexture ? _settings->targetTexture->Size() : _displaySize;
  return {0, 0, static_cast<float>(size.x), static_cast<float>(size.y)};
}

// World means the pixels of the display here, local the units of the panel.
Vector2 Panel::LocalToWorld(Vector2 point) const {
  const auto place = Space().ToDisplay(PanelPoint{point.x, point.y});
  return {place.x, place.y};
}

Vector2 Panel::WorldToLocal(Vector2 point) const {
  const auto place = Space().ToPanel(DisplayPoint{point.x, point.y});
  return {place.x, place.y};
}

namespace {

// Adds what lies under a point of the parent, the topmost first. Stops at the first unless all are wanted.
bool PickBelow(VisualElement& element, Vector2 inParent, std::vector<VisualElement*>& found, bool all) {
  auto& internals = ElementInternals::Of(element);
  if (internals.style.layout->display == DisplayStyle::None) return false;
  const auto fromParent = internals.ToParent().Inverse();
  // Without an inverse, as when scaled to nothing, no point can be traced back into the element.
  if (!fromParent) return false;
  const Vector2 point = (*fromParent)(inParent);
  // Clipping shuts out the children only; the element itself is still tested below.
  if (!internals.IsClipping() || internals.ClipRect().Contains(point)) {
    const auto children = element.PhysicalChildren();
    // Backwards, because later children are drawn over earlier ones.
    for (auto child = children.rbegin(); child != children.rend(); ++child) {
      if (PickBelow(**child, point, found, all) && !all) return true;
    }
  }
  // Comes after the children, which lie above it. A hidden element is passed over by itself while
  // its children were still tried, unlike with DisplayStyle::None, which ends the whole branch.
  if (element.Picking() == PickingMode::Position && internals.style.text->visibility != Visibility::Hidden &&
      element.ContainsPoint(point)) {
    found.push_back(&element);
  }
  return !found.empty();
}

}  // namespace

VisualElement* Panel::Pick(Vector2 point) const {
  // Static to spare an allocation for each call.
  static std::vector<VisualElement*> found;
  found.clear();
  PickBelow(*_root, point, found, false);
  return found.empty() ? nullptr : found.front();
}

VisualElement* Panel::PickAll(Vector2 point, std::vector<VisualElement*>& found) const {
  found.clear();
  PickBelow(*_root, point, found, true);
  return found.empty() ? nullptr : found.front();
}

VisualElement* Panel::CapturingElement(int pointerId) const { return _pointers->CapturingElement(pointerId); }

bool Panel::SendInput(const AnyInput& input) {
  return std::visit([&](auto& each) { return _pointers->Send(each); }, input);
}

bool Panel::IsDirty() const {
  auto& root = ElementInternals::Of(*_root);
  // What lies over the picture of a camera is drawn anew with that.
  auto& texture = _settings->targetTexture;
  // Without a clear colour the panel draws over what the texture holds, so a count other than the
  // one Draw noted means that there is a new picture beneath.
  if (texture && !_settings->clearColor && texture->TimesDrawn() != _timesTextureDrawn) return true;
  return _work->needsDrawing || root.styleChanges || root.styleChangesBelow || root.node.IsLayoutDirty();
}

void Panel::ValidateLayout() { _work->Validate(); }

void Panel::Update() {
  // The schedule and the transitions may change styles, so they run before the layout is
  // validated.
  _work->RunSchedule();
  _work->RunTransitions();
  _focus->Update();
  _pointers->UpdateTooltip();
  _work->Validate();
  // Comes last: elements may have moved under a pointer that stands still.
  if (_work->needsDrawing) _pointers->UpdateHover();
}

void Panel::Draw() {
  std::optional<TargetScope> target;
  if (_settings->targetTexture) target.emplace(_settings->targetTexture);
  if (_settings->clearColor) GraphicsDevice::Current().Clear(_settings->colorClearValue);
  if (!_painter) _painter = std::make_unique<PanelPainter>(*_assets);
  auto& strangers = _assets->ShareOfStrangers(!target);
  constexpr double layers = 32;  // each as large as the display
  // For 1920 by 1080 this allows 66,355,200 pixels. Panels with a texture use the other share,
  // whose limit is not touched here.
  if (!target) strangers.SetMostPixels(layers * _displaySize.x * _displaySize.y);
  // Cleared before painting, so that a request made meanwhile is not lost. A painter that returns
  // false asks for another drawing.
  _work->needsDrawing = false;
  _work->needsDrawing |= !_painter->Draw(*_root, {GetScaledDisplayWidth(), GetScaledDisplayHeight()}, _scale, strangers);
  // Noted last, so that IsDirty does not take this drawing for someone else's.
  if (target) _timesTextureDrawn = _settings->targetTexture->TimesDrawn();
}

}  // namespace Vaziza::Engine
