/*
 * Shows whether chats are translated automatically, and on a press schedules the command that
 * leads to the settings, without changing the setting itself.
 */
#include "screens/chat/UIAutoTranslateButton.h"

#include "commands/Account.h"
#include "core/signals/AppSignals.h"
#include "l10n/Settings.h"
#include "l10n/strings/screens/chat.h"
#include "ui/VisualElementExtensions.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIAutoTranslateButton, UIView)

void UIAutoTranslateButton::Bind() {
  BindPress(*this, [] { ScheduleCommand(RouteToAutoTranslationSettings()); });
}

void UIAutoTranslateButton::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::AutoTranslateVwChatsChanged>([this](auto&) { SetUp(); });
  // The signal is heard only while displayed, so the setting is read again here in case it changed
  // before.
  SetUp();
}

void UIAutoTranslateButton::SetUp() {
  const bool isOn = Settings::AutoTranslateVwChats.Get();
  EnableInClassList("auto-translate--on", isOn);
  _statusLabel->SetText(isOn ? Strings::enabled : Strings::disabled);
}

}  // namespace Vaziza::UI
