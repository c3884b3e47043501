/*
 * Finds fonts by family and style, or by what characters they can show. The constructor only reads
 * the list; Load opens a file when it is first wanted. Open picks the nearest style within a
 * family, and Find and FindFor go through the families in the order of the list, which is
 * therefore the order of preference. The library owns the fonts, and callers get plain pointers to
 * them.
 */
#include "engine/text/FontLibrary.h"

#include <filesystem>

#include <nlohmann/json.hpp>

#include "base/Resources.h"
#include "engine/EngineLog.h"
#include "engine/text/TextBreaks.h"

namespace Vaziza::Engine {

namespace {

constexpr char ListPath[] = "assets/fonts/fonts.json";

// Glyph 0 means that the font lacks the character. Invisible code points, such as joiners, need
// none, so text made of these alone, or empty text, is covered by any font.
bool Covers(const Font& font, std::string_view character) {
  while (!character.empty()) {
    char32_t c = TakeCodePoint(character);
    if (!IsInvisible(c) && font.shaper.GlyphOf(c) == 0) return false;
  }
  return true;
}

Color32 ReadGradientColor(const nlohmann::json& text) {
  auto color = ParseHexColor(text.get_ref<const std::string&>());
  if (!color) throw Error(fmt::format("{} is no colour", text.dump()));
  return ToColor32(*color);
}

}  // namespace

FontLibrary::FontLibrary() : FontLibrary(ReadResource(ListPath), ListPath) {}

FontLibrary::FontLibrary(std::string_view list, std::string_view listName) {
  try {
    auto read = nlohmann::json::parse(list);
    _folders = read.at("folders").get<std::vector<std::string>>();
    for (const auto& entry : read.at("families")) {
      auto& family = _families.emplace_back();
      family.name = entry.at("name");
      family.face = entry.value("face", 0u);
      family.emoji = entry.value("emoji", false);
      // The order has to match the numbers of FontStyle, which index files: bold is 1, italic is
      // 2, and both together are 3.
      constexpr const char* keys[] = {"regular", "bold", "italic", "boldItalic"};
      for (int i = 0; i < 4; ++i) family.files[i].name = entry.value(keys[i], std::string());
    }
    // Find takes the first family for an empty name, so there has to be one.
    if (_families.empty()) throw Error("there is no family");
    for (const auto& [name, colors] : read.value("gradients", nlohmann::json::object()).items()) {
      _gradients[name] = {ReadGradientColor(colors.at(0)), ReadGradientColor(colors.at(1))};
    }
  } catch (const std::exception& error) {
    // Puts the name of the list before every error, including those of the JSON library for
    // missing or wrong entries.
    throw Error(fmt::format("{}: {}", listName, error.what()));
  }
}

const Font* FontLibrary::Load(const Family& family, File& file) {
  // Marked before the attempt, so a file that is missing or broken is tried and logged once, and
  // later calls get null right away.
  if (std::exchange(file.tried, true) || file.name.empty()) return file.font.get();
  try {
    for (const auto& folder : _folders) {
      auto path = folder + '/' + file.name;
      // The first folder that has the file decides: if it cannot be read there, the later folders
      // are not tried.
      if (!std::filesystem::exists(path)) continue;
      file.font.reset(new Font{FontShaper(path, family.face), GlyphPainter(path, family.face), family.emoji});
      return file.font.get();
    }
    LogError(fmt::format("{}: there is no such font", file.name));
  } catch (const std::exception& error) {
    LogError(error.what());
  }
  return nullptr;
}

StyledFont FontLibrary::Open(Family& family, FontStyle style) {
  // Anything outside 0 to 3 would index past the four files.
  if (int(style) < 0 || int(style) > int(FontStyle::BoldAndItalic)) style = FontStyle::Normal;
  auto find = [&](FontStyle s) { return Load(family, family.files[int(s)]); };
  bool italic = int(style) & int(FontStyle::Italic), bold = int(style) & int(FontStyle::Bold);
  if (const Font* font = find(style)) return {font};
  if (bold && italic) {
    // Bold is kept rather than italic, and the true says that an upright font stands in for an
    // italic one.
    if (const Font* font = find(FontStyle::Bold)) return {font, true};
  }
  const Font* regular = find(FontStyle::Normal);
  // A missing bold is shown as regular. Emoji are not marked as standing in for italic here, and
  // neither is a null font.
  return {regular, regular && italic && !family.emoji};
}

StyledFont FontLibrary::Find(std::string_view name, FontStyle style) {
  auto found = name.empty() ? _families.begin() : std::ranges::find(_families, name, &Family::name);
  if (found == _families.end()) {
    // Each unknown name is logged once, then the search goes on through all families. The same
    // happens without that line when a known family has no font that loads.
    if (_unknown.emplace(name).second) LogError(fmt::format("there is no font family \"{}\"", name));
  } else {
    if (auto font = Open(*found, style); font.font) return font;
  }
  for (auto& family : _families) {
    if (auto font = Open(family, style); font.font) return font;
  }
  return {};
}

// An emoji that the preferred text font could show still goes to an emoji family if one covers it,
// and plain text the other way round. Only then do families of the other kind get their turn. If
// nobody covers the character, the preferred font comes back, which may be null.
StyledFont FontLibrary::FindFor(std::string_view character, StyledFont preferred, FontStyle style) {
  bool emoji = IsEmoji(character);
  if (preferred.font && preferred.font->emoji == emoji && Covers(*preferred.font, character)) return preferred;
  for (bool wanted : {emoji, !emoji}) {
    for (auto& family : _families) {
      if (family.emoji != wanted) continue;
      if (auto font = Open(family, style); font.font && Covers(*font.font, character)) return font;
    }
  }
  return preferred;
}

std::optional<TextGradient> FontLibrary::FindGradient(std::string_view name) const {
  auto found = _gradients.find(name);
  return found == _gradients.end() ? std::nullopt : std::optional(found->second);
}

}  // namespace Vaziza::Engine
