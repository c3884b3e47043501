#pragma once
#include "items/ItemDescriptor.h"
#include "world2d/furniture/FurnitureState.h"

namespace Vaziza {

using fbs::furniture::FurnitureType;
using fbs::furniture::MovePattern;
using fbs::room::iso::RenderLayer;

std::string DisplayName(FurnitureType type);  // of the category, for users

// What can be done with a piece of furniture.
struct FurnitureAction {
  std::vector<fbs::furniture::FurnitureVWAction> VirtualWorld{};  // by tapping it; the first counts
  std::vector<fbs::furniture::FurnitureDesignAction> Design{};    // while the room is furnished
  std::vector<fbs::furniture::CollisionAction> Collision{};       // by walking into it

  bool Allows(fbs::furniture::FurnitureDesignAction action) const {
    return std::ranges::find(Design, action) != Design.end();
  }
};

// What only some kinds have.
struct BackdropModifier {
  std::vector<Color> Colors;  // one or two; otherwise it is a picture
  std::string PortraitUrl, LandscapeUrl;
};
struct TipJarModifier {
  std::optional<Color> BackgroundColor;
};
struct UserGrabModifier {
  std::optional<Color> BackgroundColor;
};

// A kind of furniture.
struct FurnitureDescriptor final : ItemDescriptor {
  // A state as servers describe it from one side, with the names of its pictures.
  struct RenderState {
    Ref<VirtualWorld::FurnitureState> State{};
    std::vector<std::string> Images{};
    std::vector<VirtualWorld::FurnitureAnchor> Anchors{};
  };

  static Ref<const FurnitureDescriptor> Read(const fbs::furniture::FurnitureDescriptor& table);
  ItemDescriptorType Type() const override { return ItemDescriptorType::Furniture; }

  Vaziza::RenderLayer RenderLayer = Vaziza::RenderLayer::Furniture;
  Vaziza::FurnitureType FurnitureType = Vaziza::FurnitureType::Misc;
  Vaziza::MovePattern MovePattern = Vaziza::MovePattern::NONE;
  bool IsWalkable = false;
  FurnitureAction Action;
  std::string ChildDescriptorId;  // of what it throws, if it throws
  std::variant<std::monostate, BackdropModifier, TipJarModifier, UserGrabModifier> Modifier;
  // Each state four times, in the order of RenderDirections. Sides that servers left out have no State.
  std::vector<RenderState> RenderStates;

  bool HasUseAction() const { return !Action.VirtualWorld.empty(); }
  bool IsFlat() const;  // it hangs on a wall, or is one
};

constexpr std::array RenderDirections{IsoDirection::FrontRight, IsoDirection::BackRight, IsoDirection::BackLeft,
                                      IsoDirection::FrontLeft};

}  // namespace Vaziza
