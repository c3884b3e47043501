#include "content/Content.h"

namespace Vaziza::Content {

void AddFurniture(const Folders&, std::vector<Job>&) {}

}  // namespace Vaziza::Content
