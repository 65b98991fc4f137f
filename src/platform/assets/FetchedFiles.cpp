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
void UseFolder(const std::string& folder, const std::function<void(bool isExclusive)>& work)
{
    static std::mutex mutex;
    static int lockedFolder = -1; // stays open to keep the lock
    const std::lock_guard hold(mutex);
    if (lockedFolder >= 0) close(lockedFolder);
    lockedFolder = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (lockedFolder < 0) return;
    work(flock(lockedFolder, LOCK_EX | LOCK_NB) == 0);
    flock(lockedFolder, LOCK_SH | LOCK_NB);
}

// The name of a fetched file is the digest of its content.
bool IsIntact(const std::filesystem::directory_entry& file, uint64_t size)
{
    std::error_code error;
    if (file.file_size(error) != size || error) return false;
    const auto bytes = Files::Read(file.path());
    return bytes && Hex(Sha256(BytesOf(*bytes))) == file.path().filename().native();
}
}

std::string FetchedFiles::Folder() { return Files::CacheFolder() + "/assets/"; }

void FetchedFiles::CleanUp(const std::map<std::string, uint64_t, std::less<>>& sizes)
{
    UseFolder(Folder(), [&](bool isExclusive) {
        std::error_code ignored;
        const std::filesystem::directory_iterator begin(Folder(), ignored);
        const std::vector<std::filesystem::directory_entry> files(begin, {}); // a copy, because some are deleted
        for (const auto& file : files)
        {
            const auto known = sizes.find(file.path().filename().native());
            bool isNeeded = !isExclusive; // another client may need an unknown file
            if (known != sizes.end()) isNeeded = known->second == IsManifest || IsIntact(file, known->second);
            if (!isNeeded) std::filesystem::remove(file.path(), ignored);
        }
    });
}
}
