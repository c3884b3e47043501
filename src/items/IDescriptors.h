#pragma once
#include "items/ItemDescriptor.h"

namespace Vaziza {

enum class DescriptorState {
  Unknown,
  Known,
  Changed,  // known, but the servers have a newer one
  Missing,  // the servers were asked and have none
};

// All descriptors that the program has met. It fetches others from the servers when somebody needs them, once a user
// has signed in; until then it knows those that come with the program. Works from any thread.
class IDescriptors {
 public:
  using List = std::vector<Ref<const ItemDescriptor>>;

  virtual ~IDescriptors() = default;
  virtual Ref<const ItemDescriptor> Find(std::string_view id) const = 0;  // none: not here yet
  virtual DescriptorState StateOf(std::string_view id) const = 0;
  virtual Task<List> Load(std::vector<std::string> ids) = 0;    // leaves out those that the servers don't have
  virtual void Remember(Ref<const ItemDescriptor> madeHere) = 0;  // unless there is one already
  virtual void Update(List fromServer) = 0;                       // they take the place of older ones
  virtual List BuiltIn() const = 0;  // those that come with the program
  // Items for everybody: whoever makes an avatar may choose them, and all users have them.
  virtual bool IsForCreator(std::string_view id) const = 0;
  virtual void AddForCreator(std::vector<std::string> ids) = 0;
};

// --- One kind of descriptor. Others count as not there, and so do all without the module.

template <class T>
Ref<const T> FindDescriptor(std::string_view id) {
  auto* descriptors = Module::TryGet<IDescriptors>();
  return descriptors ? std::dynamic_pointer_cast<const T>(descriptors->Find(id)) : nullptr;
}
template <class T>
Ref<const T> GetDescriptor(std::string_view id);  // throws MissingDescriptorException if it is not here
template <class T>
Task<std::vector<Ref<const T>>> LoadDescriptors(std::vector<std::string> ids);
template <class T>
Task<Ref<const T>> LoadDescriptor(std::string id);  // throws if there is none

// What is linked to a descriptor, in order: the hair behind the head. None of them if one is not here.
std::optional<IDescriptors::List> FindLinkedDescriptors(const ItemDescriptor& descriptor);
Task<IDescriptors::List> LoadWithLinked(std::string id);  // the descriptor itself first

// Free items belong to everybody.
bool IsFree(const ItemDescriptor& descriptor);

// --- Those that came with a response: only those that are not here yet, or have changed, are read.

using WireDescriptors = flatbuffers::Vector<flatbuffers::Offset<fbs::item::GameItemDescriptor>>;
void RememberDescriptors(const WireDescriptors* descriptors);
void RememberDescriptors(const fbs::item::GameItem& item);

// --- Details

[[noreturn]] void ThrowMissingDescriptor(std::string_view id);

template <class T>
Ref<const T> GetDescriptor(std::string_view id) {
  auto descriptor = FindDescriptor<T>(id);
  if (!descriptor) ThrowMissingDescriptor(id);
  return descriptor;
}

template <class T>
Task<std::vector<Ref<const T>>> LoadDescriptors(std::vector<std::string> ids) {
  std::vector<Ref<const T>> found;
  for (auto& descriptor : co_await Module::Get<IDescriptors>().Load(std::move(ids))) {
    if (auto typed = std::dynamic_pointer_cast<const T>(descriptor)) found.push_back(std::move(typed));
  }
  co_return found;
}

template <class T>
Task<Ref<const T>> LoadDescriptor(std::string id) {
  auto found = co_await LoadDescriptors<T>({id});
  if (found.empty()) ThrowMissingDescriptor(id);
  co_return found.front();
}

}  // namespace Vaziza
