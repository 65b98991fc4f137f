#include "assets/XmlFile.h"
#include "assets/FieldReader.h"
#include <algorithm>
#include <filesystem>
#include <fmt/format.h>
#include <pugixml.hpp>

namespace Platform
{
XmlFile::XmlFile(AssetFile file) : _file(std::move(file)), _document(new pugi::xml_document)
{
    const auto result =
        _document->load_buffer(_file.bytes.data(), _file.bytes.size(), pugi::parse_default, pugi::encoding_utf8);
    if (!result)
        throw std::runtime_error(fmt::format("{}:{}: {}", _file.address, LineOf(result.offset), result.description()));
}

XmlFile::~XmlFile() = default;

pugi::xml_node XmlFile::Root() const { return _document->document_element(); }
std::string XmlFile::Name() const { return std::filesystem::path(_file.address).stem(); }

std::string_view XmlFile::Kind() const
{
    const std::string_view name = Root().name();
    return name == "object" || name == "use" ? "template" : name;
}

std::vector<std::string_view> XmlFile::Texts() const
{
    std::vector<std::string_view> texts;
    const auto visit = [&](auto& self, const pugi::xml_node& node) -> void {
        for (const pugi::xml_attribute& attribute : node.attributes())
            texts.emplace_back(attribute.value());
        if (node.type() == pugi::node_pcdata) texts.emplace_back(node.value());
        for (const pugi::xml_node& inner : node.children())
            self(self, inner);
    };
    visit(visit, Root());
    return texts;
}

void XmlFile::Fill(const Members& members, void* record) const
{
    FieldReader reader(*this);
    reader.Read(Root(), members, record);
    reader.Connect(nullptr);
}

int XmlFile::LineOf(ptrdiff_t offset) const
{
    const auto begin = _file.bytes.begin();
    const auto end = begin + std::clamp<ptrdiff_t>(offset, 0, ptrdiff_t(_file.bytes.size()));
    return 1 + int(std::count(begin, end, '\n'));
}

void XmlFile::Fail(const pugi::xml_node& node, std::string_view reason) const
{
    throw std::runtime_error(fmt::format("{}:{}: {}", _file.address, LineOf(node.offset_debug()), reason));
}
}
