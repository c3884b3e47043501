#pragma once
#include <shared_mutex>

#include "content/IFileManager.h"
#include "items/IDescriptors.h"
#include "net/ISession.h"

namespace Vaziza {

// What is asked for within a quarter of a second goes to the servers in one request.
class DescriptorManager : public ModuleOf<DescriptorManager, IDescriptors> {
 public:
  DescriptorManager();
  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;

  Ref<const ItemDescriptor> Find(std::string_view id) const override;
  DescriptorState StateOf(std::string_view id) const override;
  Task<List> Load(std::vector<std::string> ids) override;
  void Remember(Ref<const ItemDescriptor> madeHere) override;
  void Update(List fromServer) override;
  List BuiltIn() const override;
  bool IsForCreator(std::string_view id) const override;
  void AddForCreator(std::vector<std::string> ids) override;

 private:
  struct Request {
    std::vector<std::string> ids;
    TaskSource<List> descriptors{};
  };

  void BeginSession(const fbs::user::UserSessionMetadata* user);
  void EndSession();
  void Clear();
  void MarkChanged(const std::string& id);  // under the lock
  std::optional<Task<List>> Ask(const std::vector<std::string>& ids);  // none: there is nobody to ask
  List FindAll(const std::vector<std::string>& ids) const;
  Task<> LoadRequests();
  Task<> LoadFromServer(std::vector<std::string> ids);

  mutable std::shared_mutex _lock;  // of all that follows
  std::map<std::string, Ref<const ItemDescriptor>, std::less<>> _descriptors;
  std::set<std::string, std::less<>> _missing, _changed, _forCreator;
  List _builtIn;
  std::vector<Request> _requests;
  Ref<AsyncContext> _loading;  // while there are any
  bool _isSignedIn = false;    // until then there is nobody to ask

  INJECT_OPTIONAL(IFileManager, _files);
  INJECT_OPTIONAL(ISession, _session);
};

}  // namespace Vaziza
