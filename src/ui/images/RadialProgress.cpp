/*
 * Draws a filled disc from two ellipse meshes, the whole track first and then as much of the
 * progress mesh as the percentage asks for. The drawing sits in a child element that reads the
 * owner's meshes and value at paint time, so whoever changes these has to mark that child dirty.
 */
#include "ui/images/RadialProgress.h"

#include "engine/ui/StyleSheet.h"

namespace Vaziza::UI {

VIEW_CLASS(RadialProgress, UIView, {"progress", &RadialProgress::SetProgress})

// An element of its own, so that the corners of the view clip it.
class RadialProgress::Disc final : public VisualElement {
 public:
  explicit Disc(RadialProgress& owner) : _owner(owner) {
    SetPicking(Engine::PickingMode::Ignore);
    Style().Overlay();
  }

 protected:
  void Paint(Engine::InterfaceShapes& shapes) override {
    const Vector2 half = ContentRect().Size() / 2;
    // Written as a negation so that a NaN size, which fails every comparison, is turned away along
    // with one under 4 across.
    if (!(half.x >= 2 && half.y >= 2)) return;
    auto &track = _owner._trackMesh, &progress = _owner._progressMesh;
    for (auto* mesh : {&track, &progress}) {
      mesh->SetWidth(half.x);
      mesh->SetHeight(half.y);
      mesh->UpdateMesh();
    }
    shapes.AddTriangles(track.Vertices(), track.Indices());
    const float percent = std::clamp(_owner._progress, 0.0f, 100.0f);
    // Rounded down to whole steps of six indices each: with 200 steps, 50 percent gives 100 steps
    // and 600 indices, while 0.4 percent gives none.
    const auto steps = static_cast<size_t>(percent * static_cast<float>(progress.NumSteps()) / 100);
    if (steps > 0) shapes.AddTriangles(progress.Vertices(), progress.Indices().first(6 * steps));
  }

 private:
  RadialProgress& _owner;
};

void RadialProgress::OnCreated() {
  UIView::OnCreated();
  AddToClassList(UssClassName);
  AddStyleSheet(Engine::StyleSheet::Load("src/ui/images/RadialProgress.css"));
  Add(_disc = Engine::Make<Disc>(*this));
  RegisterCallback<Engine::CustomStyleResolvedEvent>([this] { TakeColors(); }).Keep();
}

void RadialProgress::SetProgress(float progress) {
  _progress = std::isnan(progress) ? 0 : progress;
  _disc->MarkDirtyRepaint();
}

void RadialProgress::TakeColors() {
  auto take = [this](EllipseMesh& mesh, std::string_view name) {
    const Color color = GetCustomProperty<Color>(name);
    // A clear colour counts as not set, so the mesh keeps the colour it has.
    if (color != Color::Clear()) mesh.SetColor(color);
  };
  take(_progressMesh, "--progress-color");
  take(_trackMesh, "--track-color");
  if (_progressMesh.IsDirty() || _trackMesh.IsDirty()) _disc->MarkDirtyRepaint();
}

}  // namespace Vaziza::UI
