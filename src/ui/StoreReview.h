#pragma once

namespace Vaziza {

// Asks the user for a rating after a moment of success, where there is a store for it: once a day at most, and never
// again after an answer for good.
class StoreReview {
 public:
  static void ShowPromptIfPossible();
  static bool CanShowPrompt();
};

}  // namespace Vaziza
