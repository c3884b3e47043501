/*
 * Answers the rename and hatch commands by handing what they carry to the static entry points of
 * two pet screens.
 */
#include "commands/Items.h"
#include "screens/main/CommandTable.h"
#include "screens/pets/UIHatchIntro.h"
#include "screens/pets/UIPetName.h"

namespace Vaziza {

COMMANDS(On<RenamePet>([](auto& command) { UI::UIPetName::Rename(command.Pet, command.Nametag); }),
         On<HatchEgg>([](auto& command) { UI::UIHatchIntro::Ask(command.Egg); }))

}  // namespace Vaziza
