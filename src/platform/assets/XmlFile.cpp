#include "assets/XmlFile.h"
#include <algorithm>
#include <fmt/format.h>
#include <pugixml.hpp>

namespace Platform
{
XmlFile::XmlFile(AssetFile file) : _file(std::move(file)), _document(new pugi::xml_document)
{
    const auto result = _document->load_buffer(_file.bytes.data(), _file.bytes.size(), pugi::parse_default, pugi::encoding_utf8);
    if (!result) throw std::runtime_error(fmt::format("{}:{}: {}", _file.address, LineOf(result.offset), result.description()));
}

XmlFile::~XmlFile() = default;

pugi::xml_node XmlFile::Root() const { return _document->document_element(); }

int XmlFile::LineOf(ptrdiff_t offset) const
{ return 1 + int(std::count(_file.bytes.begin(), _file.bytes.begin() + std::clamp<ptrdiff_t>(offset, 0, ptrdiff_t(_file.bytes.size())), '\n')); }

void XmlFile::Fail(const pugi::xml_node& at, std::string_view what) const
{ throw std::runtime_error(fmt::format("{}:{}: {}", _file.address, LineOf(at.offset_debug()), what)); }
}
