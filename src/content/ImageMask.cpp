/*
 * Picks the colours for the two masks of unseen items: one solid, one a gradient.
 */
#include "content/ImageMask.h"

#include "device/Palettes.h"

namespace Vaziza {

ImageMask ImageMask::RegularSecretItem() { return Solid(UI::DarkGranite::Blackfish); }
ImageMask ImageMask::ContainerSecretItem() { return Gradient(UI::Granite::Bonito(), UI::Granite::Salmon()); }

}  // namespace Vaziza
