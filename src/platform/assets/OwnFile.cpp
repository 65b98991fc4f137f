#include "assets/OwnFile.h"
#include "log/Log.h"
#include <fmt/format.h>

namespace Platform
{
Asset<std::string> LoadOwnFile(const std::string& address)
{
    if (Assets::Exists(address)) return Assets::LoadNow<std::string>(address);
    static const std::unique_ptr<AssetSource> folder = AssetFolder(Assets::FolderBesideProgram());
    if (auto bytes = folder->Read(address)) return Asset<std::string>::Make(std::move(*bytes));
    Log::Write(LogLevel::Error, fmt::format("LoadOwnFile({}) - It is missing: run assetc", address), "Assets");
    return {};
}
}
