#pragma once
#include "runtime/Signal.h"
#include "runtime/Task.h"
#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Platform
{
class HttpRequest;
struct AssetEntry;

// Why a transfer has failed.
struct AssetFailure
{
    std::string text;
    bool isRemote = false; // reported by the connection or the server: "Could not resolve host: ..."
    bool isDisk = false;   // reported by the player's disk: "No space left on device"
};

// A transfer that takes several frames. Await it in a routine, check Done() in each frame, or subscribe to Completed.
// Its state changes right after a frame's main queue.
class AssetTransfer
{
public:
    bool Done() const { return _done; }
    bool KeepWaiting() const { return !_done; }
    bool Failed() const { return !_failures.empty(); }
    float Progress() const; // 0 to 1
    // Empty without a failure. Each is the reason of the one before: "Download failed", the asset, the cause.
    const std::vector<AssetFailure>& Failures() const { return _failures; }
    const std::vector<std::string>& Names() const { return _names; } // after a check, for FetchManifest
    uint64_t Size() const { return _size; }                          // bytes to fetch
    void Wait();                                                     // blocks until it is done, for start-up
    Signal<void(const AssetTransfer&)> Completed; // when it ends, also by a failure, before routines continue

private:
    friend class AssetUpdates;
    struct File
    {
        std::shared_ptr<HttpRequest> request;
        const AssetEntry* entry;           // null = the manifest
        std::optional<Task<>> saving = {}; // on a pool thread; none while it is being fetched
    };
    void Update(); // once a frame
    bool Advance(File& file);
    bool TryAdvance(File& file);

    std::string _title;                     // "Download default"
    std::deque<const AssetEntry*> _waiting; // files that aren't requested yet
    std::vector<File> _running;
    std::function<void(AssetTransfer& self, const std::string& text)> _useManifest;
    std::vector<AssetFailure> _failures;
    std::vector<std::string> _names;
    std::optional<Task<uint64_t>> _sizeTask; // computes `_size` on a pool thread
    uint64_t _size = 0, _fetched = 0;        // bytes
    bool _done = false;
};

// Newer assets from a server: `<Server>/manifest.txt` and the files that it lists, in the same folder. They are checked
// by size and digest and kept in the player's cache folder. Without a server nothing is ever new. The program always
// starts with its own assets; a newer manifest is only pending until its files are fetched and Switch is called.
class AssetUpdates
{
public:
    using Transfer = std::shared_ptr<AssetTransfer>;
    static inline std::string Server;     // "https://..." without a last slash
    static inline std::string FirstScene; // a manifest without it is refused

    static Transfer Check();
    // Fetches the new manifest, which is pending from then on. `names` are those of a check; without any, nothing is
    // new.
    static Transfer FetchManifest(const std::vector<std::string>& names);
    // Both take a label or an address, and include all assets that these need. PrepareDownload() deletes damaged and
    // outdated files, then finds the size of the download.
    static Transfer PrepareDownload(const std::string& labelOrAddress);
    static Transfer Download(const std::string& labelOrAddress);
    // Makes the pending manifest the current one; only between two scenes, as the first may still load something.
    static void Switch();

private:
    static Transfer Begin(std::string title);
    static void RequestManifest(AssetTransfer& transfer);
};
}
