#pragma once
#include "assets/XmlFile.h"

namespace Platform
{
// An AssetReader for types that are one record with Fields, in an XML file whose root element has the name of the kind:
//
//     template<> struct AssetReader<FlyAsset> : RecordReader<FlyAsset>
//     {
//         static constexpr std::string_view Kind = "fly";
//     };
template<class T> struct RecordReader
{
    static std::unique_ptr<XmlFile> Read(AssetFile file) { return std::make_unique<XmlFile>(std::move(file)); }
    static std::unique_ptr<T> Make(XmlFile& file)
    {
        auto record = std::make_unique<T>();
        file.Fill(MembersOf<T>(), record.get());
        return record;
    }
};
}
