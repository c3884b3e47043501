/*
 * Builds two fixed profile backgrounds from their ids, one light and one dark, and picks between
 * them by the current appearance.
 */
#include "screens/feed/create/LookBackgrounds.h"

#include "device/AppearanceManager.h"
#include "items/ProfileBackground.h"
#include "net/RemoteEnvironment.h"

namespace Vaziza {

namespace {

Ref<const ProfileBackground> MakeBackground(std::string_view id) {
  auto background = std::make_shared<ProfileBackground>();
  background->Id = id;
  const auto& server = RemoteEnvironment::Current;
  // Without a current server the prefix is empty and the address begins with "background/".
  const auto address = fmt::format("{}background/{}", server ? server->LegacyCdnUrl() : "", id);
  background->AssetUrl = address + "/full";
  background->ImageUrl = address + "/image";
  background->ThumbnailUrl = address + "/thumbnail";
  return background;
}

}  // namespace

const Ref<const ProfileBackground>& DefaultLookBackgrounds::Light() {
  // Made on the first call and then kept, with the server address of that moment; the returned
  // reference stays valid.
  static const auto background = MakeBackground("bg-68d3edae72a4824574d178d5");
  return background;
}

const Ref<const ProfileBackground>& DefaultLookBackgrounds::Dark() {
  static const auto background = MakeBackground("bg-68cc219d5d5ee52eeae51bd2");
  return background;
}

const Ref<const ProfileBackground>& DefaultLookBackgrounds::Default() {
  // Decided anew on each call, so a result that was kept doesn't follow a change of appearance.
  return UI::LightMode::IsEnabled() ? Light() : Dark();
}

}  // namespace Vaziza
