#pragma once

namespace Vaziza {

// What the user has begun to buy at the store of the device, until the servers have given it: on the disk, since the
// program may end at any moment between the two. The store knows neither who buys nor in which sale.
class PurchaseJournal {
 public:
  struct Entry {
    std::string UserId, SaleId;  // either may be empty: not known, or no sale
  };

  // Before the store is asked, for there is no transaction yet.
  static void Begin(const std::string& productId, const Entry& entry);
  static void Cancel(const std::string& productId);
  // The store has taken the money. What was known of the transaction before stays.
  static Entry Complete(const std::string& productId, const std::string& transactionId);
  static void Forget(const std::string& transactionId);  // the user has it
};

}  // namespace Vaziza
