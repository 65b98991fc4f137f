#pragma once
#include "runtime/Routine.h"
#include "ui/InputField.h"
#include "ui/PopupList.h"

namespace Platform
{
ENUMERATION(Matching, uint8_t, StartsWith, Contains)
// What happens to a text that is none of the source, once it is left.
ENUMERATION(InvalidMode, uint8_t, Ignore, FocusInputField, ResetInputField, BringBack) // the last: the text before it comes back

// Texts to choose from. Many fields may share them.
struct ChoiceOfTexts
{
    explicit ChoiceOfTexts(std::vector<std::string> texts);
    const std::vector<std::string>& For(bool isCaseSensitive) const { return isCaseSensitive ? texts : lower; }

    std::vector<std::string> texts, lower;
};

// Offers texts that suit what is typed into the input field of its object, which it brings.
class Autocomplete final : public Component
{
public:
    Matching Match = Matching::StartsWith;
    bool CaseSensitive = false;
    bool Combobox = false; // only texts of the source may stay, and one that is typed out counts as chosen
    InvalidMode IfInvalid = InvalidMode::BringBack;
    Signal<void(const std::string&)> Chosen;

    void SetSource(std::shared_ptr<const ChoiceOfTexts> source) { _source = std::move(source); }
    void SetSource(std::vector<std::string> texts) { SetSource(std::make_shared<const ChoiceOfTexts>(std::move(texts))); }
    std::vector<std::string> Matches(std::string_view typed, size_t most = SIZE_MAX) const; // in the order of the source
    void ShowAll();
    void Clear(); // nothing has been chosen, the same may be again
    Ref<PopupList> List() const { return _list; }
    InputField& Field() const { return *_field; }

    void Attached() override;
    static void Fields(auto& self, auto&& field)
    {
        field("Match", self.Match);
        field("CaseSensitive", self.CaseSensitive);
        field("Combobox", self.Combobox);
        field("IfInvalid", self.IfInvalid);
        field("Chosen", self.Chosen);
    }

private:
    static constexpr size_t MostShown = 100;
    void Offer(std::vector<std::string> texts);
    void Check(const std::string& text);
    Routine FocusAgain();

    std::shared_ptr<const ChoiceOfTexts> _source = std::make_shared<const ChoiceOfTexts>(std::vector<std::string>());
    std::vector<std::string> _shown;
    std::string _last;
    Ref<InputField> _field;
    Ref<PopupList> _list;
};
}
