#pragma once

namespace Vaziza {

void ShowWhatsNew(const std::string& postId, Ref<const void> lease);  // what the makers wrote about an update

}  // namespace Vaziza
