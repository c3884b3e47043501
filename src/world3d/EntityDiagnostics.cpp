/*
 * Keeps a script object's state as a tree of keyed values and turns it into one line of text.
 * Nested trees are written through the same visitor, so a child's text appears in braces after its
 * key.
 */
#include "world3d/EntityDiagnostics.h"

#include "base/VectorMath.h"

namespace Vaziza {

namespace {

struct Writer {
  std::string operator()(std::monostate) const { return ""; }
  std::string operator()(const std::string& text) const { return text; }
  std::string operator()(double number) const { return fmt::format("{}", number); }
  std::string operator()(bool value) const { return value ? "True" : "False"; }
  std::string operator()(const Engine::Handle<Engine::Node>& node) const { return node ? node->Name() : ""; }
  std::string operator()(Vector3 vector) const { return ToText(vector); }
  std::string operator()(Quaternion q) const { return FixedText({q.x, q.y, q.z, q.w}, 5); }
  std::string operator()(const Ref<EntityDiagnostics>& child) const { return child->ToString(); }
};

}  // namespace

std::string EntityDiagnostics::Entry::ToString() const { return Key + ": " + std::visit(Writer(), Value); }

void EntityDiagnostics::Push(std::string key, Value value) {
  // One counter serves all trees, so two entries with equal keys and values still differ under ==.
  static int next = 1;
  Children.push_back({next++, std::move(key), std::move(value)});
}

Ref<EntityDiagnostics> EntityDiagnostics::PushChild(const std::string& key) {
  auto child = std::make_shared<EntityDiagnostics>(Path + "/" + key);
  Push(key, child);
  return child;
}

std::string EntityDiagnostics::ToString() const {
  std::string text;
  // The separator goes before each entry but the first; an empty tree gives "{}".
  for (auto& entry : Children) text += (text.empty() ? "" : ", ") + entry.ToString();
  return "{" + text + "}";
}

}  // namespace Vaziza
