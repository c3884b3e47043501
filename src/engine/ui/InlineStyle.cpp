/*
 * Stores the style values written for one element and marks what each change affects. Values lie
 * as raw bytes in a list sorted by property, except for the background image, which has a pointer
 * of its own.
 */
#include "engine/ui/InlineStyle.h"

#include "engine/ui/ElementInternals.h"

namespace Vaziza::Engine {

// Values are copied with memcpy into the 32 bytes of an entry, so a new property type has to be
// plain memory and fit.
#define P(Name, ...) static_assert(StyleProperty::Name == StyleProperty::BackgroundImage || \
                                   (std::is_trivially_copyable_v<StyleValueOf<StyleProperty::Name>> && \
                                    sizeof(StyleValueOf<StyleProperty::Name>) <= 32));
VAZIZA_STYLE_PROPERTIES(P)
#undef P

const InlineStyle::Entry* InlineStyle::Find(StyleProperty property) const {
  auto found = std::ranges::find(_entries, property, &Entry::property);
  return found == _entries.end() ? nullptr : &*found;
}

void InlineStyle::Write(StyleProperty property, const void* value, size_t size) {
  // Gives the entry or the place where it belongs, so inserting there keeps the list sorted, as
  // the next search needs.
  auto found = std::ranges::lower_bound(_entries, property, {}, &Entry::property);
  const bool isThere = found != _entries.end() && found->property == property;
  if (!value) {
    if (isThere) _entries.erase(found);
  } else {
    if (!isThere) found = _entries.insert(found, Entry{property, {}});
    std::memcpy(found->bytes, value, size);
  }
  Changed(property);
}

InlineStyle& InlineStyle::Overlay() {
  SetPosition(Engine::Position::Absolute);
  SetLeft(0);
  SetTop(0);
  SetRight(0);
  SetBottom(0);
  return *this;
}

void InlineStyle::Clear() {
  if (IsEmpty()) return;
  _entries.clear();
  _background.reset();
  ElementInternals::Of(_element).MarkStyle(ElementInternals::Layout | ElementInternals::Text | ElementInternals::Box |
                                            ElementInternals::Transform);
}

void InlineStyle::Changed(StyleProperty property) {
  // Indexed by the property's value, so the enum has to follow the order of the list.
  static constexpr uint8_t groups[] = {
#define P(Name, Group, ...) ElementInternals::Group,
      VAZIZA_STYLE_PROPERTIES(P)
#undef P
  };
  ElementInternals::Of(_element).MarkStyle(groups[static_cast<int>(property)]);
}

}  // namespace Vaziza::Engine
