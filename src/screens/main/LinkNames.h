#pragma once

namespace Vaziza::UI {

// Links in what people write show what they lead to, as long as the connection is held.
Connection ShowLinkNames();

}  // namespace Vaziza::UI
