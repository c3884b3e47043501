#pragma once
#include "engine/DataAsset.h"
#include "engine/scene/Node.h"

namespace Vaziza::Engine {

// Builds nodes that are needed more than once: a piece of furniture, a card, a whole room. What a designer may set of
// them stands in the file of the template.
//
//   class CardTemplate final : public NodeTemplate {
//    public:
//     float size = 1;
//    protected:
//     void ReadFields(DataReader& fields) override { FIELDS(size); }
//     void Build(Node& node) const override { node.Add<Card>(size); }
//   };
class NodeTemplate : public DataAsset {
 public:
  Node& Instantiate(Node& parent) const {
    auto& node = parent.AddChild(Name());
    Build(node);
    return node;
  }

 protected:
  virtual void Build(Node& node) const = 0;
};

}  // namespace Vaziza::Engine
