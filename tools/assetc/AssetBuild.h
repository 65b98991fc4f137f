#pragma once
#include "assets/Manifest.h"
#include <filesystem>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

// An asset to make. It's made again only if a source, the recipe or its step's code has changed since the last run.
struct Product
{
    std::string address;                          // also the path of its file
    std::string kind{};                           // empty for XML, whose root element tells the kind
    std::vector<std::filesystem::path> sources{}; // files that it is made from
    std::string recipe{};                         // everything else that decides its content: sizes, colours, names
    std::function<std::string()> make{};          // returns the bytes, on any thread; throws for mistakes
    std::string label = "default";                // players download assets with the same label together
};

// Makes the assets of the game. The steps add all products, then those that have changed are made in parallel.
class AssetBuild
{
public:
    AssetBuild(const std::filesystem::path& sources, std::filesystem::path output);

    // Returns the files of a folder in order, such as "tables/items.txt", and leaves them out in later calls.
    std::vector<std::string> Take(std::string_view folder);
    std::vector<std::string> TakeLines(std::string_view folder); // lines of its files, without empty ones and comments
    std::filesystem::path Path(std::string_view file) const { return _sources / file; }

    void Add(Product product);
    // codeDigest: a text that changes whenever the code of the step does.
    void RunStep(const std::string& codeDigest, void (*step)(AssetBuild&));
    bool Finish(); // on mistakes it prints them, changes no asset and returns false

private:
    struct Job
    {
        Product product;
        std::string key; // changes with everything that decides the content
        std::string bytes{}, error{}, digest{};
        uint64_t size = 0;
    };
    std::vector<Job*> FindChanged();
    static void Make(Job& job);
    bool WriteAll(const std::vector<Job*>& changed) const;
    std::string MakeManifest() const;
    std::string DescribeXml(const Job& job) const;
    void RemoveOld() const;

    const std::filesystem::path _sources, _output;
    std::set<std::string> _files;                // sources that no step has taken yet
    std::map<std::string, Job> _jobs;            // by address
    std::map<std::string, std::string> _oldKeys; // of the last run, by address
    Platform::Manifest _oldManifest;
    std::string _codeDigest; // of the current step
};
