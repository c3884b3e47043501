/*
 * Draws a tree of elements into a texture through a panel of its own and lets the node's renderer
 * show that texture. Root() builds panel, texture and root when there is no panel yet. Disabling
 * drops the panel but keeps root and texture, so that enabling can put the same elements on a new
 * panel. SetClearColor() and SetRenderTexture() store their values for the next Show() and pass
 * them on to a panel that is there already.
 */
#include "ui/UIWorldDocumentInternal.h"

#include "device/ApplicationSettings.h"
#include "device/Screen.h"
#include "engine/EngineLog.h"
#include "engine/ui/Panel.h"
#include "engine/ui/StyleSheet.h"
#include "l10n/RightToLeft.h"
#include "ui/UIView.h"
#include "world/Shaders.h"

namespace Vaziza::UI {

using Engine::VisualElement;

namespace {

constexpr int BelowAllScreens = -10000;
const Engine::PropertyId MainTextureProperty("_MainTex");

}  // namespace

Engine::Renderer* UIWorldDocumentInternal::FindRenderer() const { return Owner().Get<Engine::Renderer>(); }

const Ref<VisualElement>& UIWorldDocumentInternal::Root() {
  if (!_panel) Show();
  return _root;
}

void UIWorldDocumentInternal::OnEnabled() {
  // An empty root has nothing to draw, so it gets no panel until Root() is asked for.
  if (_root && _root->ChildCount() > 0) Show();
}

void UIWorldDocumentInternal::OnDisabled() {
  if (_panel) _root->RemoveFromHierarchy();  // views learn that nobody sees them
  _panel = nullptr;
}

void UIWorldDocumentInternal::Show() {
  if (!FindRenderer()) {
    Engine::LogWarning("Missing renderer for UIWorldDocument, nothing will be rendered");
    return;
  }
  const bool isFirst = !_root;
  if (isFirst) {
    _root = Engine::Make<VisualElement>();
    _root->Style().Overlay();
    for (auto& sheet : ApplicationSettings().styles) _root->AddStyleSheet(Engine::StyleSheet::Load(sheet));
    _root->EnableInClassList("rtl", Localization::RightToLeft::IsEnabled());
  }
  constexpr int most = 2048;  // authors of worlds choose the size
  // A size of 4096 x 1000 gets a texture of 2048 x 1000, while referenceResolution below stays at
  // 4096 x 1000.
  if (!_texture) _texture = Engine::RenderTexture::Create(std::min(_size.x, most), std::min(_size.y, most));

  const auto screen = Screen::Panel();
  // A copy, since the changes below would otherwise reach the settings of the screen's own panel.
  auto settings = screen ? std::make_shared<Engine::PanelSettings>(*screen->Settings())
                         : std::make_shared<Engine::PanelSettings>();
  settings->name = Owner().Name();
  settings->sortingOrder = BelowAllScreens;
  settings->scaleMode = Engine::PanelSettings::ScaleMode::ScreenSize;
  settings->referenceResolution = _size;
  settings->targetTexture = _texture;
  settings->clearColor = _clears;
  settings->colorClearValue = _background;
  _panel = Engine::Panel::Create(std::move(settings));
  _panel->VisualTree()->Add(_root);
  // Once per root: showing it again must not replace a material that SetNewMaterial() has set
  // meanwhile.
  if (isFirst) ShowTexture();
}

void UIWorldDocumentInternal::ShowTexture() {
  auto shared = _useSetMaterial ? FindRenderer()->GetMaterial() : Shaders::WorldUI();
  // Copied, so that other users of the shared material don't get this texture.
  if (shared) SetNewMaterial(std::make_shared<Engine::Material>(*shared));
}

void UIWorldDocumentInternal::SetNewMaterial(Ref<Engine::Material> material) {
  if (material->HasProperty(MainTextureProperty)) material->SetTexture(MainTextureProperty, _texture);
  else material->SetMainTexture(_texture);
  if (auto* renderer = FindRenderer()) renderer->SetMaterial(std::move(material));
}

void UIWorldDocumentInternal::SetClearColor(bool clear, Color color) {
  _clears = clear;
  _background = color;
  if (!_panel) return;
  _panel->Settings()->clearColor = clear;
  _panel->Settings()->colorClearValue = color;
  _panel->ApplySettings();
}

void UIWorldDocumentInternal::SetRenderTexture(Ref<Engine::RenderTexture> texture) {
  _texture = std::move(texture);
  if (!_panel) return;
  _panel->Settings()->targetTexture = _texture;
  _panel->ApplySettings();
}

void UIWorldDocumentInternal::PrepareForReuse() {
  if (_root) _root->Clear();
  // Without a root the next Show() counts as the first and sets up styles and material anew. The
  // texture stays for it.
  _root = nullptr;
  _panel = nullptr;
}

void UIWorldDocumentInternal::OnDestroyed() {
  if (_root) UIView::DisposeChildren(*_root);
  _root = nullptr;
  _panel = nullptr;
}

}  // namespace Vaziza::UI
