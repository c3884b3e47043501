#pragma once
#include "native/codecs/Codecs.h"

// What is asked of an archive from outside before anything in it is used.
namespace Vaziza {

extern "C" {

uint64_t ZipArchiveSize(NativeZip* archive, const char* entryPath);  // unpacked; without a path, of all entries together
bool ZipArchiveIsWhole(NativeZip* archive);  // reads everything, piece by piece, to see that nothing is damaged

}  // extern "C"

}  // namespace Vaziza
