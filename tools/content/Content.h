#pragma once
#include <filesystem>
#include <nlohmann/json.hpp>

// What the compiler of the content is made of. Everything that users see of people, furniture and places is drawn as
// sources in art/; the client loads it in forms of its own, which this program makes of them:
//
//   jobs.push_back({.Sources = {folder / "piece.json", folder / "default.svg"},
//                   .Results = {folders.Results / "legacy/furni/chair.zip"},
//                   .Make = [=] { WriteArchive(...); }});
//
// A job runs when one of its sources, or this program, is newer than one of its results. Jobs run side by side, in any
// order; one that needs the result of another names it as a source, and waits for it.
//
// A result may be a folder, with all that is in it: addresses of bundles change with their content.
namespace Vaziza::Content {

using Path = std::filesystem::path;
using OrderedJson = nlohmann::ordered_json;  // members stand as they are written

struct Folders {
  Path Art;      // the sources
  Path Results;  // laid out as the content servers are; what the others know of items is in server/
  Path Shipped;  // what comes with the program
};

struct Job {
  std::vector<Path> Sources, Results;
  std::function<void()> Make;  // throws an Error that names the file and the reason
  bool IsForeign = false;      // done by another program, which stands among the sources: this one may be newer
};

void AddPeople(const Folders& folders, std::vector<Job>& jobs);
void AddFurniture(const Folders& folders, std::vector<Job>& jobs);
void AddModels(const Folders& folders, std::vector<Job>& jobs);
void AddPictures(const Folders& folders, std::vector<Job>& jobs);
void AddWorlds(const Folders& folders, std::vector<Job>& jobs);

std::vector<Path> FilesBelow(const Path& folder, std::string_view extension = "");  // in order
std::string ReadText(const Path& file);
OrderedJson ReadJson(const Path& file);
void WriteFile(const Path& file, std::string_view contents);  // as a whole or not at all; makes its folder

// A zip archive. Files are packed unless they are so already.
struct ArchiveFile {
  std::string name, contents;
  bool isPacked = false;
};
std::string WriteArchive(std::span<const ArchiveFile> files);

std::string WriteModel(const Path& source);  // of a .glb

}  // namespace Vaziza::Content
