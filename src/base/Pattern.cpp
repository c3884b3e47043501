#include "base/Pattern.h"

#include <unicode/regex.h>

namespace Vaziza {

struct Pattern::Compiled {
  std::unique_ptr<icu::RegexPattern> pattern;
};

namespace {

// Offsets of a matcher over UTF-8 count bytes.
class Search {
 public:
  Search(const icu::RegexPattern& pattern, std::string_view text) : _text(text) {
    utext_openUTF8(&_source, text.data(), int64_t(text.size()), &_status);
    _matcher.reset(pattern.matcher(_status));
    if (U_FAILURE(_status)) return;
    _matcher->reset(&_source);
    _matcher->setTimeLimit(1000, _status);  // steps of about a millisecond in all
  }
  ~Search() { utext_close(&_source); }

  Pattern::Match Next() {
    Pattern::Match match;
    if (U_FAILURE(_status) || !_matcher->find(_status) || U_FAILURE(_status)) return match;
    for (int i = 0; i <= _matcher->groupCount(); ++i) {
      auto begin = _matcher->start64(i, _status), end = _matcher->end64(i, _status);
      match.push_back(begin < 0 ? std::string_view() : _text.substr(begin, end - begin));
    }
    return match;
  }

 private:
  std::string_view _text;
  UText _source = UTEXT_INITIALIZER;
  UErrorCode _status = U_ZERO_ERROR;
  std::unique_ptr<icu::RegexMatcher> _matcher;
};

}  // namespace

Pattern::Pattern(std::string_view expression) {
  UErrorCode status = U_ZERO_ERROR;
  UParseError place;
  auto text = icu::UnicodeString::fromUTF8({expression.data(), int32_t(expression.size())});
  std::unique_ptr<icu::RegexPattern> pattern(icu::RegexPattern::compile(text, place, status));
  if (U_FAILURE(status)) throw Error(fmt::format("bad pattern '{}': {}", expression, u_errorName(status)));
  _compiled = std::make_unique<Compiled>(std::move(pattern));
}

Pattern::~Pattern() = default;

Pattern::Match Pattern::Find(std::string_view text) const { return Search(*_compiled->pattern, text).Next(); }

std::vector<Pattern::Match> Pattern::FindAll(std::string_view text) const {
  std::vector<Match> matches;
  Search search(*_compiled->pattern, text);
  for (auto match = search.Next(); !match.empty(); match = search.Next()) matches.push_back(std::move(match));
  return matches;
}

std::string Pattern::Replace(std::string_view text,
                             const std::function<std::string(const Match&)>& replacement) const {
  std::string result;
  const char* rest = text.data();
  for (auto& match : FindAll(text)) {
    result.append(rest, match[0].data()).append(replacement(match));
    rest = match[0].data() + match[0].size();
  }
  return result.append(rest, text.data() + text.size());
}

}  // namespace Vaziza
