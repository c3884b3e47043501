/*
 * Ties a node to its row in the RenderManager and puts the mesh of that row's animator on the
 * engine's renderer. The row's number also goes to the shader, as _boneIndex. Animator() works
 * only from OnCreated to OnDestroyed, because _row is set just then.
 */
#include "avatar/CharacterRenderer.h"

namespace Vaziza {

void CharacterRenderer::OnCreated() {
  _row = _manager->Add(*this);
  _renderer = &Owner().Add<Engine::MeshRenderer>();
  static const Engine::PropertyId boneIndex("_boneIndex");
  _renderer->Properties().SetInt(boneIndex, *_row);
}

void CharacterRenderer::OnDestroyed() {
  _manager->Remove(*_row);
  _row = {};
}

void CharacterRenderer::Initialize(Ref<const CharacterAsset> front, Ref<const CharacterAsset> back,
                                   CharacterSide side) {
  Vector3 reach;  // of every movement: nobody goes further than half as far again
  for (auto* asset : {front.get(), back.get()}) {
    for (size_t i = 0; asset && i < asset->Vertices().size(); ++i) {
      const auto place = asset->Vertices()[i].position;
      reach = {std::max(reach.x, std::abs(place.x)), std::max(reach.y, std::abs(place.y)), 0};
    }
  }
  // Around the feet: where they stand decides who is in front.
  _renderer->SetLocalBounds({{}, {reach.x * 1.5f, reach.y * 1.5f, reach.x * 1.5f}});
  Animator().SetAssets(std::move(front), std::move(back), side);
  // Again with the same position, as the offset comes from the asset that was just set.
  SetRenderPosition(_position);
}

void CharacterRenderer::SetRenderPosition(Vector3 position) {
  // Kept without the offset, so that RenderPosition gives back what was set and offsets don't add
  // up.
  _position = position;
  const float offset = Animator().IsEmpty() ? 0 : Animator().Asset().Offset();
  Owner().SetLocalPosition(position + Vector3{0, offset, 0});
}

void CharacterRenderer::ShowMesh() {
  auto& shown = Animator().Mesh();
  const auto& material = shown.Asset().GetMaterial();
  // Has to run even if the mesh is the same object, because new indices go into that one.
  const auto mesh = shown.Upload();
  if (_renderer->GetMaterial() != material) _renderer->SetMaterial(material);
  if (_renderer->GetMesh() != mesh) _renderer->SetMesh(mesh);
}

}  // namespace Vaziza
