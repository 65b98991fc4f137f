#pragma once
#include <cstdint>
#include <map>
#include <string>

// The player's folder for fetched assets: files that are named by their digest, and the newer manifests that list them.
namespace Platform::FetchedFiles
{
std::string Folder(); // with a slash at its end

// Deletes damaged files and, unless another client uses the folder, all that aren't in `sizes`: the sizes of the needed
// files by name, IsManifest for a manifest. From then on this program counts as a user of the folder. Any thread. It
// takes a while, because it reads every file.
void CleanUp(const std::map<std::string, uint64_t, std::less<>>& sizes);
inline constexpr uint64_t IsManifest = UINT64_MAX;
}
