#include "assets/FetchedFiles.h"
#include "machine/Files.h"
#include "text/Crypto.h"
#include <fcntl.h>
#include <filesystem>
#include <functional>
#include <mutex>
#include <sys/file.h>
#include <unistd.h>
#include <vector>

namespace Platform
{
namespace
{
// Locks the folder for `work`, exclusively if no other client uses it, and afterwards shared until the program ends.
void Use(const std::string& folder, const std::function<void(bool alone)>& work)
{
    static std::mutex one;
    static int ours = -1;
    const std::lock_guard hold(one);
    if (ours >= 0) close(ours);
    ours = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (ours < 0) return;
    work(flock(ours, LOCK_EX | LOCK_NB) == 0);
    flock(ours, LOCK_SH | LOCK_NB);
}

bool IsWhole(const std::filesystem::directory_entry& file, uint64_t size)
{
    std::error_code error;
    if (file.file_size(error) != size || error) return false;
    const auto bytes = Files::Read(file.path());
    return bytes && Hex(Sha256(BytesOf(*bytes))) == file.path().filename().native();
}
}

std::string FetchedFiles::Folder() { return Files::DataFolder() + "/assets/"; }

void FetchedFiles::CleanUp(const std::map<std::string, uint64_t, std::less<>>& named)
{
    Use(Folder(), [&](bool alone) {
        std::error_code ignored;
        const std::vector<std::filesystem::directory_entry> all(std::filesystem::directory_iterator(Folder(), ignored),
                                                                {});
        for (const auto& file : all)
        {
            const auto known = named.find(file.path().filename().native());
            const bool outdated = known == named.end() && alone;
            const bool damaged = known != named.end() && known->second != IsManifest && !IsWhole(file, known->second);
            if (outdated || damaged) std::filesystem::remove(file.path(), ignored);
        }
    });
}
}
