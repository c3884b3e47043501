/*
 * Translates profile backgrounds between wire tables and descriptors, and gathers those a user can
 * pick from. A colour is a descriptor without pictures: its id is a prefix and a name, and
 * FindColor turns that id back into a colour through the same table that Colors lists. Owned items
 * come from stacks on the wire, while the premium and colour items that Choices appends are made
 * on the spot from a descriptor alone.
 */
#include "items/ProfileBackground.h"

#include "base/Text.h"
#include "device/Palettes.h"
#include "items/GameItem.h"
#include "items/IDescriptors.h"
#include "items/OwnedItems.h"
#include "items/StackReader.h"
#include "net/WireBuilder.h"
#include "shop/IPremiumManager.h"

namespace Vaziza {

Ref<const ProfileBackground> ProfileBackground::Read(const fbs::profileBackground::ProfileBackground* table) {
  using flatbuffers::GetString;
  if (!table) return nullptr;
  auto background = std::make_shared<ProfileBackground>();
  background->Id = GetString(table->id());
  // The name and the shop attributes come with the metadata; without it they keep their defaults.
  if (table->metadata()) background->SetMetadata(table->metadata());
  background->AccountBound = table->account_bound();
  background->AssetUrl = GetString(table->asset_url());
  background->ImageUrl = GetString(table->image_url());
  background->ThumbnailUrl = GetString(table->thumbnail_url());
  return background;
}

Ref<const ProfileBackground> ProfileBackground::OfColor(std::string_view colorName) {
  auto background = std::make_shared<ProfileBackground>();
  // "Red" becomes the id "bg-color-Red". The prefix is what makes IsRemote false and lets
  // FindColor recognise it.
  background->Id = fmt::format("{}{}", ColorPrefix, colorName);
  background->Name = colorName;
  return background;
}

namespace {

struct NamedColor {
  std::string_view name;
  Color light, dark;
};

// The first two are no choice: nothing, and what is there when nobody has chosen.
std::span<const NamedColor> NamedColors() {
  using UI::Basic;
  // The order counts: Colors skips the first two entries by position, so a new colour to choose
  // belongs after them.
  static constexpr NamedColor colors[] = {{"Transparent", {0.5f, 0.5f, 0.5f, 0}, {0.5f, 0.5f, 0.5f, 0}},
                                          {"Default", UI::LightGranite::Catfish, UI::DarkGranite::Catfish},
                                          {"Red", Basic::Red, Basic::Red},
                                          {"Orange", Basic::Orange, Basic::Orange},
                                          {"Yellow", Basic::Yellow, Basic::Yellow},
                                          {"Green", Basic::Green, Basic::Green},
                                          {"Blue", Basic::Blue, Basic::Blue},
                                          {"Purple", Basic::Purple, Basic::Purple},
                                          {"Pink", Basic::Pink, Basic::Pink},
                                          {"Brown", Basic::Brown, Basic::Brown},
                                          {"Grey", Basic::Grey, UI::DarkGranite::Salmon},
                                          {"Black", Basic::Black, Basic::Black}};
  // The span may outlive this call only because the array is static.
  return colors;
}

}  // namespace

std::vector<Ref<const ProfileBackground>> ProfileBackground::Colors() {
  std::vector<Ref<const ProfileBackground>> all;
  // Leaves the ten from Red to Black. FindColor still resolves Transparent and Default, so ids
  // with those names have a colour though nobody is offered them.
  for (auto& color : NamedColors().subspan(2)) all.push_back(OfColor(color.name));
  return all;
}

std::optional<Color> ProfileBackground::FindColor(std::string_view id) {
  if (!id.starts_with(ColorPrefix)) return std::nullopt;
  for (auto& color : NamedColors()) {
    // The prefix must match exactly, the name in any case: "bg-color-red" finds Red,
    // "BG-COLOR-red" does not. A name that is not in the table gives none, although IsRemote calls
    // such an id no picture.
    if (EqualsIgnoreCaseAscii(id.substr(ColorPrefix.size()), color.name)) {
      return UI::ForAppearance(color.light, color.dark);
    }
  }
  return std::nullopt;
}

flatbuffers::Offset<fbs::profileBackground::ProfileBackground> ProfileBackground::Serialize(
    WireBuilder& builder) const {
  auto text = [&](const std::string& value) {
    // A null offset leaves the field out of the table. Read turns a missing string into an empty
    // one, so nothing is lost.
    return value.empty() ? flatbuffers::Offset<flatbuffers::String>() : builder.Text(value);
  };
  const auto id = builder.Text(Id);
  flatbuffers::Offset<fbs::item::DescriptorMetadata> metadata;
  // Strings and inner tables must be finished before the outer table is begun, as FlatBuffers
  // can't nest them. The name travels inside the metadata, so it is written only if there are shop
  // attributes.
  if (ShopAttributes) metadata = DescriptorMetadata{Name, *ShopAttributes}.Serialize(builder);
  const auto asset = text(AssetUrl), image = text(ImageUrl), thumbnail = text(ThumbnailUrl);
  return fbs::profileBackground::CreateProfileBackground(builder, id, AccountBound, metadata, asset, image, thumbnail);
}

namespace {

std::string UrlOfTier(const std::string& url, int resolutionTier) {
  // With tier 2, "a/b" becomes "a/b@2x". An empty address stays empty, so that callers can still
  // tell that there is no picture.
  return url.empty() ? "" : fmt::format("{}@{}x", url, resolutionTier);
}

}  // namespace

std::string ProfileBackground::GetAssetUrl(int resolutionTier) const { return UrlOfTier(AssetUrl, resolutionTier); }
std::string ProfileBackground::GetImageUrl(int resolutionTier) const { return UrlOfTier(ImageUrl, resolutionTier); }

std::vector<Ref<ProfileBackgroundItem>> ProfileBackgroundItem::Read(
    const fbs::profileBackground::ProfileBackgroundItem& table) {
  const auto descriptor = GetDescriptor<ProfileBackground>(flatbuffers::GetString(table.descriptor_id()));
  return ReadStacks<ProfileBackgroundItem>(table, descriptor, [&](ProfileBackgroundItem& item, bool isBound) {
    // What is equipped is counted separately for the bound and the free stack, just as the amounts
    // are.
    item.SetInUseCount(isBound ? table.account_bound_equipped() : table.equipped());
  });
}

std::vector<Ref<ProfileBackgroundItem>> ProfileBackgroundItem::Choices() {
  // The order of the result is that of these steps: owned, premium, colours. Nothing here removes
  // a background that appears in more than one of them.
  auto all = OwnedItems<ProfileBackgroundItem>();
  auto add = [&](const std::vector<Ref<const ProfileBackground>>& backgrounds, bool isPremium) {
    for (auto& background : backgrounds) {
      all.push_back(std::make_shared<ProfileBackgroundItem>(background));
      all.back()->IsPremium = isPremium;
    }
  };
  // Without a premium manager its backgrounds are left out, and the others are still offered.
  if (auto* premium = Module::TryGet<IPremiumManager>()) add(premium->ProfileBackgrounds(), true);
  add(ProfileBackground::Colors(), false);
  return all;
}

bool ProfileBackgroundItem::IsLocked() const {
  const auto* premium = Module::TryGet<IPremiumManager>();
  // A pending subscription unlocks as an active one does. If there is no manager to ask, premium
  // items count as locked; items that are not premium never do.
  return IsPremium && !(premium && premium->IsSubscriptionActiveOrPending());
}

}  // namespace Vaziza
