#pragma once

// Texts with tags: "a <b>bold</b> word". Anybody may have written them, so nothing here goes deeper with the tags'
// depth or looks twice at what has no end.
namespace Vaziza {

// A tag or a run of plain text. Nodes stand in the order of the text; what a tag holds follows it.
struct RichTextNode {
  std::string Value;  // of a tag, what stands between its brackets: "color=#FF0000"
  bool IsTag = false;
  bool HasEndTag = false;
  size_t End = 0;  // of a tag: the index after all that it holds

  std::string_view Name() const { return std::string_view(Value).substr(0, Value.find('=')); }
};

class RichTextParser {
 public:
  static std::vector<RichTextNode> Parse(std::string_view text);
  // The text again, with every run of plain text transformed. End tags get the name of the tag that they close.
  static std::string Unparse(std::span<const RichTextNode> nodes,
                             const std::function<std::string(std::string_view)>& transform = nullptr);
};

class RichTextUtils {
 public:
  static constexpr std::array<std::string_view, 6> AllowedTags = {"b", "i", "s", "strikethrough", "color", "t"};

  // Without the tags that have another name. What is left holds no such tag either.
  static std::string RemoveUnsafeTags(std::string_view text) { return RemoveAllTags(text, AllowedTags); }
  static std::string RemoveUnsafeTagsWithExceptions(std::string_view text, std::span<const std::string_view> more);
  static std::string RemoveAllTags(std::string_view text, std::span<const std::string_view> exceptions = {});

  static std::string NormalizeTags(std::string_view text);  // "<#00ff00>" becomes "<color=#00ff00>"
  static std::string UnpackLinks(std::string_view text);    // "<link=address>words</link>" becomes "address "
};

struct Sprites {
  static constexpr std::string_view StoryPoint = R"(<sprite="StoryPoint" name="badge">)";
};

}  // namespace Vaziza
