#pragma once

namespace Vaziza::UI {

class UINavigationController;

// Back to the first page, one by one, as Escape does. False if one of them stays: it asks the user before it goes.
bool GoToFirstPage(UINavigationController& pages);

}  // namespace Vaziza::UI
