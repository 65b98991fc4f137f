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
    std::vector<std::string_view> Texts() const; // all values and texts in it, among them the addresses that it needs
    void Fill(const Members& members, void* record) const; // from the root element; throws if something is wrong
    [[noreturn]] void Fail(const pugi::xml_node& at, std::string_view what) const; // throws std::runtime_error

private:
    int LineOf(ptrdiff_t offset) const;
    AssetFile _file;
    std::unique_ptr<pugi::xml_document> _document;
};
}
