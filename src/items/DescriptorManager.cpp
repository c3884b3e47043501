#include "items/DescriptorManager.h"

#include "avatar/ClothingDescriptor.h"
#include "avatar/EmoteItem.h"
#include "content/IFileManager.h"
#include "items/CurrencyDescriptor.h"
#include "net/WireReader.h"

namespace Vaziza {

MODULE_CLASS(DescriptorManager)

namespace {

// A table has each descriptor in a buffer of its own.
template <class Descriptor, class Table>
void ReadTable(std::string_view name, IDescriptors::List& descriptors) {
  std::string file;
  try {
    file = Module::Get<IFileManager>().ReadAllText(fmt::format("builtin:///cdn/item-descriptors/en/{}.fb", name));
  } catch (const FileNotFoundException&) {
    return;
  }
  const auto table = ReadBuffer<fbs::misc::UBytesArray>(file);
  for (unsigned i = 0; table->content() && i < table->content()->size(); ++i) {
    descriptors.push_back(Descriptor::Read(*ReadBuffer<Table>(table->content()->Get(i)->content()), true));
  }
}

}  // namespace

DescriptorManager::DescriptorManager() { Clear(); }

Task<> DescriptorManager::LoadAsync(Ref<AsyncContext>) {
  List descriptors;
  ReadTable<ClothingDescriptor, fbs::clothing::ClothingDescriptor>("avatar_items", descriptors);
  ReadTable<EmoteDescriptor, fbs::emote::EmoteDescriptor>("emotes", descriptors);
  Update(std::move(descriptors));
  co_return;
}

void DescriptorManager::Clear() {
  std::unique_lock lock(_lock);
  _descriptors.clear();
  _missing.clear();
  _changed.clear();
  for (auto type : fbs::item::EnumValuesCurrencyType()) {
    if (type == CurrencyType::CustomCurrency) continue;
    auto currency = std::make_shared<CurrencyDescriptor>(type);
    _descriptors.emplace(currency->Id, currency);
  }
}

Ref<const ItemDescriptor> DescriptorManager::Find(std::string_view id) const {
  std::shared_lock lock(_lock);
  const auto found = _descriptors.find(id);
  return found == _descriptors.end() ? nullptr : found->second;
}

DescriptorState DescriptorManager::StateOf(std::string_view id) const {
  std::shared_lock lock(_lock);
  if (_changed.contains(id)) return DescriptorState::Changed;
  if (_descriptors.contains(id)) return DescriptorState::Known;
  return _missing.contains(id) ? DescriptorState::Missing : DescriptorState::Unknown;
}

Task<IDescriptors::List> DescriptorManager::Load(std::vector<std::string> ids) {
  List found;
  for (auto& id : ids) {
    if (auto descriptor = Find(id)) found.push_back(std::move(descriptor));
  }
  co_return found;
}

void DescriptorManager::Remember(Ref<const ItemDescriptor> madeHere) {
  std::unique_lock lock(_lock);
  _descriptors.try_emplace(madeHere->Id, std::move(madeHere));
}

void DescriptorManager::Update(List fromServer) {
  std::unique_lock lock(_lock);
  for (auto& descriptor : fromServer) {
    const std::string id = descriptor->Id;
    _changed.erase(id);
    _missing.erase(id);
    _descriptors.insert_or_assign(id, std::move(descriptor));
  }
}

bool DescriptorManager::IsForCreator(std::string_view id) const {
  std::shared_lock lock(_lock);
  return _forCreator.contains(id);
}

void DescriptorManager::AddForCreator(std::vector<std::string> ids) {
  std::unique_lock lock(_lock);
  _forCreator.insert(std::make_move_iterator(ids.begin()), std::make_move_iterator(ids.end()));
}

}  // namespace Vaziza
