#include "avatar/CharacterRenderer.h"

namespace Vaziza {

void CharacterRenderer::OnCreated() {
  _row = _manager.Add(*this);
  _renderer = &Owner().Add<Engine::MeshRenderer>();
  static const Engine::PropertyId boneIndex("_boneIndex");
  _renderer->Properties().SetInt(boneIndex, *_row);
}

void CharacterRenderer::OnDestroyed() {
  _manager.Remove(*_row);
  _row = {};
}

void CharacterRenderer::Initialize(Ref<const CharacterAsset> front, Ref<const CharacterAsset> back,
                                   CharacterSide side) {
  Bounds bounds;  // of every movement: nobody reaches further than half as far again
  for (auto* asset : {front.get(), back.get()}) {
    for (size_t i = 0; asset && i < asset->Vertices().size(); ++i) bounds.Encapsulate(asset->Vertices()[i].position);
  }
  const float width = std::max(bounds.extents.x, bounds.extents.z) * 1.5f;
  _renderer->SetLocalBounds({bounds.center, {width, bounds.extents.y * 1.5f, width}});
  Animator().SetAssets(std::move(front), std::move(back), side);
  SetRenderPosition(_position);
}

void CharacterRenderer::SetRenderPosition(Vector3 position) {
  _position = position;
  const float offset = Animator().IsEmpty() ? 0 : Animator().Asset().Offset();
  Owner().SetLocalPosition(position + Vector3{0, offset, 0});
}

void CharacterRenderer::ShowMesh() {
  auto& mesh = Animator().Mesh();
  _renderer->SetMaterial(mesh.Asset().GetMaterial());
  _renderer->SetMesh(mesh.Upload());
}

}  // namespace Vaziza
