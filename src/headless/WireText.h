#pragma once
#include <flatbuffers/idl.h>

// The wire schema at run time: messages of any kind, written by hand as JSON and shown like that.
namespace Vaziza {

struct Service {
  std::string_view name, space;
  fbs::networking::socket::ClientServiceType to;
  fbs::networking::socket::ServerServiceType from;
};
std::span<const Service> AllServices();

class WireText {
 public:
  WireText();
  std::string Write(const std::string& root, const std::string& json);
  std::string Read(const void* table, const std::string& type);
  // The member of a union: its number, and the table that it has.
  const flatbuffers::EnumVal* Find(const std::string& unionName, const std::string& member);
  static std::string TypeOf(const flatbuffers::EnumVal& member);

 private:
  flatbuffers::Parser _parser;
  std::vector<std::unique_ptr<flatbuffers::FieldDef>> _unused;
};

}  // namespace Vaziza
