#pragma once
#include "core/Module.h"

namespace Vaziza {

// A module that is found under its own class as well as under its interfaces, since screens use more of it than these
// have:
//
//   class FeedManager final : public OpenModuleOf<FeedManager, IPosts> {
//
//   Module::Get<IPosts>().SharePost(post);
//   co_await Module::Get<FeedManager>().GetPostAsync(id);
template <class T, class... Interfaces>
class OpenModuleOf : public ModuleOf<T, Interfaces...> {
 private:
  void Register() override {
    auto* self = static_cast<T*>(this);
    const std::pair<std::type_index, void*> casts[] = {{typeid(Interfaces), static_cast<Interfaces*>(self)}...,
                                                       {typeid(T), self}};
    ModuleInjector::RegisterModule(*this, casts);
  }
};

}  // namespace Vaziza
