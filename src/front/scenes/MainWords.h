#pragma once
#include "core/Names.h"
#include "runtime/Fields.h"
#include "ui/Clicks.h"

namespace GameMain
{
// A line of the server's: its word, then what belongs to it. What is missing is empty.
class Words
{
public:
    explicit Words(std::string line);
    const std::string& Line() const { return _line; }
    size_t Count() const { return _ends.size(); }
    std::string_view operator[](size_t i) const;
    template<class... Numbers> bool Read(size_t first, Numbers&... numbers) const // true if all of them stand there
    { return Count() >= first + sizeof...(numbers) && (ReadField((*this)[first++], numbers) && ...); }

private:
    std::string _line;
    std::vector<size_t> _ends;
};

// The place of a button in the playing view. Until somebody gives it something to do it stays hidden, whoever shows it.
class ButtonPlace final : public Component
{
public:
    void SetAction(ClickAction action);
    void Activated() override;

private:
    bool _hasAction = false, _isWanted = false;
};
}
