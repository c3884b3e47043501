/*
 * Runs the string compiler on small sources held in memory and compares its errors, and in one
 * case the tables it writes. Keys, styles, one text file per language and optional markup go in
 * together. Each error begins with the source's name and line, which is why the names given here
 * turn up in the expected texts.
 */
#include "../../tools/strings/Compiler.h"

namespace Vaziza {

namespace {

// Arabic is passed along even when empty. It serves as the second language because it needs six
// plural forms where English needs two.
std::vector<std::string> Errors(std::string keys, std::string styles, std::string english, std::string arabic = "") {
  return CompileStrings({"keys", keys}, {"styles", styles}, {{"en.txt", english}, {"ar.txt", arabic}}).errors;
}

}  // namespace

TEST(StringCompiler, TakesTextsApart) {
  auto result = CompileStrings({"keys", "delete\nlikes 2 counted\n"}, {"styles", "delete: bold\n"},
                               {{"en.txt", "delete = <1>Delete</1>\nlikes = {1} like of {2} | {1} likes of {2}\n"}});
  EXPECT_TRUE(result.errors.empty());
  // An entry holds the key's index, its first form and its number of forms, with 0 for a text that
  // is not counted. "delete" uses form 0, so the two forms of "likes" begin at 1.
  EXPECT_NE(result.tables.find("entries0[] = {{0,0,0},{1,1,2}}"), std::string::npos);
}

TEST(StringCompiler, SaysWhatIsWrongAndWhere) {
  struct Case {
    std::string keys, styles, english, arabic, error;
  };
  // Five forms, which follow a first one to make the six that Arabic needs.
  std::string six = "| a {1} | b {1} | c {1} | d {1} | e {1}";
  for (auto& [keys, styles, english, arabic, error] : std::initializer_list<Case>{
           {"a\na", "", "a = A", "", "keys:2: a is there twice"},
           {"Ab", "", "Ab = A", "", "keys:1: 'Ab' is not a key"},
           {"a 8", "", "a = {1}", "", "keys:1: a: after the key"},
           {"a 0 counted", "", "a = A", "", "keys:1: a: after the key"},
           {"a\nb", "", "a = A", "", "en.txt:1: b has no text"},
           {"a", "", "a = A\na = B", "", "en.txt:2: a is there twice"},
           {"a", "", "a = A\nb = B", "", "en.txt:2: there is no key 'b'"},
           {"a", "", "a = A", "b = B", "ar.txt:1: there is no key 'b'"},
           {"a", "", "a: A", "", "en.txt:1: a line is 'key = text'"},
           {"a 1", "", "a = {1} {2}", "", "en.txt:1: a has 1 parameters, and its text shows {2}"},
           {"a 2", "", "a = {1} {2}", "a = {2}", "ar.txt:1: a does not show its parameter {1}"},
           {"a", "", "a = {name}", "", "en.txt:1: a: '{' begins a parameter"},
           {"a", "", "a = A | B", "", "en.txt:1: a is not a counted text"},
           {"a 1 counted", "", "a = {1} | {1}", "a = {1} | {1}", 
            "ar.txt:1: a has 2 forms, and the language has 6 to 6"},
           {"a", "", "a = <1>A</1>", "", "en.txt:1: a has 0 styled ranges"},
           {"a", "a: bold", "a = <1>A</1>", "a = A", "ar.txt:1: a has 1 styled ranges"},
           {"a", "a: bold", "a = <1>A", "", "en.txt:1: a: <1> is not closed"},
           {"a", "a: bold | italic", "a = <1><2>A</1></2>", "", "en.txt:1: a: styled ranges end in the reverse order"},
           {"a", "a: blue", "a = <1>A</1>", "", "styles:1: a: 'blue' is not a style"},
           {"a", "b: bold", "a = A", "", "styles:1: there is no key 'b'"},
       }) {
    auto errors = Errors(keys, styles, english, arabic);
    // Stops the test here, because errors[0] must not be read from an empty list.
    ASSERT_FALSE(errors.empty()) << error;
    // Only the first error is compared, and only its beginning, so a case may cause more errors
    // after it.
    EXPECT_TRUE(errors[0].starts_with(error)) << errors[0] << "\nexpected " << error;
  }
  // Six Arabic forms beside two English ones are right, even though the first leaves {1} out.
  EXPECT_TRUE(Errors("a 1 counted", "", "a = {1} | {1}", "a = zero " + six).empty());
  EXPECT_TRUE(Errors("a 1 counted", "", "a = {1}", "a = {1}").empty());  // a counted text may do with one form
  // The language comes from the file's name and needs plural rules even if no key is counted.
  EXPECT_EQ(CompileStrings({"keys", "a"}, {}, {{"xx.txt", "a = A"}}).errors[0],
            "xx.txt:1: there are no plural rules for the language 'xx'");
}

TEST(StringCompiler, ChecksTheKeysOfMarkup) {
  // The second line is no complete element, yet its placeholder is checked: attributes are found
  // in the text as it stands. Keys that take parameters are refused, even if they exist.
  const StringSource markup{"UIPage.xml",
                            "<UILabel key=\"title\"/>\n  placeholder=\"titel\"/><UILabel key=\"likes\"/>"};
  EXPECT_EQ(CompileStrings({"keys", "title\nlikes 1"}, {}, {{"en.txt", "title = A\nlikes = {1}"}}, {markup}).errors,
            (std::vector<std::string>{"UIPage.xml:2: there is no key 'titel'",
                                      "UIPage.xml:2: likes needs values, which markup cannot give"}));
}

}  // namespace Vaziza
