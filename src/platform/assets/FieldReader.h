#pragma once
#include "assets/XmlFile.h"
#include <pugixml.hpp>

namespace Platform
{
// Sets fields from XML: attributes by name, inner elements for texts, records and the entries of lists. References and
// listeners are set by Connect, once all objects exist. An unknown name or a malformed value throws with its line.
class FieldReader
{
public:
    explicit FieldReader(const XmlFile& file) : _file(file) {}
    void Read(const pugi::xml_node& element, const Members& members, void* whole);
    void Connect(const Object* root); // null = the file has no objects

private:
    struct Pending // a reference at "path", or a listener: <on event="Clicked" target="path" call="Close"/>
    {
        pugi::xml_node at;
        std::string_view path;
        const FieldType* type;
        void* field;
        std::string_view call;
    };
    void ReadText(const pugi::xml_node& at, std::string_view name, std::string_view text, const FieldType& type,
                  void* field);
    void ReadInner(const pugi::xml_node& element, const FieldType& type, void* field);
    void ReadListener(const pugi::xml_node& on, const Members& members, void* whole);
    void Connect(const Pending& pending, Object& target) const;

    const XmlFile& _file;
    std::vector<Pending> _pending;
};
}
