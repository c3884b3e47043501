#pragma once
#include "engine/ui/VisualElement.h"

namespace Vaziza::Engine {

// Something that keeps an element and data alike. Scripts pass these from one element to another.
class IBinding {
 public:
  virtual ~IBinding() = default;
};

class BindableElement : public VisualElement {
  ELEMENT(BindableElement)

 public:
  const Ref<IBinding>& Binding() const { return _binding; }
  void SetBinding(Ref<IBinding> binding) { _binding = std::move(binding); }
  const std::string& BindingPath() const { return _bindingPath; }
  void SetBindingPath(std::string path) { _bindingPath = std::move(path); }

 private:
  Ref<IBinding> _binding;
  std::string _bindingPath;
};

}  // namespace Vaziza::Engine
