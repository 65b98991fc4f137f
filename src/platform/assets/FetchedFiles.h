#pragma once
#include <cstdint>
#include <map>
#include <string>

// The player's folder for fetched assets: files that are named by their digest, and the newer manifests that list them.
namespace Platform::FetchedFiles
{
std::string Folder(); // with a slash at its end

// Deletes damaged files and, unless another client uses the folder, all that aren't named here. `named` has their names
// without the folder, and their sizes (IsManifest for a manifest). From then on this program uses the folder. Any
// thread; it reads every file.
void CleanUp(const std::map<std::string, uint64_t, std::less<>>& named);
inline constexpr uint64_t IsManifest = UINT64_MAX;
}
