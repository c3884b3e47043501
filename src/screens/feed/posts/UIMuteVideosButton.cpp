/*
 * Switches the sound of videos on and off through a shared setting and shows its state as an icon.
 * A press writes the setting first, then draws the icon from it and calls OnToggled.
 */
#include "screens/feed/posts/UIMuteVideosButton.h"

#include "core/signals/AppSignals.h"
#include "device/audio/Settings.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMuteVideosButton, UIView)

void UIMuteVideosButton::Bind() {
  BindPress(*this, [this] {
    Settings::MuteVideos(!Settings::AreVideosMuted());
    ShowIcon();
    if (OnToggled) OnToggled();
  });
}

void UIMuteVideosButton::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::VideoVolumeChanged>([this](auto&) { ShowIcon(); });
  // The setting may have changed while the button was not listening.
  ShowIcon();
}

std::string_view UIMuteVideosButton::Icon() { return Settings::AreVideosMuted() ? "icon-sound-muted" : "icon-sound"; }

void UIMuteVideosButton::ShowIcon() {
  // Both classes are gone through, so that the icon of the former state goes away.
  for (std::string_view icon : {"icon-sound-muted", "icon-sound"}) _muteIcon->EnableInClassList(icon, icon == Icon());
}

void UIMuteVideosButton::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnToggled = nullptr;
}

}  // namespace Vaziza::UI
