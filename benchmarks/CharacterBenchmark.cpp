/*
 * Times crowds of animated figures, and one figure that keeps changing its outfit. Crowd builds a
 * scene on top of Stage, then runs frames until everybody is dressed and 60 more before it begins
 * to count, so loading stays out of the counters. MoveACrowd then times plain frames for three
 * crowd sizes. ChangeClothes times Dress, which runs frames itself until the new outfit has
 * loaded.
 */
#include "benchmarks/Stage.h"
#include "ui/gallery/people/GalleryFigure.h"
#include "ui/gallery/people/GalleryPeople.h"

namespace Vaziza {

namespace {

// The town's people walk, dance and talk on a floor that the display shows whole.
class Crowd : public Stage {
 public:
  explicit Crowd(int count) : Stage("drawing") {
    _scene = &UI::PeopleScene::Instantiate();
    _scene->SetRenderSize(Display.x, Display.y);
    _scene->AddCrowd(count);
    using Engine::Phase;
    EndBefore(Phase::AfterLateUpdate, "CharacterRigs", "others");
    EndBefore(Phase::AfterLateUpdate, "CharacterBones", "rigs");
    EndWith(Phase::AfterLateUpdate, "bones");
    while (!UI::AreDressed(_scene->Owner())) RunFrame();
    for (int i = 0; i < 60; ++i) RunFrame();  // all of them are busy
    BeginToCount();
  }
  ~Crowd() { _scene->Dispose(); }

  // Somebody wears what nobody has worn, until it is seen.
  void Dress(int number, ImageQuality quality) {
    UI::GalleryFigure* somebody = nullptr;
    // The callback overwrites the pointer at each figure, so the last one visited is dressed. In
    // ChangeClothes the crowd has one person, which leaves no choice.
    _scene->Owner().ForEachBelow<UI::GalleryFigure>([&](auto& figure) { somebody = &figure; });
    constexpr std::string_view town[] = {"ann", "elif", "freya", "hugo", "juno", "kofi", "mila", "olga", "sam", "theo"};
    auto look = UI::ReadLook(town[size_t(number) % std::size(town)]);
    auto clothing = look.Outfit.Clothing();
    // The look changes with every number, the colour after ten of them: 9 gives colour 1, 10 gives
    // 2 and 179 gives 18, the highest.
    clothing.back().ColorId = number / int(std::size(town)) % 18 + 1;
    look.Outfit = look.Outfit.WithClothing(std::move(clothing));
    somebody->Rig().SetQuality(quality);
    somebody->Wear(std::move(look));
    // At least one frame runs, even if nothing is reported as loading right after Wear.
    do {
      RunFrame();
    } while (somebody->Rig().IsOutfitLoading());
  }

 private:
  Engine::Handle<UI::PeopleScene> _scene;
};

void MoveACrowd(benchmark::State& state) {
  Crowd crowd(int(state.range(0)));
  for (auto _ : state) crowd.RunFrame();
  crowd.Report(state);
}
BENCHMARK(MoveACrowd)->Arg(1)->Arg(50)->Arg(256)->Iterations(60)
    ->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

void ChangeClothes(benchmark::State& state) {
  Crowd crowd(1);
  int number = 0;
  for (auto _ : state) crowd.Dress(++number, ImageQuality(state.range(0)));
}
BENCHMARK(ChangeClothes)->Arg(int(ImageQuality::Minimal))->Arg(int(ImageQuality::Standard))
    ->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

}  // namespace

}  // namespace Vaziza
