#pragma once

namespace Vaziza::Inbox {

struct MessageMedia;

// Puts a copy of it among the user's own photos. Fails with a GalleryMediaSaverException.
Task<> SaveToGalleryAsync(MessageMedia media);

}  // namespace Vaziza::Inbox
