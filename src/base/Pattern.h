#pragma once

namespace Vaziza {

// A regular expression in ICU's notation. Make it once and share it: any thread may use it. Text that would take it too
// long counts as no match, so that nobody can stop the program with a clever message.
class Pattern {
 public:
  explicit Pattern(std::string_view expression);
  ~Pattern();
  Pattern(const Pattern&) = delete;

  // The whole match, then what its groups caught, as parts of the text; a group that took no part is empty.
  using Match = std::vector<std::string_view>;

  bool Matches(std::string_view text) const { return !Find(text).empty(); }  // anywhere in it
  Match Find(std::string_view text) const;                                   // the first one; empty if there is none
  std::vector<Match> FindAll(std::string_view text) const;
  std::string Replace(std::string_view text, const std::function<std::string(const Match&)>& replacement) const;

 private:
  struct Compiled;
  std::unique_ptr<const Compiled> _compiled;
};

}  // namespace Vaziza
