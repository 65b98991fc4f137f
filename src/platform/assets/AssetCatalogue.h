#pragma once
#include "assets/Asset.h"
#include "assets/AssetSource.h"
#include "assets/Manifest.h"

namespace Platform
{
// The assets that a manifest lists, and where their files are. Each start, and each update, has a catalogue of its own.
// It never changes and is never freed, so any thread may read from it. Files that only a newer manifest has are fetched
// into the player's cache folder.
class AssetCatalogue
{
public:
    static const AssetCatalogue& Current();
    // Opens the files that came with the program. Returns null, with a line in the log, if their manifest is broken.
    static const AssetCatalogue* Open(std::shared_ptr<AssetSource> source);
    // Opens the program's files again if they have changed, else returns null.
    const AssetCatalogue* Reopen() const;
    // Returns a catalogue with a newer manifest; throws if that is invalid.
    const AssetCatalogue& WithManifest(std::string manifest) const;
    void Use() const; // makes it the current one

    const Manifest& List() const { return _manifest; }
    AssetFile Read(const AssetEntry& entry) const; // throws unless size and digest are those in the manifest
    bool IsBundled(const AssetEntry& entry) const; // true if the file came with the program
    static std::string FetchedFilePath(const AssetEntry& entry);
    // The file name for newer manifests. It is different for each version of the program, which brings newer assets.
    std::string FetchedManifestName() const;

private:
    AssetCatalogue(std::shared_ptr<AssetSource> source, std::string manifest, const AssetCatalogue* program);
    const AssetCatalogue& KeepForever(); // takes ownership of itself

    const std::shared_ptr<AssetSource> _source;
    const Manifest _manifest;
    const AssetCatalogue* const _program; // the catalogue that came with the program, maybe this one
};
}
