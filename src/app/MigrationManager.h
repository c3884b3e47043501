#pragma once

namespace Vaziza {

class MigrationFailedException : public Error {
 public:
  explicit MigrationFailedException(std::exception_ptr cause);
  const std::exception_ptr Cause;
};

// Brings what an older version has left on the device to what this one expects.
class IMigration {
 public:
  virtual ~IMigration() = default;
  virtual std::string_view Name() const = 0;
  virtual void Run() = 0;  // throws if it fails: the next start tries again
  virtual bool IsEssential() const = 0;  // the client must not go on without it
};

// Runs each migration once per installation, in order, while modules load.
class MigrationManager final : public ModuleOf<MigrationManager> {
 public:
  static std::vector<std::unique_ptr<IMigration>> All();  // in the order of their versions: never change it, only add

  explicit MigrationManager(std::vector<std::unique_ptr<IMigration>> (*migrations)() = All) : _migrations(migrations) {}

  // Other modules load all the same. Whoever starts the client asks here before anything uses what was to be migrated.
  void ThrowIfFailed() const {
    if (_failure) std::rethrow_exception(_failure);
  }

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override { _failure = nullptr; }

 private:
  std::vector<std::unique_ptr<IMigration>> (*const _migrations)();
  std::exception_ptr _failure;
};

}  // namespace Vaziza
