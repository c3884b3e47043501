/*
 * Measures a frame of a furnished place at night, with or without people and with the camera
 * moving or still. Visit reads the place's description, model and picture settings from disk,
 * loads them into a scene and looks at it as the chosen shot does. It walks until all people are
 * dressed and 60 frames more, then starts to count. DrawAPlace runs all twelve combinations.
 */
#include "benchmarks/Stage.h"
#include "ui/gallery/people/GalleryFigure.h"
#include "ui/gallery/world/PlaceShot.h"

namespace Vaziza::UI {

namespace {

// A place of the town by night, when there is most to draw, as a phone shows it.
class Visit : public Stage {
 public:
  Visit(const std::string& place, int people) : Stage("renderer") {
    // Paths start from the folder of the running program, so the working directory does not
    // matter. The assets path is made canonical below because its parent is needed after links are
    // resolved.
    const auto build = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    const auto folder = build / "content/worlds" / place;
    const auto description = ReadBytes(folder / "scene.json");
    const auto shots =
        ReadBytes(std::filesystem::canonical(build / "assets").parent_path() / "art/worlds" / place / "pictures.json");
    _scene = &PlaceScene::Instantiate();
    _scene->Load({description.begin(), description.end()}, ReadBytes(folder / "scene.model"));
    _scene->SetNight(1);
    const auto shot = PlaceShot::Find({shots.begin(), shots.end()}, "", false);
    shot.Show(*_scene, false);
    _view = shot.view;
    _scene->SetRenderSize(Display.x, Display.y);
    // People get an area around the point the camera looks at: for a look at x = 10 and z = 4 it
    // starts at 7 and 3 and measures 6 by 7.
    _scene->AddTown(people, {_view.look.x - 3, _view.look.z - 1, 6, 7});
    using Engine::Phase;
    EndBefore(Phase::AfterLateUpdate, "CharacterRigs", "others");
    EndWith(Phase::AfterLateUpdate, "people");
    EndWith(Phase::Draw, "calls");
    while (!AreDressed(_scene->Owner())) Walk();
    for (int i = 0; i < 60; ++i) Walk();
    BeginToCount();
  }
  ~Visit() { _scene->Dispose(); }

  void Walk() {  // the camera never rests
    // The direction changes every 100 frames: down for frames 1 to 99, up for 100 to 199, then
    // down again. The view swings by about 5 and does not drift away from the shot.
    _view.turn += ++_frame / 100 % 2 ? 0.05f : -0.05f;
    _scene->SetView(_view);
    RunFrame();
  }

 private:
  Engine::Handle<PlaceScene> _scene;
  PlaceView _view;
  int _frame = 0;
};

constexpr const char* Places[] = {"harbour/hall", "harbour/garden", "roofs/roofs"};

// The place, how many people walk about in it, and whether the camera moves.
void DrawAPlace(benchmark::State& state) {
  Visit visit(Places[state.range(0)], int(state.range(1)));
  for (auto _ : state) {
    if (state.range(2)) visit.Walk();
    else visit.RunFrame();
  }
  visit.Report(state);
  state.SetLabel(Places[state.range(0)]);
}
BENCHMARK(DrawAPlace)->ArgsProduct({{0, 1, 2}, {0, 30}, {1, 0}})->Iterations(200)
    ->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

}  // namespace

}  // namespace Vaziza::UI
