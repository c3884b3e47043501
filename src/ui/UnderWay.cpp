/*
 * Keeps one set of keys for work in progress, shared by the whole program. The Connection from
 * BeginOnce() takes its key out when it closes, and ShowUnderWay() checks for that after each
 * yield before it turns the buttons on again.
 */
#include "ui/UnderWay.h"

#include "core/Async.h"
#include "engine/ui/VisualElement.h"
#include "ui/lists/UILoadingCell.h"

namespace Vaziza::UI {

static std::set<std::string> s_underWay;

Connection BeginOnce(const std::string& key) {
  if (!s_underWay.insert(key).second) return {};
  return Connection([key] { s_underWay.erase(key); });
}

bool IsUnderWay(const std::string& key) { return s_underWay.contains(key); }

void ShowUnderWay(Engine::VisualElement& buttons, std::string key) { ShowUnderWay(buttons, std::move(key), buttons); }

void ShowUnderWay(Engine::VisualElement& buttons, std::string key, Engine::VisualElement& sign) {
  // Buttons that are off already are left alone, so repeated calls start no second wait.
  if (!buttons.EnabledSelf() || !IsUnderWay(key)) return;
  buttons.SetEnabled(false);
  Async::Run([buttons = buttons.Share(), sign = sign.Share(), key = std::move(key)]() -> Task<> {
    const Connection end([&] { buttons->SetEnabled(true); }), waiting = ShowLoadingSoon(*sign);
    while (IsUnderWay(key)) co_await Async::Yield();
  });
}

}  // namespace Vaziza::UI
