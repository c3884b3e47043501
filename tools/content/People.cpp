#include "content/Content.h"

namespace Vaziza::Content {

void AddPeople(const Folders&, std::vector<Job>&) {}

}  // namespace Vaziza::Content
