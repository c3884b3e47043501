#pragma once

namespace Vaziza {

// What the settings ask of the account. A wrong PIN is no error: it gives false.
Task<bool> EnablePinLockAsync(std::string pin);
Task<bool> DisablePinLockAsync(std::string pin);
Task<bool> AuthPinAsync(std::string pin);
Task<bool> DisableLostPinAsync();  // the next session tells what came of it
Task<bool> LogoutUserAsync(std::string vendorId);  // also without a connection

}  // namespace Vaziza
