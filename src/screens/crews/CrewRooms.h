#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

Ref<UINavigationView> MakeCrewRoomsPage(const std::string& crewId);  // with all of them

}  // namespace Vaziza::UI
