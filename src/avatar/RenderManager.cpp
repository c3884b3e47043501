/*
 * Advances the animations of all active characters each frame, writes the bones of the visible
 * ones into one shared texture, and reports what happened. The index given out by Add is both a
 * character's place in the list and its row in the texture. Update keeps a strict order: clocks
 * first, then poses in parallel, and callbacks last, because these may add or remove characters.
 */
#include "avatar/RenderManager.h"

#include "avatar/CharacterRenderer.h"
#include "avatar/CharacterSkeleton.h"
#include "core/ParallelFor.h"
#include "engine/graphics/GraphicsDevice.h"

namespace Vaziza {

namespace {

// A bone takes three texels of two numbers each: where its axes and its origin go.
constexpr int TexelsPerBone = 3;
// In bytes. The assertion ties it to the width of the texture, which is counted in texels.
constexpr size_t RowSize = CharacterSkeleton::MaxBoneCount * sizeof(Transform2D);
static_assert(sizeof(Transform2D) == TexelsPerBone * 2 * sizeof(float));

}  // namespace

RenderManager::~RenderManager() {
  if (_bones && Engine::GraphicsDevice::Exists()) {
    Engine::GraphicsDevice::Current().Globals().SetTexture("_BoneTex", nullptr);
  }
}

IndexPool::Index RenderManager::Add(CharacterRenderer& renderer) {
  auto row = _rows.Get();
  // Growing may move the characters, so a reference from operator[] must not be kept across Add.
  if (size_t(*row) >= _characters.size()) _characters.resize(size_t(*row) + 1);
  _characters[size_t(*row)] = {{}, &renderer};
  return row;
}

// The list keeps its length, so the other rows keep their numbers.
void RenderManager::Remove(int row) { _characters[size_t(row)] = {}; }

void RenderManager::Update(float seconds) {
  struct Told {
    Engine::Handle<CharacterRenderer> renderer;
    CharacterAnimator::Notices notices;
  };
  std::vector<Told> told;
  _visible.clear();
  // Rows are visited upwards, which leaves _visible sorted: its front and back are used below as
  // lowest and highest row.
  for (size_t i = 0; i < _characters.size(); ++i) {
    auto& [animator, renderer] = _characters[i];
    if (!renderer || !renderer->IsActive() || animator.IsEmpty()) continue;
    auto notices = animator.Advance(seconds);
    if (!notices.Events.empty() || !notices.Completed.empty()) told.push_back({renderer, std::move(notices)});
    if (renderer->IsVisible()) _visible.push_back(int(i));
  }

  if (!_visible.empty()) {
    const int last = _visible.back();
    // Height grows in steps of 64: row 63 still fits into 64 lines, row 64 needs 128. Old contents
    // need no copying, as each visible row is written anew below.
    if (!_bones || _bones->Height() <= last) {
      constexpr int Step = 64;
      _bones = Engine::Texture2D::Create(CharacterSkeleton::MaxBoneCount * TexelsPerBone, (last / Step + 1) * Step,
                                         Engine::TextureFormat::RgFloat, Engine::CpuCopy::Keep);
      _bones->SetFilter(Engine::TextureFilter::Point);
      Engine::GraphicsDevice::Current().Globals().SetTexture("_BoneTex", _bones);
    }
    auto* pixels = _bones->Pixels().data();
    // Each step touches only its own animator and row, so no lock is needed.
    ParallelFor(_visible.size(), [&](size_t i) {
      auto* row = reinterpret_cast<Transform2D*>(pixels + size_t(_visible[i]) * RowSize);
      _characters[size_t(_visible[i])].animator.UpdatePose(seconds, {row, CharacterSkeleton::MaxBoneCount});
    });
    // One range covers all visible rows: for 3, 5 and 9 it begins at 3 and has 7 lines.
    _bones->Apply(_visible.front(), last - _visible.front() + 1);
    for (const int row : _visible) _characters[size_t(row)].renderer->ShowMesh();
  }

  // From here on anything may happen: characters go, and others come.
  std::vector<Engine::Handle<CharacterRenderer>> updated;
  for (const int row : _visible) updated.push_back(_characters[size_t(row)].renderer);
  for (auto& [renderer, notices] : told) {
    for (auto& event : notices.Events) {
      // Checked before each event, since an earlier receiver may have destroyed the renderer.
      // Completions below run even then.
      if (renderer) Guarded([&] { renderer->OnAnimationEvent.Send(event); });
    }
    for (auto& completed : notices.Completed) Guarded(completed);
  }
  for (auto& renderer : updated) {
    if (renderer) Guarded([&] { renderer->OnUpdated.Send(); });
  }
}

}  // namespace Vaziza
