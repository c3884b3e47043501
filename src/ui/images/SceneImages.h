#pragma once
#include "ui/images/UIImage.h"
#include "world/SceneInPicture.h"

namespace Vaziza {

namespace UI {

// Shows a scene of the program by its name, a new one each time: as it is when it has been built, or as long as the
// element shows it. The callback may change it before that.
void LoadScene(UIImage& image, std::string scene, bool animated = true,
               std::function<void(VirtualScene&)> onLoad = nullptr);

}  // namespace UI

}  // namespace Vaziza
