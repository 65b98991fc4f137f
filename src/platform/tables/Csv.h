#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace Platform
{
// Comma-separated text as spreadsheets write it: quoted cells may hold commas, line ends and doubled quotes.
class CsvReader
{
public:
    explicit CsvReader(std::string_view text);  // a byte-order mark is skipped
    bool Next(std::vector<std::string>& cells); // false at the end; empty lines are skipped
    int Line() const { return _line; }          // number of the line, from 1, on which the last row began

private:
    std::string ReadCell();
    std::string_view _rest; // what hasn't been read yet
    int _line = 0, _nextLine = 1;
};
}
