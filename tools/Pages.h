#pragma once

// The client's pages that tools/pages makes pictures of. The list stands in pages.cpp: a new page is one line there.
namespace Vaziza::UI::Tools {

struct Page {
  std::string_view name;
  std::function<void()> open;  // PageOpeners.h has the ways
  // From there on, one after another: names, types or style classes of elements that are tapped; "hold" before one of
  // these; "type" before words, with "\n" for Enter; "order" before one for the server (docs/session.md);
  // "wait" for what moves by itself.
  std::vector<std::string_view> taps{};
};

const std::vector<Page>& PagesBefore();  // signing in
const std::vector<Page>& Pages();
std::span<const std::string_view> PageClasses();  // views that open by themselves

}  // namespace Vaziza::UI::Tools
