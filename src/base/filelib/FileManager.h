#pragma once
#include "core/Namespaces.h"
#include "machine/Files.h"

// Legacy data refers to assets by paths on the old art workstations. These functions convert them to addresses in the
// asset catalogue, or to paths in the project or on this device.
namespace VuriZaz::FileManager
{
inline constexpr std::string_view ART_PATH = "Assets/_Art/", ORIGINAL_ART_PATH = "Assets/_ArtOriginal/",
                                  DEV_PATH = "Assets/_Dev/", INTERNAL_PATH = "Assets/_Internal/",
                                  PROJECT_PATH = "Assets/_Project/", DATA_PATH = "Assets/_Data/";

// Converts a path of legacy data: "D:\Dalvenn Work\Effect\Blow.MDE" becomes effect/blow_effect.mde. The other two do
// the same.
std::string GetTrustPath(std::string_view path, bool removeExtension = false);
inline std::string GetTrustPathEx(std::string_view path, bool removeExtension = false)
{
    return GetTrustPath(path, removeExtension);
}
inline std::string GetDatabaseTrustPath(std::string_view path, bool removeExtension = false)
{
    return GetTrustPath(path, removeExtension);
}

// Converts a path and puts the art folder in front: that of the project (`assetFolder`), or the one on this device.
std::string GetTrustResourcePath(std::string_view path, bool removeExtension, bool assetFolder);

// Parameters of the functions below:
// - trusted: converts the path like GetTrustPath()
// - root: one of the folders above, which is put in front of the path
// - dataPath: uses the same folder on this device instead
// - removeAssetPath: removes all project folders again, and turns .gr2 into .model
std::string GetPath(std::string_view path, bool trusted, bool removeExtension);
// Even a path that isn't trusted becomes lower case, with .png for .dds.
std::string GetRootPath(std::string_view root, std::string_view path, bool trusted, bool removeExtension, bool dataPath,
                        bool removeAssetPath = false);
inline std::string GetArtPath(std::string_view path, bool trusted, bool removeExtension, bool dataPath,
                              bool removeAssetPath)
{
    return GetRootPath(ART_PATH, path, trusted, removeExtension, dataPath, removeAssetPath);
}
inline std::string GetOriginalArtPath(std::string_view path, bool trusted, bool removeExtension, bool dataPath,
                                      bool removeAssetPath)
{
    return GetRootPath(ORIGINAL_ART_PATH, path, trusted, removeExtension, dataPath, removeAssetPath);
}
inline std::string GetDevPath(std::string_view path, bool trusted, bool removeExtension, bool dataPath)
{
    return GetRootPath(DEV_PATH, path, trusted, removeExtension, dataPath);
}
inline std::string GetProjectPath(std::string_view path, bool trusted, bool removeExtension, bool dataPath)
{
    return GetRootPath(PROJECT_PATH, path, trusted, removeExtension, dataPath);
}
inline std::string GetInternalPath(std::string_view path, bool trusted, bool removeExtension, bool dataPath)
{
    return GetRootPath(INTERNAL_PATH, path, trusted, removeExtension, dataPath);
}
inline std::string GetDataPath(std::string_view path, bool trusted, bool removeExtension, bool dataPath)
{
    return GetRootPath(DATA_PATH, path, trusted, removeExtension, dataPath);
}

// The steps of the conversion: remove the folder of the workstation or project, add the suffix for the kind of file,
// replace .dds by .png.
std::string ConvertPath(std::string_view path);
std::string ConvertExtension(std::string_view path);
std::string ConvertExtensionReplace(std::string_view path);
std::string RemoveExtension(std::string_view path);

// Replaces every match, ignoring case; a dot in the pattern stands for any character.
std::string ReplaceIC(std::string_view source, std::string_view pattern, std::string_view replacement);

// Files on this device.
inline bool IsExists(const std::string& fileName) { return Files::Exists(fileName); }
// The whole file, or nothing.
inline std::optional<std::string> Get(const std::string& fileName) { return Files::Read(fileName); }
}
