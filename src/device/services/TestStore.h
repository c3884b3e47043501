#pragma once
#include "base/EnumNames.h"
#include "core/Async.h"
#include "engine/device/Preferences.h"
#include "engine/device/StorePlugin.h"

namespace Vaziza {

// The store of a device that has none: it asks, and charges nothing. What was bought stands in a file until it is
// confirmed, so that it comes again after the program was killed.
class TestStore final : public Engine::StorePlugin {
 public:
  enum class Answer { Buy, Cancel, Decline };
  using Ask = std::function<Task<Answer>(Product product, std::string description)>;
  // What stores do, too: to say it twice, to take their time, and to say it to the next run of the program.
  enum class Habit { Prompt, Twice, Late, NextRun };

  TestStore(std::filesystem::path file, Ask ask);
  ~TestStore() override { AsyncContext::Cancel(_selling); }

  bool IsTest() const override { return true; }
  Task<std::vector<Product>> Register(std::vector<Definition> products) override;
  void Buy(const std::string& id, const std::string& description) override;
  void ChangePlan(const std::string& fromId, const std::string& toId, ReplacementMode mode) override;
  void Confirm(const std::string& transactionId) override;
  void EndPlan() { _file.Delete(PlanKey); }

  Habit HandsOver = Habit::Prompt;
  // Stores tell the servers themselves of other plans. This one needs somebody who does it, and says whether it worked.
  std::function<Task<bool>(std::string receipt)> TellOfPlan;
  Connection PlanEnd;  // of whoever calls EndPlan: in the town it is the server that knows when one has run out

 private:
  static constexpr std::string_view PlanKey = "plan";

  void Later(std::function<void()> action);  // unless the store is gone by then
  void Sell(const std::string& id, const std::string& description, std::optional<ReplacementMode> change = {});
  Task<> SellAsync(Product product, std::string description, std::optional<ReplacementMode> change);
  std::vector<Purchase> ReadUnconfirmed() const;
  void WriteUnconfirmed(const std::vector<Purchase>& purchases);

  Engine::Preferences _file;
  const Ask _ask;
  std::vector<Product> _products;
  Ref<AsyncContext> _selling;
  const std::shared_ptr<void> _life = std::make_shared<char>();
};

ENUM_NAMES(TestStore::Habit, Prompt, Twice, Late, NextRun)

}  // namespace Vaziza
