#include "screens/settings/UIManageSubscription.h"

#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "l10n/strings/screens/settings.h"
#include "screens/cash/UIPremiumOverview.h"
#include "screens/profile/UIProfileToggle.h"
#include "screens/settings/DeviceSettings.h"
#include "shop/IPremiumManager.h"
#include "shop/PurchaseSignals.h"
#include "shop/Subscription.h"
#include "social/IUserManager.h"
#include "social/ProfileManager.h"
#include "social/User.h"
#include "social/UserProfile.h"
#include "ui/LoadWhileThere.h"
#include "ui/UISeparator.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIImage.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIManageSubscription, UISettingsView)

namespace {

Ref<Engine::VisualElement> MakeFeature(const SubscriptionFeatureInfo& feature) {
  auto row = Engine::Make<Engine::VisualElement>();
  row->AddToClassList("feature");
  auto picture = Engine::Make<UIImage>();
  picture->AddToClassList("feature__picture");
  picture->Load(feature.IconUrl);
  row->Add(picture);
  auto texts = Engine::Make<Engine::VisualElement>();
  texts->AddToClassList("grow");
  texts->Add(UILabel::PreLocalized(feature.Title));
  const bool isToCome = feature.Badge == fbs::shop::SubscriptionFeatureInfoBadge::ComingSoon;
  auto text = UILabel::PreLocalized(isToCome ? std::string(Strings::coming_soon) : feature.Description);
  text->AddToClassList("feature__text");
  texts->Add(text);
  row->Add(texts);
  return row;
}

}  // namespace

void UIManageSubscription::Open() {
  const auto* premium = Module::TryGet<IPremiumManager>();
  if (!premium || !premium->IsSubscriptionActiveOrPending()) return ScheduleCommand(RouteToPremiumOverview());
  ScheduleCommand(OpenFullscreen{.View = UIView::Instantiate<UIManageSubscription>()});
}

void UIManageSubscription::Bind() {
  Opens<UIManageSubscriptionPlan>("_managePlanButton");
  OnPress("_vazizaBadgeButton", [this] { OpenBadge(); });
  Opens<UIAppIconSettings>("_appIconButton");
  const auto* premium = Module::TryGet<IPremiumManager>();
  const auto known = premium ? premium->ActiveSubscriptionInfo() : nullptr;
  if (known) ShowFeatures(*known);  // or the buttons below would move when the answer comes
  else _featuresContainer->SetDisplay(false);
}

void UIManageSubscription::OnDisplayBegin() {
  UISettingsView::OnDisplayBegin();
  ListenWhileDisplayed<Shop::ActiveSubscriptionChanged>([this](auto&) {
    if (!Module::Get<IPremiumManager>().ActiveSubscriptionInfo()) Load();  // it has run out
  });
  Load();
}

void UIManageSubscription::Load() {
  LoadWhileThere(*this, "UIManageSubscription.Load", [this] { return LoadAsync(); });
}

Task<> UIManageSubscription::LoadAsync() {
  const auto active = co_await Module::Get<IPremiumManager>().GetAndCacheActiveSubscriptionAsync();
  if (IsDisposed()) co_return;
  if (active) {
    ShowFeatures(*active);
  } else {
    const bool hasJustEnded = _featuresContainer->IsDisplayed();  // which is no fault
    UIGenericMenu::Open({.Title = hasJustEnded ? Strings::subscription : Strings::error,
                         .Content = Engine::Make<UILabel>(Strings::no_active_subscription),
                         .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary,
                                      .Text = Strings::ok,
                                      .Callback = [this, self = Share()] { GoBack(); }}}},
                        {.CloseOnBackgroundClick = false});
  }
  auto profile = co_await Module::Get<IUserManager>().GetUserProfileAsync(User::Local()->Id);
  if (!IsDisposed()) ShowProfile(std::move(profile));
}

void UIManageSubscription::ShowFeatures(const ActiveSubscriptionInfo& subscription) {
  ClearAndDisposeChildren(*_featuresContainer);
  for (auto& feature : subscription.Features.FeatureInfos) {
    if (_featuresContainer->ChildCount() > 0) _featuresContainer->Add(Engine::Make<UISeparator>());
    _featuresContainer->Add(MakeFeature(feature));
  }
  _featuresContainer->SetDisplay(_featuresContainer->ChildCount() > 0);
}

void UIManageSubscription::ShowProfile(Ref<const UserProfile> profile) {
  _profile = std::move(profile);
  _vazizaBadgeButton->SetValue(_profile->HideSubscriptionStatus ? Strings::hidden : Strings::show);
}

void UIManageSubscription::OpenBadge() {
  if (!_profile) return;
  auto change = [this, self = Share()](bool show) {
    RunAsync([this, show](Ref<AsyncContext>) -> Task<> {
      ShowProfile(co_await Module::Get<ProfileManager>().ChangeProfile(
          [show](ProfileSettings& settings) { settings.HideVazizaPlusBadge = !show; }));
      User::Local()->UpdateShowDEZuroBadge(show);
    });
  };
  Push(UIProfileToggle::Instantiate(Strings::lm_plus_badge, Strings::show_lm_plus_badge, Strings::lm_plus_description,
                                    !_profile->HideSubscriptionStatus, change));
}

}  // namespace Vaziza::UI
