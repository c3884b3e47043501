#include "world2d/AvatarManager.h"

namespace Vaziza::VirtualWorld {

MODULE_CLASS(AvatarManager)

}  // namespace Vaziza::VirtualWorld
