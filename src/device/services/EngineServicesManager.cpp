/*
 * Creates the online services through the replaceable MakeServices and starts them without waiting
 * for the result; the local ones only write a line to a journal.
 */
#include "device/services/EngineServicesManager.h"

#include "core/Async.h"
#include "device/services/ServiceJournal.h"

namespace Vaziza {

MODULE_CLASS(EngineServicesManager)

namespace {

class LocalOnlineServices final : public IOnlineServices {
 public:
  Task<> InitializeAsync() override {
    _journal.Write("initialized");
    co_return;
  }

 private:
  ServiceJournal _journal{"online-services", "Calls of the engine's online services"};
};

}  // namespace

Ref<IOnlineServices> IOnlineServices::Local() { return std::make_shared<LocalOnlineServices>(); }

Task<> EngineServicesManager::LoadAsync(Ref<AsyncContext>) {
  // A later load finds the services and does not start them twice.
  if (_services) co_return;
  _services = MakeServices();
  Async::Run([services = _services] { return services->InitializeAsync(); });
}

}  // namespace Vaziza
