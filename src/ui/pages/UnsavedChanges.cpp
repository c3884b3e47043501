#include "ui/pages/UnsavedChanges.h"

#include "ui/pages/UINavigationController.h"

namespace Vaziza::UI {

bool GoToFirstPage(UINavigationController& pages) {
  while (pages.StackCount() > 1) {
    const auto page = pages.TopView();
    pages.GoBack(false);
    if (pages.IsTop(*page)) return false;
  }
  return true;
}

}  // namespace Vaziza::UI
