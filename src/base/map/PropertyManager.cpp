#include "map/PropertyManager.h"
#include "filelib/FileManager.h"
#include "runtime/Find.h"
#include "text/ReadNumber.h"
#include <algorithm>
#include <filesystem>

namespace VuriZaz
{
namespace
{
std::vector<std::string> SplitLines(std::string_view text)
{
    std::vector<std::string> lines;
    while (!text.empty())
    {
        const size_t end = std::min(text.find('\n'), text.size());
        std::string_view line = text.substr(0, end);
        if (line.ends_with('\r')) line.remove_suffix(1);
        lines.emplace_back(line);
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return lines;
}

bool IsWordCharacter(char c)
{
    const bool isAscii = uint8_t(c) < 0x80;
    return !isAscii || (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_';
}
bool IsWhiteSpace(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }

// Reads a line such as `Name "Old oak"`. Any two characters can be the quotes. Ignores lines with an empty value.
void AddEntry(std::string_view line, Property& property)
{
    const auto keyEnd = std::ranges::find_if_not(line, &IsWordCharacter);
    const auto valueBegin = std::find_if_not(keyEnd, line.end(), &IsWhiteSpace);
    const std::string_view quoted(valueBegin, line.end());
    if (keyEnd == line.begin() || valueBegin == keyEnd || quoted.size() < 3) return;
    property.Values.try_emplace(std::string(line.begin(), keyEnd), quoted.substr(1, quoted.size() - 2));
}
}

void PropertyLoader::Load(const std::string& folder)
{
    if (!_properties.empty()) return;
    std::error_code missing;
    std::vector<std::filesystem::path> files;
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder, missing))
        if (file.is_regular_file(missing)) files.push_back(file.path());
    std::ranges::sort(files);
    // Each kind of object has its own extension. A file that isn't a property file ends the whole search.
    for (const char* extension : {".pr", ".prt", ".prb", ".pre", ".pra", ".prd"})
        for (const auto& file : files)
            if (file.extension() == extension && !Read(file.string())) return;
}

bool PropertyLoader::Read(const std::string& fileName)
{
    const std::vector<std::string> lines = SplitLines(FileManager::Get(fileName).value_or(""));
    if (lines.empty() || lines[0] != "DPRT") return false;
    Property property;
    property.FileName = fileName;
    const std::string id = lines.size() > 1 ? lines[1] : "";
    if (!ReadNumber(id, property.Crc))
    {
        Log::Error("PropertyLoader.Load({}) - \"{}\" is no number", fileName, id);
        return true;
    }
    for (size_t i = 2; i < lines.size(); ++i)
        AddEntry(lines[i], property);
    _properties.try_emplace(property.Crc, std::move(property));
    return true;
}

const Property* PropertyLoader::Get(int64_t crc) const { return FindIn(_properties, crc); }

PropertyManager::PropertyManager() { _loader.Load(std::string(FileManager::ART_PATH) + "property"); }
}
