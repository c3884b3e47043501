/*
 * Builds the shared AppInfo on first use, with an id for this installation.
 */
#include "device/AppInfo.h"

#include "device/DeviceUtility.h"

namespace Vaziza {

AppInfo& AppInfo::Current() {
  static AppInfo info = [] {
    AppInfo first;
    first.VendorId = DeviceUtility::GetAID();
    return first;
  }();
  return info;
}

}  // namespace Vaziza
