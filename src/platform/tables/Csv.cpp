#include "tables/Csv.h"
#include <algorithm>

namespace Platform
{
CsvReader::CsvReader(std::string_view text) : _rest(text)
{
    constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";
    if (_rest.starts_with(ByteOrderMark)) _rest.remove_prefix(ByteOrderMark.size());
}

bool CsvReader::Next(std::vector<std::string>& cells)
{
    cells.clear();
    while (!_rest.empty() && (_rest.front() == '\n' || _rest.front() == '\r'))
    {
        _nextLine += _rest.front() == '\n';
        _rest.remove_prefix(1);
    }
    if (_rest.empty()) return false;
    _line = _nextLine;
    cells.push_back(ReadCell());
    while (_rest.starts_with(','))
    {
        _rest.remove_prefix(1);
        cells.push_back(ReadCell());
    }
    return true;
}

std::string CsvReader::ReadCell()
{
    std::string cell;
    while (_rest.starts_with('"')) // a quoted part, up to the next quote
    {
        const size_t end = std::min(_rest.find('"', 1), _rest.size());
        cell += _rest.substr(1, end - 1);
        _rest.remove_prefix(std::min(end + 1, _rest.size()));
        if (_rest.starts_with('"')) cell += '"'; // a doubled quote stands for one; the quoted part goes on
    }
    _nextLine += int(std::count(cell.begin(), cell.end(), '\n'));
    const std::string_view plain = _rest.substr(0, _rest.find_first_of(",\r\n"));
    _rest.remove_prefix(plain.size());
    return cell.append(plain);
}
}
