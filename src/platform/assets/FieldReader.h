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
    void Read(const pugi::xml_node& element, const Members& members, void* record); // also for a component
    void Connect(const Object* root); // paths begin there; null = the file has no objects

private:
    // A field that refers to an object, or a listener: <on event="Clicked" target="path" call="Close"/>.
    struct Pending
    {
        pugi::xml_node node; // for messages
        std::string_view path;
        const FieldType* type;
        void* field;           // the reference, or the signal
        std::string_view call; // the operation of a listener
    };
    void ReadText(const pugi::xml_node& node, std::string_view name, std::string_view text, const FieldType& type,
                  void* field);
    void ReadElement(const pugi::xml_node& element, const FieldType& type, void* field);
    void ReadList(const pugi::xml_node& firstEntry, const FieldType& type, void* list);
    void ReadListener(const pugi::xml_node& on, const Members& members, void* record);
    void Connect(const Pending& pending, Object& target) const;

    const XmlFile& _file;
    std::vector<Pending> _pending;
};
}
