#include "ui/Autocomplete.h"
#include "text/Encoding.h"
#include "ui/Input.h"
#include <algorithm>

namespace Platform
{
ChoiceOfTexts::ChoiceOfTexts(std::vector<std::string> all) : texts(std::move(all))
{
    lower.reserve(texts.size());
    for (const std::string& text : texts)
        lower.push_back(Lower(text));
}

void Autocomplete::Attached()
{
    _field = Host()->Get<InputField>();
    if (!_field) _field = Host()->Add<InputField>();
    _field->Changed.Add(*this, [this](const std::string& text) {
        ShowList(text.empty() ? std::vector<std::string>() : Matches(text, MaxShown));
    });
    _field->EndEdit.Add(*this, [this](const std::string& text) { CompleteInput(text); });
}

std::vector<std::string> Autocomplete::Matches(std::string_view typed, size_t maxCount) const
{
    const std::string wanted = CaseSensitive ? std::string(typed) : Lower(typed);
    const auto& all = _source->For(CaseSensitive);
    std::vector<std::string> matches;
    for (size_t i = 0; i < all.size() && matches.size() < maxCount; ++i)
    {
        const bool isMatch =
            Match == Matching::StartsWith ? all[i].starts_with(wanted) : all[i].find(wanted) != std::string::npos;
        if (isMatch) matches.push_back(_source->texts[i]);
    }
    return matches;
}

void Autocomplete::ShowAll() { ShowList(_source->texts); }

void Autocomplete::Clear()
{
    _chosen.clear();
    _field->SetQuiet("");
}

void Autocomplete::ShowList(std::vector<std::string> texts)
{
    _shown = std::move(texts);
    if (_shown.empty())
    {
        if (_list) _list->Close();
    }
    else if (_list)
        _list->Show(_shown);
    else
    {
        _list = PopupList::Open(Host(), _shown);
        _list->Chosen.Add(*this, [this](int index) {
            _chosen = _shown[size_t(index)];
            _field->SetQuiet(_chosen);
            Chosen(_chosen);
        });
    }
}

void Autocomplete::CompleteInput(const std::string& text)
{
    if (!Combobox || text == _chosen) return;
    if (_list && Input::TouchCount() && _list->Contains(Input::PointerPosition()))
        return; // a finger on the list is about to choose
    const std::string wanted = CaseSensitive ? text : Lower(text);
    const auto& all = _source->For(CaseSensitive);
    if (const auto found = std::ranges::find(all, wanted); found != all.end())
    {
        _chosen = _source->texts[size_t(found - all.begin())];
        _field->SetQuiet(_chosen);
        return Chosen(_chosen);
    }
    switch (IfInvalid)
    {
    case InvalidMode::Ignore: return;
    case InvalidMode::FocusInputField: Start(*this, FocusAgain()); return;
    case InvalidMode::ResetInputField: return _field->SetQuiet("");
    case InvalidMode::BringBack: return _field->SetQuiet(_chosen);
    }
}

Routine Autocomplete::FocusAgain()
{
    co_await NextFrame{}; // something else may take the focus in this frame
    _field->Focus();
}
}
