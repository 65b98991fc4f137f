#pragma once
#include "assets/Asset.h"
#include "assets/AssetSource.h"
#include "assets/Manifest.h"

namespace Platform
{
// The assets as they are from one start or update to the next. An edition never changes and never goes, so any thread may
// read from it. What a newer manifest adds to that of the program is fetched into the player's data folder.
class Edition
{
public:
    static const Edition& Now();
    static const Edition* Open(std::shared_ptr<AssetSource> source); // the program's own; none, and one line, when its manifest is broken
    const Edition* Changed() const;                                  // the same from newer files of the program, none without a change
    const Edition& With(std::string manifest) const;                 // throws what is wrong with it
    void Use() const;

    const Manifest& List() const { return _manifest; }
    AssetFile Read(const AssetEntry& entry) const; // throws unless the bytes are those that the manifest promises
    bool CameWithProgram(const AssetEntry& entry) const;
    static std::string FetchedFile(const AssetEntry& entry);
    std::string FetchedManifest() const; // its name. It belongs to this program only: a newer one brings newer assets

private:
    Edition(std::shared_ptr<AssetSource> source, std::string manifest, const Edition* program);
    const Edition& Keep();

    const std::shared_ptr<AssetSource> _source;
    const Manifest _manifest;
    const Edition* const _program; // the one that came with it, maybe this
};
}
