/*
 * Connects the commands about items to the screens that answer them. My items and the item picker
 * open in full screen through the game, while the recycling confirmation and the choice of a
 * collection open themselves with the items and the callback from the command.
 */
#include "commands/Items.h"
#include "commands/PopupCommands.h"
#include "screens/inventory/UIMyItems.h"
#include "screens/inventory/UIMyItemsRecycleConfirmation.h"
#include "screens/inventory/UISelectInventoryCollection.h"
#include "screens/main/CommandTable.h"
#include "ui/IGame.h"

namespace Vaziza {

static void OpenPicker(IGame& game, const OpenItemPicker& command) {
  auto context = std::make_shared<MyItemsContext>();
  context->Token = command.Token;
  // Only this mode sets a selection mode and the button for adding; for the others the context
  // keeps its defaults and carries just the token.
  if (command.Mode == MyItemsMode::UserGrabMultipleSelectPicker) {
    context->SelectionMode = MyItemsSelectionMode::SingleItem;
    context->ShowAddItemsButton = true;
  }
  game.OpenInFullScreen({.View = UI::UIMyItemsInventory::Instantiate(command.Mode, context)});
}

COMMANDS(OnGame<OpenMyItems>([](IGame& game, auto&) {
           game.OpenInFullScreen({.View = UI::UIView::Instantiate<UI::UIMyItems>()});
         }),
         OnGame<OpenItemPicker>(OpenPicker), On<ConfirmRecycling>([](auto& command) {
           UI::UIMyItemsRecycleConfirmation::Open(command.Items, command.OnRecycled);
         }),
         On<ChooseInventoryCollection>([](auto& command) {
           UI::UISelectInventoryCollection::Open(command.Items, command.OnAdded);
         }))

}  // namespace Vaziza
