/*
 * Builds the modes for closets that serve something other than dressing the user. Each function
 * fills in only what differs from the defaults in ClosetMode, and UICloset reads the fields later:
 * Start and LoadClothes while it sets itself up, OnSave when the user saves. Each of them sets
 * OnSave, so IsOwn() is false and saving hands the outfit to the caller instead of having the user
 * wear it.
 */
#include "screens/closet/ClosetMode.h"

#include "avatar/CharacterOutfit.h"
#include "avatar/ClothingDescriptor.h"
#include "commands/Items.h"
#include "items/ClothingItem.h"
#include "items/IDescriptors.h"
#include "items/OutfitOfTheDayManager.h"
#include "l10n/strings/screens/closet.h"

namespace Vaziza::UI {

ClosetMode ClosetMode::ForOutfitOfTheDay(Ref<const OutfitOfTheDayInfo> info,
                                         std::function<void(const Vaziza::Outfit&)> onSave) {
  // LoadClothes shares the info and so keeps it alive until the clothes are asked for. With
  // LeadsToPost the closet stays open after saving and goes once a post has been created.
  return {.Title = Strings::hashtag_name.Format(info->Hashtag),
          .SaveText = Strings::next,
          .Prompt = ClosetPrompt::ForOOTD(info->Hashtag),
          .Start = Module::Get<OutfitOfTheDayManager>().BuildInitialOutfit(*info),
          .LoadClothes = [info] { return Module::Get<OutfitOfTheDayManager>().GetAllClothingItemsAsync(info, false); },
          .HasLayers = false,
          .HasCamera = false,
          .MustOwnToKeep = true,
          .Sort = FilterTypes::SortType::Type,
          .OnSave = std::move(onSave),
          .LeadsToPost = true};
}

ClosetMode ClosetMode::ForLook(const Vaziza::Outfit& start, std::function<void(const Vaziza::Outfit&)> onSave) {
  // onSave must not be empty here: with KeepsOnLeaving the closet calls it unchecked when it is
  // disposed of without having been saved.
  return {.SaveText = Strings::done, .Start = start, .HasCamera = false, .OnSave = std::move(onSave), .KeepsOnLeaving = true};
}

// Auras and the like would hide the rest of a look.
ClosetMode ClosetMode::ForStyleEvent(std::string title, std::optional<ClosetPrompt> prompt,
                                     const std::optional<Vaziza::Outfit>& start,
                                     std::function<void(const Vaziza::Outfit&)> onSave) {
  // Having any IsAllowed also makes the closet leave out its page of auras.
  const auto isAllowed = [](const ClothingDescriptor& descriptor) {
    return descriptor.ClothingType != ClothingType::Aura && !EventConstants::ExcludedStylePickerItems().contains(descriptor.Id);
  };
  return {.Title = std::move(title),
          .Prompt = std::move(prompt),
          .Start = start,
          .IsAllowed = isAllowed,
          .HasPets = false,
          .OnSave = std::move(onSave)};
}

ClosetMode ClosetMode::ForWorld(const OpenClosetForCustom& command) {
  return {.Title = command.Title,
          .SaveText = command.SaveButtonText,
          .Start = command.Outfit ? std::optional(command.Outfit->Outfit) : std::nullopt,
          .LoadClothes = [pieces = command.Contents]() -> Task<Clothes> {
            std::vector<std::string> ids;
            for (auto& piece : pieces) ids.push_back(piece.DescriptorId);
            // The descriptors are loaded first, because the items below are built from them.
            co_await LoadDescriptors<ClothingDescriptor>(std::move(ids));
            Clothes clothes;
            for (auto& [piece, descriptor] : WithDescriptors(pieces)) {
              // Each piece gets an item of its own, so setting its palette does not recolour what
              // the user owns.
              clothes.push_back(std::make_shared<ClothingItem>(descriptor));
              clothes.back()->ActivePalette = piece.ColorId;
            }
            co_return clothes;
          },
          .HasOwnClothes = command.ShowPlayerInventory,
          .HasOwnPages = false,
          .HasPets = false,
          .HasLooks = false,
          .HasLayers = false,
          .OnSave = [saved = command.SavedCallback](auto& outfit) {
            // OnSave is set even if the command brought no callback. Without it IsOwn() would be
            // true, and saving would dress the user.
            if (saved) saved(std::make_shared<Vaziza::Outfit>(outfit));
          },
          .OnClosedWithoutSaving = command.ClosedWithoutSaving};
}

}  // namespace Vaziza::UI
