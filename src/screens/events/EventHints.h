#pragma once

// How one plays an event, in three pictures.
namespace Vaziza::UI::EventHints {

void Show(fbs::events::AnyEvent type);          // nothing for events that explain themselves
void ShowIfNeeded(fbs::events::AnyEvent type);  // once for each kind

}  // namespace Vaziza::UI::EventHints
