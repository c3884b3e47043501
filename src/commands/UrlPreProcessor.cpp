/*
 * Takes waiting links from LaunchLinks, once at set-up and then in the input phase of each frame,
 * and passes them on one by one. A link that parses is first announced by a signal and then,
 * unless it is a Singular link, processed. Unreadable ones are still logged and counted.
 */
#include "commands/UrlPreProcessor.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/ShareEvents.h"
#include "commands/LaunchLinks.h"
#include "engine/EngineLog.h"
#include "engine/FrameLoop.h"

namespace Vaziza {

namespace {

void FollowLinks() {
  auto* links = LaunchLinks::Current();
  if (!links) return;
  for (auto& link : links->Take()) UrlPreProcessor::OnDeepLinkActivated(link);
}

}  // namespace

Connection UrlPreProcessor::SetUp() {
  FollowLinks();
  return Engine::FrameLoop::Current().Add(Engine::Phase::Input, "UrlPreProcessor", FollowLinks);
}

void UrlPreProcessor::OnDeepLinkActivated(const std::string& url) {
  if (url.empty()) return;
  auto harmless = Uri::WithoutSecrets(url);
  Engine::LogInfo("Activated deep link: " + harmless);
  auto link = DeepLinkParser::Parse(url);
  if (link) Signal::Dispatch(Signals::DeepLinkActivated{*link});
  if (link && !link->IsSingularLink) DeepLinkProcessor::Process(*link);
  // "/room" gives "room"; an empty path or a mere "/" counts as unknown.
  auto type = link && link->Path.size() > 1 ? link->Path.substr(1) : "unknown";
  Analytics::Log(Analytics::OpenedDeepLink{.link = std::move(harmless), .type = std::move(type)});
}

}  // namespace Vaziza
