#include "social/Settings.h"

namespace Vaziza {

std::string Settings::Draft(const std::string& place) {
  const auto drafts = Drafts.Get();
  const auto found = drafts.find(place);
  return found == drafts.end() ? "" : found->second;
}
void Settings::SetDraft(const std::string& place, const std::string& text) {
  auto drafts = Drafts.Get();
  if (text.empty() ? drafts.erase(place) == 0 : std::exchange(drafts[place], text) == text) return;
  Drafts.Set(std::move(drafts));
}

}  // namespace Vaziza
