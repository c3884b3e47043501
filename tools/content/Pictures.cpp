#include "content/Content.h"

namespace Vaziza::Content {

// Who lives in the town, and where: the server reads these as they are.
void AddPictures(const Folders& folders, std::vector<Job>& jobs) {
  const std::pair<Path, Path> all[] = {{"town", "town"}, {"furniture/rooms", "scenes"}, {"furniture/layouts", "layouts"}};
  for (auto& [from, to] : all) {
    for (auto& source : FilesBelow(folders.Art / from, ".json")) {
      const auto result = folders.Results / "server" / to / source.filename();
      jobs.push_back({{source}, {result}, [=] { WriteFile(result, ReadText(source)); }});
    }
  }
}

}  // namespace Vaziza::Content
