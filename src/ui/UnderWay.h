#pragma once
#include "base/Connection.h"

namespace Vaziza {

namespace Engine {
class VisualElement;
}

namespace UI {

// What users have asked for and what isn't answered yet. It belongs to no page: whoever leaves one meanwhile and comes
// back finds it at work, and is told once what came of it.
//
//   Async::Run([id, self]() -> Task<> {
//     const Connection end = BeginOnce("buy " + id);
//     if (!end) co_return;
//     ShowUnderWay(*self->_button, "buy " + id);  // also where the page is set up
//     Tell(co_await Buy(id));
//   });
Connection BeginOnce(const std::string& key);  // until it closes; none: that is under way already
bool IsUnderWay(const std::string& key);

// Until then the buttons are off. After a second they say why, or something around them does.
void ShowUnderWay(Engine::VisualElement& buttons, std::string key);
void ShowUnderWay(Engine::VisualElement& buttons, std::string key, Engine::VisualElement& sign);

}  // namespace UI

}  // namespace Vaziza
