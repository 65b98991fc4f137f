#pragma once
#include <cstdint>
#include <map>
#include <string>

// The player's folder with what newer manifests add to the assets of the program: files by their digest, and these manifests.
namespace Platform::FetchedFiles
{
std::string Folder(); // with a slash at its end

// Deletes damaged files and, while no other client uses the folder, all that isn't named here: names without the folder, and
// sizes, none for a manifest. From then on this program uses it. Any thread; it reads every file.
void CleanUp(const std::map<std::string, uint64_t, std::less<>>& named);
inline constexpr uint64_t IsManifest = UINT64_MAX;
}
