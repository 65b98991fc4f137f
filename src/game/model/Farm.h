#pragma once
#include "core/Namespaces.h"
#include <cstdint>
#include <string>

namespace GameMain
{
// The group of game servers that this client uses, as reported by the version check; 0 and empty before that.
struct Farm
{
    static inline int32_t FarmId = 0;
    static inline std::string Name, ServerUrl, DownloadUrl;

    static void Fields(auto&, auto&& json)
    {
        json("farm_id", FarmId);
        json("name", Name);
        json("server_url", ServerUrl);
        json("download_url", DownloadUrl);
    }
};
}
