/*
 * Gives developers switches for settings and for what is drawn, a few tools, and a page that plays
 * each kind of haptic feedback. Bind ties the controls to their actions once; OnDisplayBegin then
 * sets those that mirror live state whenever the page comes up, without setting off their actions.
 * Some switches are tied to settings, while the drawing ones act directly on the room's nodes or
 * on elements of the screen. The haptics page turns Taptic::TapticsOn on while it is displayed and
 * puts the former value back when it goes.
 */
#include "screens/settings/DeveloperSettings.h"

#include "commands/PopupCommands.h"
#include "commands/Toasts.h"
#include "content/IAssetManager.h"
#include "content/IDownloadManager.h"
#include "core/Async.h"
#include "core/signals/AppSignals.h"
#include "device/Screen.h"
#include "device/PerformanceSettings.h"
#include "device/Taptic.h"
#include "engine/scene/Node.h"
#include "l10n/strings/screens/settings.h"
#include "net/MediaProcessorManager.h"
#include "rooms/CurrentRoom.h"
#include "screens/main/UIDebugInfo.h"
#include "screens/room/Settings.h"
#include "screens/season/UISeasonPassSettings.h"
#include "screens/settings/Settings.h"
#include "shop/ClientValidation.h"
#include "shop/ShopManager.h"
#include "ui/Settings.h"
#include "ui/fields/UISettingToggle.h"
#include "world/Room.h"

namespace Vaziza::UI {

VIEW_CLASS(UIDeveloperSettings, UISettingsView)
VIEW_CLASS(UIHapticsTests, UISettingsView)

namespace {

// Each pair holds the name of a toggle on this page and the name of the node in the room that it
// shows or hides.
constexpr std::pair<std::string_view, std::string_view> DrawnNodes[] = {
    {"_drawAvatars", "Characters"}, {"_drawSubfloor", "Floor"}, {"_drawFurniture", "Furniture"}};
// Here the second name is that of an element in the screen's tree, looked up by FindOnScreen at
// each use.
constexpr std::pair<std::string_view, std::string_view> DrawnElements[] = {{"_drawIndicators", "_indicators"},
                                                                           {"_drawChat", "_world"}};

// Does nothing outside a room, or if the room has no node of that name. The handle from FollowRoom
// is held just until this function returns, so the choice isn't carried into rooms entered later.
void DrawInRoom(std::string_view name, bool isDrawn) {
  const auto once = FollowRoom([=](VirtualWorld::Room* room) {
    auto* node = room ? room->Owner().Find(name) : nullptr;
    if (node) node->SetActive(isDrawn);
  });
}

// Null if there is no root yet or nothing of that name, so callers have to check. The element is
// looked up afresh and not kept, since screens come and go.
Ref<Engine::VisualElement> FindOnScreen(std::string_view name) {
  auto root = Screen::Root();
  return root ? root->Q(name) : nullptr;
}

// Takes a snapshot of both queues as text; it doesn't change while the popup is open. Without a
// download manager its half stays empty.
void ShowQueues() {
  auto* downloads = Module::TryGet<IDownloadManager>();
  auto view = Engine::Make<UIView>();
  auto label = UILabel::PreLocalized(fmt::format("Function Queue\n{}\n\nDownload Queue\n{}", Async::DebugDump(),
                                                 downloads ? downloads->DebugDump() : ""));
  label->Style().SetColor(Color::White());
  // Starts below the part of the screen that a notch or status bar may cover.
  label->Style().SetMarginTop(Screen::SafeArea().Top + 4);
  label->Style().SetMarginLeft(4);
  view->Add(label);
  // Takes the bare pointer: a Ref in the view's own callback would make the view hold itself and
  // never be freed.
  BindPress(*view, [view = view.get()] { ClosePopupOrNavigateBack(*view); });
  ScheduleCommand(OpenPopup{.View = view, .ShouldBeQueued = true});
}

}  // namespace

void UIDeveloperSettings::Bind() {
  NavigationItem().SetTitle(Strings::developer);
  // These five are tied to settings, unlike the drawing toggles below, which change only what is
  // there at the moment.
  Keeps("_disableClientValidation", DisableClientValidation);
  Keeps("_recordingGesture", Settings::AllowRecordingGesture);
  Keeps("_usePassthroughVideo", Settings::UsePassthroughVideoPreset);
  Keeps("_disableImageLoad", Settings::DisableImageLoading);
  Keeps("_immediateSignOut", Settings::ImmediateSignOut);
  for (auto [toggle, node] : DrawnNodes) OnToggle(toggle, [node](bool isOn) { DrawInRoom(node, isOn); });
  for (auto [toggle, name] : DrawnElements) {
    OnToggle(toggle, [name](bool isOn) {
      // The element may be missing from the current screen; then the toggle has no effect.
      if (auto element = FindOnScreen(name)) element->SetDisplay(isOn);
    });
  }
  Offers("_uiAnimationScale", {.Title = "Animations",
                               .Names = {Strings::scale_0_5x, Strings::scale_1x, Strings::scale_2x, Strings::scale_5x,
                                         Strings::scale_10x},
                               .Get = [] { return Settings::AnimationScale.Get(); },
                               .Set = [](int scale) {
                                 Settings::AnimationScale.Set(scale);
                                 // Sent after the new scale is set, so that whoever reads the
                                 // setting on this signal finds the new value.
                                 Signal::Dispatch(Signals::PerformanceSettingChanged());
                               }});
  Find<UISettingQuantity>("_saleImpressionSample")
      .RegisterCallback<Engine::IntChangeEvent>([](auto& change) {
        // Goes straight into the running shop manager and into no setting. Without a shop the
        // change is dropped.
        if (auto* shop = ShopManager::Instance()) shop->SaleImpressionSampleRate = change.newValue;
      })
      .Keep();
  Opens<UIHapticsTests>("_hapticsTest");
  Opens<UISeasonPassSettings>("_seasonPass");
  OnToggle("_showDebugInfo", UIDebugInfo::Show);
  OnPress("_purgeCache", [] {
    Module::Get<IAssetManager>().DisposeCache();
    ScheduleCommand(ShowConfirmationToast{"Cache purged"});
  });
  OnPress("_asyncDump", ShowQueues);
}

void UIDeveloperSettings::OnDisplayBegin() {
  UISettingsView::OnDisplayBegin();
  // Set without notifying, or merely showing the page would run the toggle's action.
  Find<UISettingToggle>("_showDebugInfo").SetValueWithoutNotify(UIDebugInfo::IsVisible());
  const auto* shop = ShopManager::Instance();
  // Zero is shown if there is no shop to ask.
  Find<UISettingQuantity>("_saleImpressionSample").SetValueWithoutNotify(shop ? shop->SaleImpressionSampleRate : 0);
  for (auto [toggle, node] : DrawnNodes) Find<UISettingToggle>(toggle).SetValueWithoutNotify(true);
  for (auto [toggle, name] : DrawnElements) {
    const auto element = FindOnScreen(name);
    // An element that isn't on the screen counts as shown; only one that is there and hidden turns
    // the toggle off.
    Find<UISettingToggle>(toggle).SetValueWithoutNotify(!element || element->IsDisplayed());
  }
}

void UIHapticsTests::Bind() {
  using enum HapticFeedbackType;
  NavigationItem().SetTitle("Haptics Tests");
  constexpr std::pair<const char*, HapticFeedbackType> tests[] = {
      {"Light", ImpactLight},           {"Medium", ImpactMedium},         {"Heavy", ImpactHeavy},
      {"Failure", NotificationError},   {"Warning", NotificationWarning}, {"Success", NotificationSuccess},
      {"Vibrate", Vibrate},             {"Default", Default},             {"Selection", Selection}};
  // Makes one button for each pair, so a further kind of feedback needs just another entry in the
  // table. The type is copied into the callback, as the table is gone once Bind returns.
  for (auto [name, type] : tests) {
    auto button = UISettingButton::Instantiate(name);
    BindPress(*button, [type] { Taptic::PlayHapticFeedback(type); });
    _buttons->Add(button);
  }
}

// They play for those as well who have switched them off.
void UIHapticsTests::OnDisplayBegin() {
  UISettingsView::OnDisplayBegin();
  // Remembers the old value and switches on in one step. Begin and end must come in pairs: a
  // second begin without an end would remember true and lose the user's choice.
  _wasActive = std::exchange(Taptic::TapticsOn, true);
}

void UIHapticsTests::OnDisplayEnd() {
  // Without this, feedback would stay on for users who had switched it off.
  Taptic::TapticsOn = _wasActive;
  UISettingsView::OnDisplayEnd();
}

}  // namespace Vaziza::UI
