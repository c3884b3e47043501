#pragma once
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/text/FontShaper.h"
#include "engine/text/GlyphPainter.h"
#include "engine/text/TextFormat.h"

namespace Vaziza::Engine {

struct Font {
  FontShaper shaper;
  mutable GlyphPainter painter;
  bool emoji = false;
};

struct StyledFont {
  const Font* font = nullptr;  // none if not one font could be loaded
  bool slanted = false;        // the family has no italics: its upright letters lean
};

struct TextGradient {
  Color32 top, bottom;
  friend bool operator==(const TextGradient&, const TextGradient&) = default;
};

// The program's fonts, from a list of families with the files of each. The first family is the program's own. What it
// lacks is taken from the first one in the list that has it; emojis from the family marked so. Files are opened when
// they are first needed; one that is missing or broken is reported and its family left out.
class FontLibrary {
 public:
  FontLibrary();  // with the list that comes with the program
  // Throws an Error with the list's name and the place of the mistake.
  FontLibrary(std::string_view list, std::string_view listName);

  StyledFont Find(std::string_view family, FontStyle style);
  // The font for one user-perceived character that `preferred` should show if it can.
  StyledFont FindFor(std::string_view character, StyledFont preferred, FontStyle style);

  // Some letters look different in each language that has them, Han characters above all.
  void SetLanguage(std::string code) { _language = std::move(code); }
  const std::string& Language() const { return _language; }

  std::optional<TextGradient> FindGradient(std::string_view name) const;

 private:
  struct File {
    std::string name;
    std::unique_ptr<Font> font;
    bool tried = false;
  };
  struct Family {
    std::string name;
    unsigned face = 0;
    bool emoji = false;
    File files[4];  // by FontStyle
  };

  StyledFont Open(Family& family, FontStyle style);
  const Font* Load(const Family& family, File& file);

  std::string _language;
  std::vector<std::string> _folders;
  std::vector<Family> _families;
  std::map<std::string, TextGradient, std::less<>> _gradients;
  std::set<std::string, std::less<>> _unknown;  // asked for and reported
};

}  // namespace Vaziza::Engine
