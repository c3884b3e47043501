#pragma once
#include "items/IDescriptors.h"
#include "net/WireRead.h"
#include "net/WireReader.h"

namespace Vaziza {

// Tables of descriptors are files in which each one has a buffer of its own.
template <class Descriptor, class Table>
IDescriptors::List ReadDescriptorTable(std::string_view file, bool isBuiltIn) {
  IDescriptors::List descriptors;
  const auto table = ReadBuffer<fbs::misc::UBytesArray>(file);
  for (auto* entry : Entries(table->content())) {
    descriptors.push_back(Descriptor::Read(*ReadBuffer<Table>(entry->content()), isBuiltIn));
  }
  return descriptors;
}

// All clothes that the servers of this environment know, whoever has them. The table is fetched again when it changes.
Task<IDescriptors::List> LoadAllClothes();

}  // namespace Vaziza
