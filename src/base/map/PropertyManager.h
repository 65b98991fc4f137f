#pragma once
#include "core/Singleton.h"
#include <map>
#include <string>
#include <vector>

namespace VuriZaz
{
// Describes a type of objects on legacy maps.
struct Property
{
    int64_t Crc = 0; // its ID
    std::string FileName;
    std::map<std::string, std::string, std::less<>> Values;
};

// An object on a legacy map. Nothing reads such maps yet.
struct MapAreaData
{
    float XPosition = 0, YPosition = 0, ZPosition = 0;
    int64_t CRC = 0; // selects its Property
    float Yaw = 0, Pitch = 0, Roll = 0, HeightBias = 0;
    bool IsOnlyRoll = false;
    std::vector<int32_t> portalId;
    bool isAmbiance = false;
    int32_t range = 0;
    float maxVolumeAreaPercentage = 0;
};

// Finds property files by their ID. The first line of a file is DPRT, the second its ID, the others `key "value"`.
class PropertyLoader
{
public:
    // Reads a folder and everything below it, once: first all .pr files, then .prt, .prb, .pre, .pra and .prd. Stops at
    // the first file without DPRT. If IDs repeat, the first file counts.
    void Load(const std::string& folder);
    const Property* Get(int64_t crc) const; // null if unknown

private:
    bool Read(const std::string& fileName); // false if it isn't a property file
    std::map<int64_t, Property> _properties;
};

// The property files among the project's art sources, for tools.
class PropertyManager : public Singleton<PropertyManager>
{
public:
    PropertyManager();
    const Property* Get(int64_t crc) const { return _loader.Get(crc); }

private:
    PropertyLoader _loader;
};
}
