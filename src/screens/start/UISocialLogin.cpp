/*
 * Shows the ways to log in by phone or through another service, and hands the result to whoever
 * set the callbacks. Buttons are found by name and tied to their login type in one table; the page
 * itself keeps no credentials.
 */
#include "screens/start/UISocialLogin.h"

#include "l10n/strings/screens/start.h"
#include "net/LoginTypes.h"
#include "net/SocialAuthManager.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UISocialLogin, UIView)

using fbs::networking::http::AnyLoginType;

void UISocialLogin::Bind() {
  // The names are those of the elements in the view, so each entry needs a button with a label
  // there.
  const std::pair<std::string_view, AnyLoginType> services[] = {{"facebook", AnyLoginType::LoginFacebook},
                                                                {"google", AnyLoginType::LoginGoogle},
                                                                {"apple", AnyLoginType::LoginApple},
                                                                {"snapchat", AnyLoginType::LoginSnapchat}};
  auto* social = SocialAuthManager::Instance();
  BindPress(*Q({}, "phone"), [this] {
    if (OnPhone) OnPhone();
  });
  for (auto [name, type] : services) {
    auto button = Q({}, name);
    // Without a manager all four services are hidden, and only the phone remains.
    button->SetDisplay(social && social->DoesPlatformSupport(type));
    button->Q<UILabel>()->SetPrelocalizedText(Strings::continue_with_service.Format(ServiceName(type)));
    BindPress(*button, [this, type = type] { Authenticate(type); });
  }
}

void UISocialLogin::Authenticate(AnyLoginType type) {
  RunAsync([this, type](Ref<AsyncContext>) -> Task<> {
    auto credentials = co_await Module::Get<SocialAuthManager>().Authenticate(type);
    // Logging in can take long enough for the view to be gone, and then the credentials are
    // dropped.
    if (!IsDisposed() && OnSuccess) OnSuccess(std::move(credentials));
  });
}

void UISocialLogin::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  // Lets go of whatever the callbacks had captured.
  OnPhone = nullptr;
  OnSuccess = nullptr;
}

}  // namespace Vaziza::UI
