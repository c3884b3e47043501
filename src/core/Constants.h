#pragma once
#include <filesystem>

// Values that avatars, items, rooms and the feed share.
namespace Vaziza::Constants {

constexpr Clock::Utc UnixEpoch{};
constexpr float PixelToWorldUnits = std::bit_cast<float>(0x3BF15BEFu);

// How many values the enumerations of the schema have. The counts of the client's own stand beside them.
template <class E, size_t count>
consteval int CountOf(const E (&(*)())[count]) {
  return count;
}
constexpr int IsoDirectionCount = CountOf(fbs::geometry::EnumValuesIsoDirection);
constexpr int ClothingTypeCount = CountOf(fbs::clothing::EnumValuesClothingType);
constexpr int ClothingGroupTypeCount = CountOf(fbs::clothing::EnumValuesClothingGroupType);
constexpr int ItemRarityCount = CountOf(fbs::item::EnumValuesItemRarity);
constexpr int AnnouncementTypeCount = CountOf(fbs::feed::announcements::EnumValuesAnnouncementType);
constexpr int CharacterSideCount = 2;

constexpr std::array<std::string_view, 7> AvatarMouthStates = {
    "PlainMouth", "HappyMouth", "SadMouth", "AwkwardMouth", "FullMouth", "SurprisedMouth", "ScaredMouth"};
constexpr std::array<std::string_view, 8> AvatarEyeStates = {
    "LeftEye", "LeftEyeClosed", "LeftLash", "LeftPupil", "RightEye", "RightEyeClosed", "RightLash", "RightPupil"};

using fbs::clothing::ClothingGroupType;
constexpr std::array FilterTypeGroups = {  // of the closet, as it shows them
    ClothingGroupType::All,      ClothingGroupType::Accessory, ClothingGroupType::Bottom, ClothingGroupType::Extras,
    ClothingGroupType::Eyes,     ClothingGroupType::Eyebrows,  ClothingGroupType::FullBody, ClothingGroupType::Hair,
    ClothingGroupType::Mouth,    ClothingGroupType::Nose,      ClothingGroupType::Shoe,   ClothingGroupType::Top};
constexpr std::string_view DefaultFilterId = "all_default";
constexpr std::string_view LocalBodySizeIdPrefix = "humanoid-size";
constexpr std::string_view DefaultBodySizeId = "humanoid-size-default";

constexpr float ScrollToTopAnimationDuration = 0.5f;
constexpr Vector2 ScrollingVelocityThreshold{0, 1400};

// Where the program keeps what must last. The application sets it when it starts.
const std::filesystem::path& PersistentDataPath();
void Initialize(std::filesystem::path persistentDataPath);

}  // namespace Vaziza::Constants
