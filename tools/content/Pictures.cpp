/*
 * Queues jobs that each make one result, either by copying a source or by drawing an SVG as WebP.
 * Folders are listed while the jobs are queued, but sources are read only when a job runs, so the
 * jobs hold their paths by value. AddPictures writes below Results for the servers, and calls
 * AddPlaza for what is shipped with the program.
 */
#include "content/Content.h"
#include "content/Sheet.h"

namespace Vaziza::Content {

namespace {

// The square where newcomers arrive, before there are any servers for them.
void AddPlaza(const Folders& folders, std::vector<Job>& jobs) {
  const auto art = folders.Art / "scenes/plaza", shipped = folders.Shipped / "cdn/plaza";
  auto drawings = FilesBelow(art, ".svg");  // with its things
  // Kept elsewhere, but added to the list so that it is drawn and gets an origin like the others.
  drawings.push_back(folders.Art / "scenes/signs/tile-lit.svg");
  for (auto& source : drawings) {
    // Only the stem is kept, so drawings from different folders need different names.
    const auto result = shipped / (source.stem().string() + ".webp");
    jobs.push_back({{source}, {result}, [=] { WriteFile(result, DrawWebP(ReadText(source))); }});
  }
  const std::pair<std::string_view, std::string_view> rooms[] = {
      {"Modern", "vinyl-evening"},    {"Cute", "sunday-in-bed"}, {"Magical", "marshmallow-night"},
      {"Masculine", "tiger-library"}, {"Glam", "housewarming"},  {"Nature", "lemon-garden"}};
  // The result is named after the type and not the room: vinyl-evening.png becomes Modern.png.
  for (auto& [type, room] : rooms) {
    const auto source = folders.Art / fmt::format("furniture/rooms/{}.png", room);
    const auto result = folders.Shipped / fmt::format("cdn/starter-rooms/{}.png", type);
    jobs.push_back({{source}, {result}, [=] { WriteFile(result, ReadText(source)); }});
  }
  // Where the origin lies in each: what stands there stands on it.
  const auto origins = shipped / "origins.json";
  // Depends on all drawings at once, as one file lists them all.
  jobs.push_back({drawings, {origins}, [=] {
                    std::string list;
                    for (auto& source : drawings) {
                      // The page's position, negated: if a page begins at -120, -300, the origin
                      // lies 120 to the right of its corner and 300 below it.
                      const auto origin = PageOf(ReadText(source)).Position() * -1;
                      // The comma goes before each entry but the first, so none is left over at
                      // the end. Names are written without escaping and so can't contain quotes.
                      list += fmt::format("{}\"{}\": [{}, {}]", list.empty() ? "" : ",\n", source.stem().string(),
                                          origin.x, origin.y);
                    }
                    WriteFile(origins, "{" + list + "}");
                  }});
  for (std::string placement : {"upright", "lying"}) {
    const auto places = art / (placement + ".json"), copy = shipped / places.filename();
    jobs.push_back({{places}, {copy}, [=] { WriteFile(copy, ReadText(places)); }});
    for (std::string time : {"day", "night"}) {
      const auto far = art / fmt::format("{}-far-{}.svg", placement, time);
      const auto middle = art / fmt::format("{}-middle-{}.svg", placement, time);
      const auto soft = shipped / fmt::format("{}-soft-{}.webp", placement, time);
      // Makes one picture of two drawings, the middle over the far one, so both are sources.
      jobs.push_back({{far, middle}, {soft}, [=] {
                        const auto behind = ReadText(far), before = ReadText(middle);
                        // The place just after the opening svg tag. Searching from that tag on
                        // skips the end of an XML declaration before it.
                        const auto shapes = before.find('>', before.find("<svg")) + 1;
                        // The far drawing loses its closing tag and the middle one its opening
                        // tag, which leaves one of each. The far one's page thus holds for both,
                        // and they must be drawn to the same coordinates.
                        WriteFile(soft, DrawSoftWebP(behind.substr(0, behind.rfind("</svg>")) + before.substr(shapes)));
                      }});
    }
  }
}

}  // namespace

// Who lives in the town, and where, and the pictures that they show each other: servers have these as they are.
void AddPictures(const Folders& folders, std::vector<Job>& jobs) {
  // The result is given relative to Results. Both paths are copied into the job, which outlives
  // the references.
  auto copy = [&](const Path& source, const Path& result) {
    jobs.push_back({{source}, {folders.Results / result}, [source, result = folders.Results / result] {
                      WriteFile(result, ReadText(source));
                    }});
  };
  const std::tuple<Path, Path, const char*> all[] = {{"town", "town", ".json"}, {"furniture/rooms", "scenes", ".json"},
                                                     {"furniture/layouts", "layouts", ".json"}, {"town/languages", "languages", ".txt"}};
  for (auto& [from, to, kind] : all) {
    // Only the file name is kept, so files from deeper folders end up side by side.
    for (auto& source : FilesBelow(folders.Art / from, kind)) copy(source, "server" / to / source.filename());
  }
  // What people stand before on their profiles and looks; two of them come with the client's own looks. Clients ask for
  // the one that is fine enough.
  const auto backgrounds = folders.Art / "scenes/backgrounds";
  auto draw = [&](const std::string& name, const Path& result) {
    const auto source = backgrounds / (name + ".svg");
    jobs.push_back({{source}, {folders.Results / result}, [source, result = folders.Results / result] {
                      WriteFile(result, DrawWebP(ReadText(source)));
                    }});
  };
  for (auto& source : FilesBelow(backgrounds, ".svg")) {
    const auto name = source.stem().string();
    // The tier follows the extension, as in morning.webp@2x. All four are drawn in the same way
    // from the same source.
    for (auto tier : {"", "@1x", "@2x", "@3x"}) draw(name, "backgrounds/" + name + ".webp" + tier);
  }
  // These names are fixed, so morning.svg and skyline.svg must stay among the backgrounds. The
  // three pictures of each are alike.
  for (std::string picture : {"full", "image", "thumbnail"}) {
    draw("morning", "legacy/background/bg-68d3edae72a4824574d178d5/" + picture);
    draw("skyline", "legacy/background/bg-68cc219d5d5ee52eeae51bd2/" + picture);
  }
  for (auto& source : FilesBelow(folders.Art / "furniture/rooms", ".png")) copy(source, "rooms" / source.filename());
  AddPlaza(folders, jobs);
  const auto pictures = folders.Art / "town/pictures";
  // Unlike the copies above, these keep their folders: a/b.png below the pictures becomes a/b.png
  // below Results.
  for (auto& source : FilesBelow(pictures, "")) copy(source, source.lexically_relative(pictures));
  // What the shop sells and what it is written on; gifts are known by both names.
  const auto scenes = folders.Art / "scenes";
  auto drawThing = [&](const Path& source, const Path& name) {
    // With its folder kept, shop/lamp.svg becomes shop/lamp.webp.
    const auto result = (folders.Results / name).replace_extension(".webp");
    jobs.push_back({{source}, {result}, [source, result] { WriteFile(result, DrawWebP(ReadText(source))); }});
  };
  for (auto drawings : {"shop", "signs", "things"}) {
    for (auto& source : FilesBelow(scenes / drawings, ".svg")) {
      drawThing(source, source.lexically_relative(scenes));
      // The same path again below "large", so the two pictures of a thing differ in folder and not
      // in name.
      const auto large = (folders.Results / "large" / source.lexically_relative(scenes)).replace_extension(".webp");
      jobs.push_back({{source}, {large}, [source, large] { WriteFile(large, DrawLargeWebP(ReadText(source))); }});
      // A gift is drawn a third time: shop/gift-box.svg gives shop/gift-box.webp, the large one
      // and gifts/gift-box.webp.
      if (source.stem().string().starts_with("gift-")) drawThing(source, "gifts" / source.filename());
    }
  }
  // Covers are WebP already and are copied as they are.
  for (auto& source : FilesBelow(scenes / "covers", ".webp")) copy(source, source.lexically_relative(scenes));
}

}  // namespace Vaziza::Content
