#pragma once
#include "assets/Asset.h"

namespace pugi
{
class xml_document;
class xml_node;
}

namespace Platform
{
// An XML file in memory. Errors in it are reported with address and line.
class XmlFile
{
public:
    explicit XmlFile(AssetFile file);
    ~XmlFile();
    pugi::xml_node Root() const;
    const std::string& Address() const { return _file.address; }
    std::string Name() const;                    // "spark" of effect/spark.material
    std::string_view Kind() const;               // as in the manifest: the root element's name, "template" for objects
    std::vector<std::string_view> Texts() const; // all values and texts, among them the addresses of needed assets
    // Sets the record's members from the root element. Throws if the element is invalid.
    void Fill(const Members& members, void* record) const;
    // Throws std::runtime_error with the node's line.
    [[noreturn]] void Fail(const pugi::xml_node& node, std::string_view reason) const;

private:
    int LineOf(ptrdiff_t offset) const;
    AssetFile _file;
    std::unique_ptr<pugi::xml_document> _document;
};
}
