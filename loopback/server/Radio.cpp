/*
 * Plays sound files as radio stations and lets clients search for them. The directory answers with
 * addresses made by StationPath, and these lead back to the stream route, which turns the name at
 * their end into a file of the folder.
 */
#include "loopback/server/Radio.h"

#include "base/Text.h"
#include "loopback/server/Server.h"
#include "net/Url.h"

namespace Vaziza::Loopback {

using Engine::MakeAnswer;
using Engine::ServerRequest;

namespace {

constexpr std::string_view Folder = "/radio/", Directory = "/xml/stations/byname/";
// Those that anybody can find. Others play where they belong.
constexpr std::array Stations = {"Left Shoe First",    "Side B, all of it", "Sea (live)",     "Spoons in cups", "Pages",
                                 "Give Back the Shroom", "Pew, pew, pew",     "Fire, crackling", "Sausages, slowly"};

}  // namespace

std::string StationPath(std::string_view name) { return fmt::format("{}{}", Folder, EscapeUrl(name)); }

void AddRadio(Engine::Server& server, std::filesystem::path folder) {
  server.RouteStream(std::string(Folder), [folder = std::move(folder)](const ServerRequest& request) {
    // Only the last part of the path counts: "/radio/Pages" plays "Pages.ogg". A file that is
    // empty is answered like one that is missing.
    const auto name = std::filesystem::path(request.path).filename().string();
    auto sound = ReadFile(folder / (name + ".ogg"));
    if (sound.empty()) return MakeAnswer(404);
    return MakeAnswer(200, std::move(sound), {{"Content-Type", "audio/ogg"}});
  });
  server.Route(std::string(Directory), [&server](const ServerRequest& request) {
    const std::string text = ToLower(request.path.substr(Directory.size()));
    std::string stations;
    const bool isFirst = request.query.find("offset=0") != std::string::npos;
    for (std::string_view name : Stations) {
      // All matches are on the first page, so later ones are empty. Case doesn't matter: "SHO"
      // finds "Left Shoe First", while "hits" lists every station.
      if (!isFirst || (text != "hits" && ToLower(name).find(text) == std::string::npos)) continue;
      stations += fmt::format(R"(<station name="{}" url="{}"/>)", name, server.Address(StationPath(name)));
    }
    return MakeAnswer(200, "<result>" + stations + "</result>", {{"Content-Type", "application/xml"}});
  });
}

}  // namespace Vaziza::Loopback
