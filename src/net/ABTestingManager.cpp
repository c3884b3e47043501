/*
 * Takes the experiment flags from a session's metadata, keeps those whose names are known here and
 * answers queries about them. The metadata arrives by signal, passes through ParseFlags and
 * replaces the kept list; then those waiting in IsABTestingLoaded are let go. The queries
 * themselves don't wait, so a caller who needs the session's answer awaits IsABTestingLoaded
 * first. FetchFeatureFlagsAsync asks over HTTP instead and leaves the kept list alone.
 */
#include "net/ABTestingManager.h"

#include "core/AsyncContext.h"
#include "core/CrashManager.h"
#include "core/signals/AppSignals.h"
#include "device/AppInfo.h"
#include "net/HttpManager.h"

namespace Vaziza {

MODULE_CLASS(ABTestingManager)

namespace {

std::vector<FeatureFlag> ParseFlags(const flatbuffers::Vector<flatbuffers::Offset<fbs::user::FeatureFlag>>* flags) {
  using Known = IABTestingManager;
  // The position in this list becomes the FeatureFlagType by a cast, so its order must match that
  // enum: Looks stands at index 3 and gives FeatureFlagType(3).
  static constexpr std::string_view keys[] = {Known::DirectoryV4Test, Known::DirectoryV5Test, Known::EmailVerification,
                                              Known::Looks, Known::LoyaltyWebShop};
  std::vector<FeatureFlag> parsed;
  for (flatbuffers::uoffset_t i = 0; flags && i < flags->size(); ++i) {
    auto* flag = flags->Get(i);
    auto key = std::ranges::find(keys, flag->name() ? flag->name()->string_view() : "");
    if (key == std::end(keys)) continue;
    // A flag without a value is kept with no variant; a repeated name is kept twice, and lookups
    // then find the first.
    parsed.push_back({std::string(*key), flag->value() ? std::optional(flag->value()->str()) : std::nullopt,
                      FeatureFlagType(key - keys)});
  }
  return parsed;
}

}  // namespace

Task<> ABTestingManager::LoadAsync(Ref<AsyncContext>) {
  _areFeatureFlagsSet = false;
  ListenWhileLoaded<Signals::SessionMetadata>([this](auto& signal) { OnSessionMetadata(signal.User.get()); });
  co_return;
}

void ABTestingManager::Unload() {
  // The list is emptied before the loop, so a waiter added meanwhile can't disturb the iteration.
  for (auto& waiting : std::exchange(_waiting, {})) waiting.Fail(std::make_exception_ptr(AsyncCancelException()));
}

void ABTestingManager::OnSessionMetadata(const fbs::user::UserSessionMetadata* user) {
  _activeFeatureFlags = ParseFlags(user ? user->feature_flags() : nullptr);
  for (auto& flag : _activeFeatureFlags) {
    CrashManager::SetMetaData("feature_flag__" + flag.Key, flag.Variant.value_or(""));
  }
  // Set before the waiters are released, so that one who asks again at once gets through.
  _areFeatureFlagsSet = true;
  for (auto& waiting : std::exchange(_waiting, {})) waiting.Finish();
}

std::optional<std::string> ABTestingManager::GetVariantForFeatureFlag(FeatureFlagType type) const {
  auto flag = std::ranges::find(_activeFeatureFlags, type, &FeatureFlag::Type);
  return flag == _activeFeatureFlags.end() ? std::nullopt : flag->Variant;
}

bool ABTestingManager::IsFeatureFlagActive(FeatureFlagType type) {
  auto variant = GetVariantForFeatureFlag(type);
  return variant == FlagEnabled || variant == FlagOn;
}

Task<> ABTestingManager::IsABTestingLoaded() {
  if (_areFeatureFlagsSet) co_return;
  co_await _waiting.emplace_back().GetTask();
}

Task<std::vector<FeatureFlag>> ABTestingManager::FetchFeatureFlagsAsync() {
  using namespace fbs::networking::http;
  auto& vendorId = AppInfo::Current().VendorId;
  if (vendorId.empty()) co_return {};
  WireBuilder builder;
  auto request = CreateGetFeatureFlagsRequest(builder, builder.Text(vendorId));
  auto answer = (co_await HttpManager::SendAsync(std::move(builder), HTTPRequestContent::GetFeatureFlagsRequest,
                                                 request.Union())).UnpackFlatBuffer();
  auto* response = answer->content_as_GetFeatureFlagsResponse();  // none if the server refuses
  co_return ParseFlags(response ? response->feature_flags() : nullptr);
}

}  // namespace Vaziza
