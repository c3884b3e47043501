/*
 * Turns tagged text into a flat list of nodes and back, and has text filters that remove tags,
 * write short colours in full and replace links by their addresses. In the list, a tag's End is
 * the index after its last inner node, which is all that expresses nesting; Parse sets it from a
 * stack of open tags and Unparse reads it with another. The filters work on the text directly,
 * without nodes.
 */
#include "core/RichText.h"

#include <unicode/uchar.h>

namespace Vaziza {

namespace {

// Finds the same text again and again from places that only move on, in one pass over all of it.
class Finder {
 public:
  Finder(std::string_view text, std::string_view wanted) : _text(text), _wanted(wanted) {}
  // Places must not go down from call to call. A hit that still lies ahead is reused, and so is
  // the news that nothing follows, which keeps text full of unfinished tags from being searched
  // anew for each "<".
  size_t From(size_t place) {
    if (!_found || (*_found != _text.npos && *_found < place)) _found = _text.find(_wanted, place);
    return *_found;
  }

 private:
  std::string_view _text, _wanted;
  std::optional<size_t> _found;
};

bool IsNameCharacter(char32_t c) {
  constexpr uint32_t wordCharacters = U_GC_L_MASK | U_GC_MN_MASK | U_GC_ND_MASK | U_GC_PC_MASK;
  return c == '-' || (U_GET_GC_MASK(c) & wordCharacters);
}

std::string TagName(std::string_view tag) {  // of "</Size=4": "size"
  tag.remove_prefix(tag.starts_with("</") ? 2 : 1);
  auto rest = tag;
  // The name ends before the first character that cannot belong to one; here "=4" is left over.
  // "<>" and "<=4>" have an empty name.
  for (auto next = rest; !next.empty() && IsNameCharacter(TakeCodePoint(next));) rest = next;
  return ToLowerAscii(tag.substr(0, tag.size() - rest.size()));
}

}  // namespace

std::vector<RichTextNode> RichTextParser::Parse(std::string_view text) {
  std::vector<RichTextNode> nodes;
  std::vector<size_t> open;
  bool inRun = false;
  auto addText = [&](std::string_view piece) {
    // Pieces that follow each other without a tag between them, such as a lone "<" and the words
    // after it, join into one node.
    if (!std::exchange(inRun, true)) nodes.emplace_back();
    nodes.back().Value += piece;
  };
  auto close = [&] {
    // In "<b>hi</b>" the tag is node 0, the words are node 1, and End becomes 2.
    nodes[open.back()].End = nodes.size();
    open.pop_back();
  };
  Finder brackets(text, ">");
  for (size_t i = 0; i < text.size();) {
    if (text[i] != '<') {
      size_t next = std::min(text.find('<', i), text.size());
      addText(text.substr(i, next - i));
      i = next;
      continue;
    }
    size_t end = brackets.From(i);
    bool closes = text.substr(i).starts_with("</");
    // Without a ">" ahead, or with nothing open to close, the "<" is ordinary text, and reading
    // goes on right behind it.
    if (end == text.npos || (closes && open.empty())) {
      addText("<");
      ++i;
      continue;
    }
    if (closes) {
      // An end tag closes the innermost open tag, whatever name it carries: "<b>x</i>" ends the b.
      // Tags closed only by the end of the text don't get this mark, so Unparse adds no end tag
      // that was not there.
      nodes[open.back()].HasEndTag = true;
      close();
    } else {
      open.push_back(nodes.size());
      nodes.push_back({.Value = std::string(text.substr(i + 1, end - i - 1)), .IsTag = true});
    }
    inRun = false;
    i = end + 1;
  }
  while (!open.empty()) close();
  return nodes;
}

std::string RichTextParser::Unparse(std::span<const RichTextNode> nodes,
                                    const std::function<std::string(std::string_view)>& transform) {
  std::string text;
  std::vector<const RichTextNode*> open;
  // Goes one step past the last node, since tags that reach to the end have their End there.
  for (size_t i = 0; i <= nodes.size(); ++i) {
    // Several tags may end at the same place; the stack closes the innermost first.
    for (; !open.empty() && open.back()->End == i; open.pop_back()) {
      if (open.back()->HasEndTag) text.append("</").append(open.back()->Name()).append(">");
    }
    if (i == nodes.size()) break;
    if (nodes[i].IsTag) {
      open.push_back(&nodes[i]);
      text.append("<").append(nodes[i].Value).append(">");
    } else {
      // Only words go through the transform; tags are written back as they were.
      text += transform ? transform(nodes[i].Value) : nodes[i].Value;
    }
  }
  return text;
}

std::string RichTextUtils::RemoveUnsafeTagsWithExceptions(std::string_view text,
                                                          std::span<const std::string_view> more) {
  std::vector<std::string_view> allowed(AllowedTags.begin(), AllowedTags.end());
  allowed.insert(allowed.end(), more.begin(), more.end());
  return RemoveAllTags(text, allowed);
}

// Removing a tag may join what stood around it to another one: "<<x>size=400>". So tags are looked for in the result.
// What is drawn as a tag begins at its last "<": "<b<size=400>" sets the size, too.
std::string RichTextUtils::RemoveAllTags(std::string_view text, std::span<const std::string_view> exceptions) {
  // Names arrive in lowercase, so exceptions must be lowercase to match. What has no name is not
  // treated as a tag and stays.
  auto isUnsafe = [&](const std::string& name) {
    return !name.empty() && std::ranges::find(exceptions, name) == exceptions.end();
  };
  std::string result;
  std::optional<size_t> tag;  // where one begins that has not ended yet
  while (!text.empty()) {
    auto rest = text;
    char32_t character = TakeCodePoint(rest);
    auto bytes = text.substr(0, text.size() - rest.size());
    text = rest;
    if (!tag && IsNameCharacter(character)) {
      // Looks at the result, not the input. In "<<x>size=400>", removing x leaves "<", and the s
      // that follows begins a tag there, which is then removed in turn.
      if (result.ends_with("<")) tag = result.size() - 1;
      if (result.ends_with("</")) tag = result.size() - 2;
    }
    if (tag && character == '>') {
      if (isUnsafe(TagName(std::string_view(result).substr(*tag)))) {
        result.resize(*tag);
        tag.reset();
        continue;
      }
      // The outer name is allowed, but the last "<" inside may begin another. With b allowed,
      // "<b<size=400>" is cut to "<b", and the tag stays open, so that the next ">" is checked
      // again.
      if (size_t last = result.rfind('<'); isUnsafe(TagName(std::string_view(result).substr(last)))) {
        result.resize(last);
        continue;
      }
      tag.reset();
    }
    result += bytes;
  }
  return result;
}

std::string RichTextUtils::NormalizeTags(std::string_view text) {
  constexpr size_t length = std::string_view("<#rrggbb>").size();
  std::string result;
  while (!text.empty()) {
    bool isShort = text.size() >= length && text.starts_with("<#") && text[length - 1] == '>' &&
                   text.substr(2, 6).find_first_not_of("0123456789abcdefABCDEF") == text.npos;
    // "<#ff0000>" becomes "<color=#ff0000>": the copy starts at the "#" and includes the ">".
    if (isShort) result.append("<color=").append(text.substr(1, length - 1));
    // The search starts at 1, so a "<" that begins no short colour is copied and the loop still
    // moves on.
    size_t taken = isShort ? length : std::min(text.find('<', 1), text.size());
    if (!isShort) result.append(text.substr(0, taken));
    text.remove_prefix(taken);
  }
  return result;
}

std::string RichTextUtils::UnpackLinks(std::string_view text) {
  constexpr std::string_view opening = "<link=", closing = "</link>";
  // Each finder is asked only for places that grow from link to link, as it requires.
  Finder quotes(text, "\""), brackets(text, ">"), ends(text, closing), lines(text, "\n");
  std::string result;
  size_t done = 0, next;
  for (size_t i = text.find(opening); i != text.npos; i = text.find(opening, next)) {
    next = i + opening.size();
    size_t begin = next + text.substr(next).starts_with('"');
    size_t end = std::min(quotes.From(begin), brackets.From(begin));
    // A link with an empty or unfinished address stays as it is; the search goes on behind its
    // opening.
    if (end == text.npos || end == begin) continue;
    size_t words = end + (text[end] == '"');
    if (!text.substr(words).starts_with('>')) continue;
    size_t after = ends.From(words);
    // If no end tag follows here, none follows any later link either.
    if (after == text.npos) break;
    // A link whose words run over a line break is left alone.
    if (lines.From(words) < after) continue;
    result.append(text.substr(done, i - done)).append(text.substr(begin, end - begin)).append(" ");
    next = done = after + closing.size();
    auto rest = text.substr(done);
    // One white space after the link is swallowed, even a line break, since a space was already
    // added behind the address: "<link=a>b</link> c" gives "a c".
    if (!rest.empty() && u_isUWhiteSpace(TakeCodePoint(rest))) next = done = text.size() - rest.size();
  }
  return result.append(text.substr(done));
}

}  // namespace Vaziza
