#include "filelib/FileManager.h"
#include "text/Encoding.h"
#include <algorithm>

namespace VuriZaz::FileManager
{
namespace
{
// Returns the size of a match at the start of `text`; 0 without one.
size_t MatchSize(std::string_view text, std::string_view pattern)
{
    std::string_view rest = text;
    for (const char wanted : pattern)
    {
        if (rest.empty()) return 0;
        if (wanted == '.')
            TakeCodePoint(rest);
        else if (LowerAscii(rest[0]) != LowerAscii(wanted))
            return 0;
        else
            rest.remove_prefix(1);
    }
    return text.size() - rest.size();
}

// "Assets/_Art/" becomes the folder "/_Art/" in the data folder of this device.
std::string OnDevice(std::string_view root) { return Files::CacheFolder() + std::string(root.substr(root.find('/'))); }
}

std::string ReplaceIC(std::string_view source, std::string_view pattern, std::string_view replacement)
{
    std::string result;
    while (!source.empty())
    {
        if (const size_t matchSize = MatchSize(source, pattern))
        {
            result += replacement;
            source.remove_prefix(matchSize);
            continue;
        }
        std::string_view rest = source;
        TakeCodePoint(rest);
        result += source.substr(0, source.size() - rest.size());
        source = rest;
    }
    return result;
}

std::string ConvertPath(std::string_view path)
{
    constexpr std::string_view KnownFolders[] = {"d:\\dalvenn work\\", "d:/dalvenn work/", ART_PATH, INTERNAL_PATH,
                                                 PROJECT_PATH,         DEV_PATH,           DATA_PATH};
    std::string result = Lower(path);
    for (const std::string_view known : KnownFolders)
    {
        const std::string folder = Lower(known);
        if (!result.starts_with(folder)) continue;
        for (size_t i = result.find(folder); i != result.npos; i = result.find(folder, i))
            result.erase(i, folder.size());      // every occurrence
        std::ranges::replace(result, '\\', '/'); // other paths keep their backslashes
        break;
    }
    return result;
}

// Some kinds of files have a suffix in their names.
std::string ConvertExtension(std::string_view original)
{
    std::string path = Lower(original);
    for (const auto& [extension, suffixed] : {std::pair(".mde", "_effect.mde"), std::pair(".mdatr", "_collider.mdatr")})
        if (path.ends_with(extension) && !path.ends_with(suffixed)) return ReplaceIC(path, extension, suffixed);
    return path;
}

std::string ConvertExtensionReplace(std::string_view path) { return ReplaceIC(Lower(path), ".dds", ".png"); }

std::string RemoveExtension(std::string_view path)
{
    const size_t point = path.find_last_of("./\\");
    if (point == path.npos || path[point] != '.' || point + 1 == path.size()) return std::string(path);
    return ReplaceIC(path, path.substr(point), ""); // every match, as in the stored addresses
}

std::string GetTrustPath(std::string_view path, bool removeExtension)
{
    const std::string address = ConvertExtensionReplace(ConvertExtension(ConvertPath(path)));
    return removeExtension ? RemoveExtension(address) : address;
}

std::string GetTrustResourcePath(std::string_view path, bool removeExtension, bool assetFolder)
{
    return (assetFolder ? std::string(ART_PATH) : OnDevice(ART_PATH)) + GetTrustPath(path, removeExtension);
}

std::string GetPath(std::string_view path, bool trusted, bool removeExtension)
{
    if (trusted) return GetTrustPath(path, removeExtension);
    return removeExtension ? RemoveExtension(path) : std::string(path);
}

std::string GetRootPath(std::string_view root, std::string_view path, bool trusted, bool removeExtension, bool dataPath,
                        bool removeAssetPath)
{
    const std::string converted = ConvertExtensionReplace(GetPath(path, trusted, removeExtension));
    std::string result = (dataPath ? OnDevice(root) : std::string(root)) + converted;
    if (!removeAssetPath) return result;
    for (const std::string_view folder :
         {ART_PATH, DEV_PATH, DATA_PATH, PROJECT_PATH, INTERNAL_PATH, ORIGINAL_ART_PATH})
        result = ReplaceIC(result, folder, "");
    return ReplaceIC(ReplaceIC(result, ".dds", ".png"), ".gr2", ".model");
}
}
