#pragma once
#include "base/EnumNames.h"
#include "commands/AppCommand.h"
#include "commands/PopupConfig.h"
#include "core/signals/Types.h"
#include "items/ClothingEntity.h"

// Commands about items, the closet and the inventory.
namespace Vaziza {

class CharacterInventoryItem;
struct ItemInfoTextLabel;
class Outfit;
struct OutfitOfTheDayInfo;
struct CharacterOutfit;
struct CurrencyCost;
struct ItemInfoConfiguration;
enum class SubmitOotdSource;

// What the user's things are shown for.
enum class MyItemsMode {
  Browser, TradePicker, UserGrabMultipleSelectPicker, MarketplacePicker, ShowcasesPicker, InventoryCollectionsPicker,
};
ENUM_NAMES(MyItemsMode, Browser, TradePicker, UserGrabMultipleSelectPicker, MarketplacePicker, ShowcasesPicker,
           InventoryCollectionsPicker)

struct OpenBackpack {};  // what an event gives
struct OpenMyItems {};
// Lets the user choose among their things. What they choose comes in a signal that bears the token of whoever asked
// (items/InventorySignals.h): AddToGrab for one's own machine, MarketplaceItemPicked for a listing. For a trade and for
// the showcase the item's page opens, with the trade's token, and does the rest; the picker closes with
// Signals::ItemAddedToTrade.
//
//   ScheduleCommand(OpenItemPicker{MyItemsMode::TradePicker, trade.Token});
struct OpenItemPicker {
  MyItemsMode Mode;
  std::string Token{};
};
struct OpenCloset {
  UI::PopupAnimation Animation = UI::PopupAnimation::SlideInBottom;
  std::string PageId = "all";
};
struct OpenPetCloset {
  Ref<Vaziza::PetItem> PetItem;
  UI::PopupAnimation Animation = UI::PopupAnimation::SlideInBottom;
};
struct OpenClosetForStyleChallenge {};
struct OpenClosetForOOTD {  // the outfit of the day
  Ref<const OutfitOfTheDayInfo> Info{};
  std::optional<Vaziza::SubmitOotdSource> SubmitOotdSource{};  // none: a post in the feed
  Ref<const CurrencyCost> Reward{};
  Weak<Engine::VisualElement> Origin{};  // who asked: disabled while the information is fetched
};
struct OpenClosetForCustom {
  std::string Title;
  std::function<void(Ref<Vaziza::Outfit>)> SavedCallback;
  std::vector<ClothingEntity> Contents{};  // that is lent
  bool ShowPlayerInventory = true;
  Ref<const CharacterOutfit> Outfit{};
  std::string SaveButtonText{};
  bool DefaultToFirstTab = false;
  std::function<void()> ClosedWithoutSaving{};
};
struct RouteToClosetCamera {
  Ref<const Vaziza::Outfit> Outfit{};  // none: what the user wears
  fbs::geometry::IsoDirection RotationDirection = fbs::geometry::IsoDirection::FrontRight;
};
struct RouteToItemInfo {
  Ref<const ItemInfoConfiguration> Configuration;
  Weak<Engine::VisualElement> ParentView{};
  Weak<Engine::VisualElement> PopoverOrigin{};
  UI::PopupClosed OnClosed{};
  bool ForceFullscreenPanel = false;
};
struct RouteToItemDeepLink {
  std::string ItemId;
  fbs::item::GameItemType ItemType;
};
struct RouteToItemProperties {
  std::vector<Ref<const ItemInfoTextLabel>> TextLabels;
};
struct RouteToSavedItems {
  enum class SavedTab { Items, Looks };
  SavedTab Tab = SavedTab::Items;
};
struct RouteToGiftPicker {
  std::string UserId;
};

// What the page of an item leaves to others. Menus leave out what nobody carries out.
struct ConfirmRecycling {  // the user may still choose how many
  std::vector<Ref<const GameItem>> Items;
  std::function<void()> OnRecycled{};
};
struct ChooseInventoryCollection {  // to put them into
  std::vector<Ref<const GameItem>> Items;
  std::function<void()> OnAdded{};
};
struct RenamePet {  // if it can have another name
  Ref<const GameItem> Pet;
  Ref<const CharacterInventoryItem> Nametag{};  // none: the name that is free, or any nametag
};
struct HatchEgg {  // asks first; Signals::ContainerHatched tells who was in it
  Ref<const GameItem> Egg;
};

}  // namespace Vaziza
