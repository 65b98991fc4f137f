#pragma once
#include "core/Names.h"
#include <cstdint>
#include <string>

namespace GameMain
{
// The family of game servers that this client belongs to, as the version check told it; before that 0 and empty.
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
