#include "content/Content.h"

namespace Vaziza::Content {

void AddPictures(const Folders&, std::vector<Job>&) {}

}  // namespace Vaziza::Content
