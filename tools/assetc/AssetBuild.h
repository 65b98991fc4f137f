#pragma once
#include "assets/Manifest.h"
#include <filesystem>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

// An asset to be. It is made again only when a source, the recipe or its step's code has changed since the last run.
struct Product
{
    std::string address;                        // also its file's place
    std::string kind;                           // "" for XML: its root element says it
    std::vector<std::filesystem::path> sources; // files that it is made from
    std::string recipe;                         // what else decides its content: sizes, colours, names
    std::function<std::string()> make;          // gives the bytes, on any thread; throws what is wrong
    std::string label = "default";              // what players download together
};

// One run of the compiler. The steps say what there shall be, then everything that has changed is made, side by side.
class AssetBuild
{
public:
    AssetBuild(const std::filesystem::path& sources, std::filesystem::path output);

    // The files of a folder in order, as "tables/items.txt". They belong to the step that takes them.
    std::vector<std::string> Take(std::string_view folder);
    std::vector<std::string> TakeLines(std::string_view folder); // of its files, without empty ones and comments
    std::filesystem::path Path(std::string_view file) const { return _sources / file; }

    void Add(Product product);
    void RunStep(const std::string& code, void (*step)(AssetBuild&)); // code: another text when it works differently
    bool Finish();                                                    // says what went wrong; then nothing has changed

private:
    struct Work
    {
        Product product;
        std::string key; // changes with everything that decides the content
        std::string bytes{}, error{}, digest{};
        uint64_t size = 0;
    };
    std::vector<Work*> Changed();
    static void Make(Work& work);
    std::string MakeManifest() const;
    void RemoveOld() const;

    const std::filesystem::path _sources, _output;
    std::set<std::string> _files; // not taken yet
    std::map<std::string, Work> _all;
    std::map<std::string, std::string> _keys; // of the last run
    Platform::Manifest _before;
    std::string _code;
};
