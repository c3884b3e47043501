#pragma once
#include "engine/ui/BindableElement.h"
#include "engine/ui/SourceError.h"

// Templates of element trees, written as XML:
//
//   <Template>
//     <Style src="UIProfile.css"/>
//     <UIProfile class="page">
//       <UILabel name="_nameLabel" class="title" style="margin-top: 8px"/>
//       <Instance src="Badge.xml" name="badge"/>
//     </UIProfile>
//   </Template>
//
// Paths are relative to the file. Elements take what their classes declare, and a style of their own.
namespace Vaziza::Engine {

class StyleDeclarations;

class MarkupNode {
 public:
  const ElementClass* elementClass = nullptr;
  Ref<const VisualTreeAsset> instance;  // the template that it stands for, in place of a class
  std::map<std::string, std::string, std::less<>> attributes;
  Ref<const StyleDeclarations> style;         // its inline values
  Ref<const StyleDeclarations> dynamicStyle;  // those that variables change
  int line = 0;
  std::vector<MarkupNode> children;
  const VisualTreeAsset* asset = nullptr;  // that the node belongs to

  // Writes the attributes on an element, which need not be new. Classes and inline style add to what is there.
  void ApplyTo(VisualElement& element) const;
};

// A template. Reading one never fails: what is wrong in it is listed and left out.
class VisualTreeAsset : public std::enable_shared_from_this<VisualTreeAsset> {
 public:
  // From a file that comes with the program; each is read once. Throws if there is none.
  static Ref<const VisualTreeAsset> Load(const std::string& path);
  static Ref<const VisualTreeAsset> Read(std::string_view markup, const std::string& path);
  static void Forget(std::string_view folder);  // what was loaded from there, for files from outside that have gone

  // Templates from outside (IsOutside) name only files from there, and classes and addresses ("https://…") that these allow.
  static inline bool (*MayNameFromOutside)(const ElementClass&) = nullptr;
  static inline bool (*MayLoadFromOutside)(std::string_view address) = nullptr;

  const std::string& Path() const { return _path; }
  const std::string& Name() const { return _name; }  // of the file, without folder and extension
  bool ImportedWithErrors() const { return !_errors.empty(); }
  std::span<const SourceError> Errors() const { return _errors; }
  std::span<const Ref<StyleSheet>> StyleSheets() const { return _styleSheets; }
  std::span<const Ref<const VisualTreeAsset>> TemplateDependencies() const { return _dependencies; }
  std::span<const MarkupNode> TopLevel() const { return _nodes; }
  int32_t ContentHash() const { return _contentHash; }
  void SetContentHash(int32_t hash) const { _contentHash = hash; }

  // Makes the elements, adds them to the target and gives it the style sheets.
  void CloneTree(const Ref<VisualElement>& target) const;
  Ref<class TemplateContainer> Instantiate() const;

 private:
  class Reader;
  std::string _path, _name;
  std::vector<SourceError> _errors;
  std::vector<Ref<StyleSheet>> _styleSheets;
  std::vector<Ref<const VisualTreeAsset>> _dependencies;
  std::vector<MarkupNode> _nodes;
  mutable int32_t _contentHash = 0;
};

// The root of what a template made.
class TemplateContainer final : public BindableElement {
  ELEMENT(TemplateContainer)

 public:
  const std::string& TemplateId() const { return _templateId; }
  void SetTemplateId(std::string id) { _templateId = std::move(id); }

 private:
  std::string _templateId;
};

}  // namespace Vaziza::Engine
