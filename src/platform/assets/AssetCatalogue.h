#pragma once
#include "assets/Asset.h"
#include "assets/AssetSource.h"
#include "assets/Manifest.h"

namespace Platform
{
// The assets between one start or update and the next. A catalogue never changes and is never freed, so any thread may
// read from it. Files that only a newer manifest has are fetched into the player's data folder.
class AssetCatalogue
{
public:
    static const AssetCatalogue& Now();
    // The program's own; null, with a line in the log, if its manifest is broken.
    static const AssetCatalogue* Open(std::shared_ptr<AssetSource> source);
    const AssetCatalogue* Changed() const; // the same after the program's files have changed, else null
    const AssetCatalogue& With(std::string manifest) const; // with a newer manifest; throws if that is wrong
    void Use() const;

    const Manifest& List() const { return _manifest; }
    AssetFile Read(const AssetEntry& entry) const; // throws unless the bytes are those that the manifest promises
    bool CameWithProgram(const AssetEntry& entry) const;
    static std::string FetchedFile(const AssetEntry& entry);
    // Its file name; it is for this program only, because a newer one brings newer assets.
    std::string FetchedManifest() const;

private:
    AssetCatalogue(std::shared_ptr<AssetSource> source, std::string manifest, const AssetCatalogue* program);
    const AssetCatalogue& Keep();

    const std::shared_ptr<AssetSource> _source;
    const Manifest _manifest;
    const AssetCatalogue* const _program; // the catalogue that came with the program, maybe this one
};
}
