/*
 * Turns the wire form of a furniture kind into a FurnitureDescriptor. Read copies the plain
 * fields, picks the modifier, then calls ReadState for each state name from each side.
 * RenderStates thus has a fixed layout: the sides of one state lie next to each other in the order
 * of RenderDirections. StateTable in FurnitureAsset.cpp finds state and side by index alone and
 * depends on that layout.
 */
#include "world2d/furniture/FurnitureDescriptor.h"

#include "l10n/strings/world2d/furniture.h"
#include "net/WireRead.h"
#include "rooms/WireConversions.h"

namespace Vaziza {

namespace {

using flatbuffers::GetString;
using VirtualWorld::FurnitureAnchor;
using VirtualWorld::FurnitureState;

template <class E>
std::vector<E> ReadList(const flatbuffers::Vector<E>* list) {
  return list ? std::vector<E>(list->begin(), list->end()) : std::vector<E>();
}

std::optional<Color> ReadColor(const fbs::misc::Color* color) {
  return color ? std::optional(ToEngine(*color)) : std::nullopt;
}

const fbs::furniture::FurnitureStateAngle* AngleOf(const fbs::furniture::FurnitureState& state,
                                                   IsoDirection direction) {
  switch (direction) {
    case IsoDirection::FrontRight: return state.front_right();
    case IsoDirection::FrontLeft: return state.front_left();
    case IsoDirection::BackRight: return state.back_right();
    case IsoDirection::BackLeft: break;
  }
  return state.back_left();
}

FurnitureDescriptor::RenderState ReadState(const std::string& name, const fbs::furniture::FurnitureState& table,
                                           IsoDirection direction) {
  const auto* angle = AngleOf(table, direction);
  // An entry without State still takes its place in RenderStates; StateTable fills the gap from
  // another side.
  if (!angle) return {};
  const Vector3 bounds = ToEngine(angle->max_bounds());
  // The bounds lose their signs, so (-2, 1, 3) becomes (2, 1, 3). A cycle_duration of 1500 becomes
  // 1.5.
  FurnitureDescriptor::RenderState result{.State = std::make_shared<FurnitureState>(FurnitureState{
      .Name = name,
      .IsActive = !table.inactive(),
      .Direction = direction,
      .Bounds = {std::abs(bounds.x), std::abs(bounds.y), std::abs(bounds.z)},
      .CycleDuration = float(table.cycle_duration()) / 1000})};
  result.Images = Texts(angle->image_files());
  for (int i = 0; angle->anchors() && i < int(angle->anchors()->size()); ++i) {
    const auto& anchor = *angle->anchors()->Get(i);
    const Vector3 position = ToEngine(anchor.position());
    // Its z changes sign, as it does for the places of pictures in MakePart.
    result.Anchors.push_back({.State = result.State,
                              .Index = i,
                              .Position = {position.x, position.y, -position.z},
                              .AvatarState = GetString(anchor.avatar_state()),
                              .AvatarDirection = anchor.iso_direction()});
  }
  return result;
}

}  // namespace

std::string DisplayName(FurnitureType type) {
  // Found by the number of the type, so the names have to stand in the order of the enum. The
  // assertion only compares the counts: two names swapped would still compile.
  static constexpr std::array names{
      Strings::furniture_misc,     Strings::furniture_seating,    Strings::furniture_table,
      Strings::furniture_exterior, Strings::furniture_decor,      Strings::furniture_wall,
      Strings::furniture_walldecor, Strings::furniture_block,     Strings::furniture_floor,
      Strings::furniture_goldbar,  Strings::furniture_door,       Strings::furniture_crewbanner,
      Strings::furniture_portrait, Strings::furniture_projectile, Strings::furniture_usergrab,
      Strings::furniture_tipjar,   Strings::furniture_backdrop};
  static_assert(names.size() == size_t(FurnitureType::MAX) + 1);
  // A value read from the wire may lie beyond MAX, and would index past the end of the array.
  if (type > FurnitureType::MAX) throw Error(fmt::format("there is no type of furniture {}", int(type)));
  return names[size_t(type)];
}

// These types lose their depth in StateTable; all but Wall also get a pivot with x at 0.
bool FurnitureDescriptor::IsFlat() const {
  return FurnitureType == Vaziza::FurnitureType::Wall || FurnitureType == Vaziza::FurnitureType::Door ||
         FurnitureType == Vaziza::FurnitureType::WallDecor;
}

Ref<const FurnitureDescriptor> FurnitureDescriptor::Read(const fbs::furniture::FurnitureDescriptor& table) {
  auto descriptor = std::make_shared<FurnitureDescriptor>();
  descriptor->Id = GetString(table.id());
  descriptor->Name = GetString(table.name());
  descriptor->ThumbnailUrl = GetString(table.thumbnail_url());
  descriptor->ImageUrl = GetString(table.image_url());
  descriptor->SetShopAttributes(Vaziza::ShopAttributes::Read(table.shop_attributes()));
  descriptor->RenderLayer = table.render_layer();
  descriptor->FurnitureType = table.type();
  descriptor->MovePattern = table.move_pattern();
  // A floor is walkable even if the table says otherwise.
  descriptor->IsWalkable = table.walkable() || table.type() == Vaziza::FurnitureType::Floor;
  if (auto* action = table.action()) {
    descriptor->Action = {ReadList(action->vw()), ReadList(action->design()), ReadList(action->collision())};
  }
  // For other patterns the id stays empty, and that is how Load knows there is no child.
  if (descriptor->MovePattern == Vaziza::MovePattern::FireProjectile) {
    descriptor->ChildDescriptorId = GetString(table.child_descriptor_id());
  }
  // The table carries at most one kind of modifier; with none of these three, Modifier stays
  // monostate.
  if (auto* backdrop = table.modifier_as_FurnitureDescriptorModifierBackdrop()) {
    BackdropModifier modifier{{}, GetString(backdrop->portrait_url()), GetString(backdrop->landscape_url())};
    for (auto* color : Entries(backdrop->colors())) modifier.Colors.push_back(ToEngine(*color));
    descriptor->Modifier = std::move(modifier);
  } else if (auto* tipJar = table.modifier_as_FurnitureDescriptorModifierTipJar()) {
    descriptor->Modifier = TipJarModifier{ReadColor(tipJar->background_color())};
  } else if (auto* grab = table.modifier_as_FurnitureDescriptorModifierUserGrab()) {
    descriptor->Modifier = UserGrabModifier{ReadColor(grab->background_color())};
  }

  std::set<std::string, std::less<>> names;  // the first state of a name counts
  for (auto* pair : Entries(table.states())) {
    auto name = GetString(pair->key());
    // The value is checked before the name is inserted, so an entry without a value does not use
    // up its name: a later one can still count.
    if (!pair->value() || !names.insert(name).second) continue;
    for (auto direction : RenderDirections) {
      descriptor->RenderStates.push_back(ReadState(name, *pair->value(), direction));
    }
  }
  return descriptor;
}

}  // namespace Vaziza
