#pragma once
#include "content/Asset.h"
#include "world2d/furniture/FurnitureDescriptor.h"

namespace Vaziza {
struct PVRTexture;
}

namespace Vaziza::VirtualWorld {

// A kind of furniture, ready to be shown: all its states, from each of the four sides. Sides that the content lacks are
// taken from others, mirrored where that makes sense.
class FurnitureAsset final : public Asset {
 public:
  static constexpr AssetAttribute Attribute{AssetType::Furniture};
  static inline bool NeedsPictures = true;  // where nobody sees it, a piece does without

  static Task<Ref<FurnitureAsset>> LoadAsync(Ref<const FurnitureDescriptor> descriptor);
  static Ref<FurnitureAsset> TryGet(const FurnitureDescriptor& descriptor);  // none unless it is here already
  // From the list of pictures in its archive; the work of LoadAsync, for any thread.
  FurnitureAsset(Ref<const FurnitureDescriptor> descriptor, std::string_view pictureList);

  Ref<const FurnitureDescriptor> Descriptor;
  std::vector<Ref<const FurnitureState>> States;
  std::vector<FurnitureAnchor> Anchors;
  Ref<FurnitureAsset> ChildAsset;  // what it throws; may be none

  // By its name, in any case. From behind, a state that has no such side looks as from the front. None otherwise.
  Ref<const FurnitureState> GetState(std::string_view name, IsoDirection direction) const;
  // The next in order, and round: another state from the same side, another side of the same state.
  Ref<const FurnitureState> GetNextState(const Ref<const FurnitureState>& state) const;
  Ref<const FurnitureState> GetNextDirection(const Ref<const FurnitureState>& state) const;

  PVRTexture LoadTexture() const;  // all pictures; on a worker

 private:
  template <class F>
  Ref<const FurnitureState> FindAfter(const Ref<const FurnitureState>& state, F matches) const;
};

}  // namespace Vaziza::VirtualWorld
