#pragma once

namespace Vaziza {

struct ItemDescriptor;

// Descriptors come in a union, which three tables have. None, or an empty id, for kinds that this client does not know.
template <class Table>
concept HasDescriptor = requires(const Table& table) {
  { table.descriptor_type() } -> std::same_as<fbs::item::GameItemDescriptorType>;
};

Ref<const ItemDescriptor> ReadDescriptor(fbs::item::GameItemDescriptorType type, const void* table);
std::string_view DescriptorIdOf(fbs::item::GameItemDescriptorType type, const void* table);

Ref<const ItemDescriptor> ReadDescriptor(const HasDescriptor auto& table) {
  return ReadDescriptor(table.descriptor_type(), table.descriptor());
}
std::string_view DescriptorIdOf(const HasDescriptor auto& table) {
  return DescriptorIdOf(table.descriptor_type(), table.descriptor());
}

}  // namespace Vaziza
