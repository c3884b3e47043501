/*
 * Follows links in the program's own format and in an older one. ParseLink tries the present
 * format first and has LegacyLinkRewriter translate only what the parser refuses; the result goes
 * to DeepLinkProcessor. Process throws on failure, TryProcess gives false, and ProcessDeepLink
 * logs a warning.
 */
#include "ui/texts/InternalLinkProcessor.h"

#include "commands/DeepLinkBuilder.h"
#include "core/Log.h"
#include "engine/EngineLog.h"

namespace Vaziza {

void InternalLinkProcessor::Process(std::string_view link) {
  auto parsed = ParseLink(link);
  // A link that can't be parsed and one that nobody handles end in the same exception.
  if (!parsed || !DeepLinkProcessor::Process(*parsed)) throw UnsupportedLinkException(link);
}

bool InternalLinkProcessor::TryProcess(std::string_view link) {
  try {
    Process(link);
    return true;
  } catch (const std::exception&) {
    return false;
  }
}

std::optional<DeepLink> InternalLinkProcessor::ParseLink(std::string_view link) {
  if (auto parsed = DeepLinkParser::Parse(link)) return parsed;
  auto rewritten = LegacyLinkRewriter::Rewrite(link);
  if (!rewritten) return std::nullopt;
  Engine::LogWarning(fmt::format("Rewriting legacy link {} to {}", Uri::WithoutSecrets(link),
                                 Uri::WithoutSecrets(*rewritten)));
  return DeepLinkParser::Parse(*rewritten);
}

std::optional<std::string> LegacyLinkRewriter::Rewrite(std::string_view link) {
  auto uri = Uri::Parse(link);
  if (!uri || uri->Scheme != "vaziza-bp") return std::nullopt;
  // Slashes at the end go, then the one at the start: "/gacha/abc/" becomes "gacha/abc", with
  // "abc" as last segment. An empty path stays empty.
  auto path = std::string_view(uri->Path).substr(0, uri->Path.find_last_not_of('/') + 1);
  path.remove_prefix(std::min<size_t>(path.size(), 1));
  auto lastSegment = path.substr(path.rfind('/') + 1);
  if (uri->Host == "web-open") {
    auto query = uri->ParseQuery();
    // A web page needs its whole path, not just the last segment.
    return DeepLinkBuilder::BuildWebPageLink(path, query["login"] == "true", query["root"]);
  }
  if (uri->Host == "shop" && path.starts_with("gacha/")) return DeepLinkBuilder::BuildGachaLink(lastSegment);
  if (uri->Host == "shop" && path.starts_with("ic/")) return DeepLinkBuilder::BuildItemCollectionLink(lastSegment);
  return std::nullopt;
}

void ProcessDeepLink(std::string_view link) {
  if (link.empty()) return;
  try {
    InternalLinkProcessor::Process(link);
  } catch (const UnsupportedLinkException& error) {
    Log::Warning("{}", error.Message());
  }
}

}  // namespace Vaziza
