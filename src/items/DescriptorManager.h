#pragma once
#include <shared_mutex>

#include "items/IDescriptors.h"

namespace Vaziza {

class DescriptorManager : public ModuleOf<DescriptorManager, IDescriptors> {
 public:
  DescriptorManager();
  Task<> LoadAsync(Ref<AsyncContext> context) override;  // reads those that come with the program

  Ref<const ItemDescriptor> Find(std::string_view id) const override;
  DescriptorState StateOf(std::string_view id) const override;
  Task<List> Load(std::vector<std::string> ids) override;
  void Remember(Ref<const ItemDescriptor> madeHere) override;
  void Update(List fromServer) override;
  bool IsForCreator(std::string_view id) const override;
  void AddForCreator(std::vector<std::string> ids) override;

 private:
  void Clear();

  mutable std::shared_mutex _lock;
  std::map<std::string, Ref<const ItemDescriptor>, std::less<>> _descriptors;
  std::set<std::string, std::less<>> _missing, _changed, _forCreator;
};

}  // namespace Vaziza
