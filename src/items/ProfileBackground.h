#pragma once
#include "items/Item.h"

namespace Vaziza {

// What is behind the avatar on a profile: a picture, or a colour that the client knows by name.
struct ProfileBackground final : ItemDescriptor {
  static constexpr std::string_view ColorPrefix = "bg-color-";

  static Ref<const ProfileBackground> Read(const fbs::profileBackground::ProfileBackground* table);  // none for none
  static Ref<const ProfileBackground> OfColor(std::string_view colorName);
  static std::vector<Ref<const ProfileBackground>> Colors();      // that one can choose
  static std::optional<Color> FindColor(std::string_view id);  // as it is in this appearance; none: it is no colour
  flatbuffers::Offset<fbs::profileBackground::ProfileBackground> Serialize(WireBuilder& builder) const;
  ItemDescriptorType Type() const override { return ItemDescriptorType::ProfileBackground; }

  bool AccountBound = false;
  std::string AssetUrl;

  bool IsRemote() const { return !Id.starts_with(ColorPrefix); }  // a picture
  std::string GetAssetUrl(int resolutionTier) const;              // empty: there is none
  std::string GetImageUrl(int resolutionTier) const;
};

class ProfileBackgroundItem final : public ItemOf<ProfileBackground> {
 public:
  using ItemOf::ItemOf;
  static std::vector<Ref<ProfileBackgroundItem>> Read(const fbs::profileBackground::ProfileBackgroundItem& table);
  static std::vector<Ref<ProfileBackgroundItem>> Choices();  // the user's own, those of subscribers, colours
  ItemType Type() const override { return ItemType::ProfileBackground; }
  bool IsPremium = false;
  bool IsLocked() const;  // the user would have to subscribe
};

}  // namespace Vaziza
