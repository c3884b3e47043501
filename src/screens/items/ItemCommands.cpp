/*
 * Carries out the commands that show an item, a pet or an item's properties. A deep link or a pet
 * first has its descriptor loaded and wrapped in a GameItem, which is passed to ShowItemInfo. A
 * route with a full configuration goes through OpenItemInfo, which runs the opening under a key,
 * to OpenItemInfoAsync, which chooses the page and the kind of window. The table at the end ties
 * each command to its handler.
 */
#include "avatar/Pet.h"
#include "commands/Items.h"
#include "commands/People.h"
#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "core/Log.h"
#include "device/Screen.h"
#include "engine/ui/Panel.h"
#include "items/CurrencyDescriptor.h"
#include "items/IDescriptors.h"
#include "items/ItemInfoConfiguration.h"
#include "items/SetDescriptor.h"
#include "net/NetworkExceptions.h"
#include "screens/gacha/box/UIBlindboxSpinItem.h"
#include "screens/items/UIItemInfo.h"
#include "screens/items/UIItemInfoTextLabels.h"
#include "screens/main/CommandTable.h"
#include "screens/main/UICommandExecutor.h"
#include "shop/Gacha.h"
#include "shop/IGachaManager.h"
#include "social/User.h"
#include "ui/pages/UIPanelController.h"
#include "ui/popups/UIBottomDrawer.h"
#include "ui/popups/UIBottomSheet.h"

namespace Vaziza {

using UI::PopupAnimation;

namespace {

// Of what opens a blind box; none for what has the common page.
Task<Ref<UI::UIView>> MakeSpecialView(ItemInfoConfiguration about) {
  // Only a currency with a blind box id gets a page here. OpenItemInfoAsync takes null as the sign
  // to build the common one.
  const auto currency = std::dynamic_pointer_cast<const CurrencyDescriptor>(about.Item->Descriptor());
  const bool isBlindBox = currency && !currency->BlindBoxId.empty();
  if (!isBlindBox) co_return nullptr;
  // Spin details that came with the configuration are kept, and only the gacha in them is
  // replaced. It is awaited before the page is made, so SetUp gets everything at once.
  auto spin = about.BlindBoxSpinConfiguration.value_or(ItemInfoConfiguration::BlindBoxSpinInfo());
  spin.Gacha = co_await Module::Get<IGachaManager>().GetGachaAsync(currency->BlindBoxId);
  about.BlindBoxSpinConfiguration = std::move(spin);
  auto page = UI::UIView::Instantiate<UI::UIBlindboxSpinItemInfo>();
  page->SetUp(std::move(about));
  co_return page;
}

// All of the screen once it is up; at first it rests a fifth below the top.
float RestingPosition() {
  const auto panel = Screen::Panel();
  const float height = panel ? panel->GetScaledDisplayHeight() : 0;
  // With a height of 800 and a safe area of 40 at the top this gives 160 - 40 - 44 = 76. A low
  // window, or no panel and so a height of 0, would give a negative position without the max.
  return std::max(0.2f * height - Screen::SafeArea().Top - 44, 0.0f);
}

void RestAnew(UI::UIView& view) {
  auto* drawer = UI::UIBottomSheet::TryGetDrawer(view);
  const float position = RestingPosition();
  // This runs on every change of geometry, and most of what follows is needed only if the position
  // really differs.
  if (!drawer || drawer->HalfExpandedPosition == position) return;
  drawer->HalfExpandedPosition = position;
  // Only a drawer that rests half expanded and already has a layout is moved at once. Any other
  // just keeps the new position for the next time it half expands.
  if (drawer->State() == UI::DrawerState::HalfExpanded && drawer->Layout().height > 0) drawer->HalfExpand(true);
}

UI::PopupConfig SheetConfig() {
  return UI::PopupConfig::BottomSheet({.Style = UI::BottomSheetStyle::Transparent,
                                       .HalfExpandedPosition = RestingPosition(),
                                       .IsHalfExpanded = true,
                                       .IsHalfExpandable = true,
                                       .HasInertia = true,
                                       .AnimatesParentBackground = false});
}

void Open(const RouteToItemInfo& command, Ref<UI::UIView> view, PopupAnimation animation, UI::PopupConfig config) {
  // The origin is held weakly and may have gone while the page was loading. Then the view opens as
  // a plain popup.
  if (command.PopoverOrigin.lock()) {
    ScheduleCommand(OpenPopover{.View = view,
                                .Origin = command.PopoverOrigin,
                                .OnClosed = command.OnClosed,
                                .ParentView = command.ParentView,
                                .Animation = animation,
                                .Config = config});
  } else {
    ScheduleCommand(OpenPopup{.View = view,
                              .OnClosed = command.OnClosed,
                              .ParentView = command.ParentView,
                              .Animation = animation,
                              .Config = config});
  }
}

// Takes the command by value, as the coroutine can go on after the caller's reference has ended.
Task<> OpenItemInfoAsync(RouteToItemInfo command) {
  auto view = co_await MakeSpecialView(*command.Configuration);
  if (!view) {
    view = UI::UIItemInfo::Instantiate(*command.Configuration);
    // Captures a plain pointer, since the callbacks are registered on the view itself and a Ref in
    // them could keep it alive.
    const auto rest = [view = view.get()] { RestAnew(*view); };  // the window may take another size, or turn
    view->RegisterCallback<Engine::GeometryChangedEvent>(rest).Keep();
    view->RegisterCallback<Engine::AttachToPanelEvent>(rest).Keep();
    co_return Open(command, view, PopupAnimation::SlideInBottom, SheetConfig());
  }
  // Only a blind box page gets this far; the common page has returned above, so
  // ForceFullscreenPanel doesn't affect it.
  if (!command.ForceFullscreenPanel) co_return Open(command, view, PopupAnimation::FadeIn, {});
  auto panel = UI::UIView::Instantiate<UI::UIPanelController>();
  panel->SetMainPanel(view);
  ScheduleCommand(OpenModal{.View = panel, .ParentView = command.ParentView, .Animation = PopupAnimation::FadeIn});
}

void OpenItemInfo(const RouteToItemInfo& command, UICommandExecutor& executor) {
  if (!command.Configuration || !command.Configuration->Item) return;
  const auto& about = *command.Configuration;
  // The mode is part of the key, so the same item in two modes counts as two openings.
  const auto key = fmt::format("item {} {}", about.Item->Key().ToString(), int(about.Mode));
  executor.RunOnce(key, [command](Ref<AsyncContext>) -> Task<> {
    // A failure to load or build the page ends here as a line in the log, and no page opens.
    try {
      co_await OpenItemInfoAsync(command);
    } catch (const std::exception& error) {
      Log::Error("The page about {} can't be opened: {}", command.Configuration->Item->Id, error.what());
    }
  });
}

void OpenItemLink(const RouteToItemDeepLink& command, UICommandExecutor& executor) {
  // Descriptors can't be loaded before their module is there, so a link that comes earlier is
  // dropped.
  if (!Module::TryGet<IDescriptors>()) return;
  executor.RunAsync([id = command.ItemId](Ref<AsyncContext>) -> Task<> {
    try {
      const auto descriptor = co_await LoadDescriptor<ItemDescriptor>(id);
      ItemStack stack;
      if (dynamic_cast<const SetDescriptor*>(descriptor.get())) {  // those that one owns name it, too
        stack.Metadata = std::make_shared<ItemMetaData>(ItemMetaData{.SetMetadata = SetMetadata{id}});
      }
      ShowItemInfo({.Item = GameItem::Of(descriptor, std::move(stack))});
    } catch (const MissingDescriptorException&) {
      // Only a missing descriptor is handled here. Other exceptions leave the coroutine for the
      // executor.
      Log::Warning("A link leads to {}, which there is not", id);
    }
  });
}

void OpenPetOf(const OpenPetModal& command) {
  const auto pet = command.Owner->Outfit ? command.Owner->Outfit->Pet() : nullptr;
  if (!pet) return;
  Async::Run([pet]() -> Task<> {
    auto descriptor = co_await LoadDescriptor<CharacterDescriptor>(pet->DescriptorId);
    // The pet's own metadata, binding and info go into the item, so that the page is about this
    // pet and not just its kind.
    const PetItem item(descriptor, {.IsAccountBound = pet->IsAccountBound, .Metadata = pet->Metadata}, pet->Info);
    ShowItemInfo({.Item = item.ToGameItem(1)});
  });
}

}  // namespace

COMMANDS(On<RouteToItemInfo>(OpenItemInfo), On<RouteToItemDeepLink>(OpenItemLink), On<OpenPetModal>(OpenPetOf),
         On<RouteToItemProperties>([](auto& command) {
           ScheduleCommand(OpenPopup{.View = UI::UIItemProperties::Instantiate(command.TextLabels),
                                     .Config = UI::PopupConfig::ActionSheet()});
         }))

}  // namespace Vaziza
