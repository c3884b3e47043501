#pragma once
#include "commands/Items.h"
#include "items/IInventoryManager.h"

namespace Vaziza {

// The pages on which users see all their things.
enum class MyItemsType { Clothing, Furniture, Emotes, Pets, Misc, Sets, Backgrounds };

// What a page lists before anybody filters it. Only the servers know the user's containers.
Task<IInventoryManager::ItemList> GetItemsForType(MyItemsType page, MyItemsMode mode);
IInventoryManager::ItemList GetPetInventoryItems();  // clothes for pets: they stand with them
std::optional<MyItemsType> PageOf(const Item& item);  // where one finds it

// The parts of a page, from what can be given away to what can't.
enum class MyItemsSection { Tradable, InGrab, InEvent, Locked, NonTradable };
MyItemsSection SectionOf(const Item& item, bool isInGrab, bool isInEvent);
// Whether anything of that part can be chosen there.
bool AllowsSelection(MyItemsSection section, MyItemsType page, MyItemsMode mode);

}  // namespace Vaziza
