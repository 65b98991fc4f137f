#pragma once
#include "runtime/Routine.h"
#include "ui/InputField.h"
#include "ui/PopupList.h"

namespace Platform
{
ENUMERATION(Matching, uint8_t, StartsWith, Contains)

// How a Combobox treats a text that isn't in the source, once its field loses the focus. BringBack restores the last
// chosen text.
ENUMERATION(InvalidMode, uint8_t, Ignore, FocusInputField, ResetInputField, BringBack)

// Texts to choose from. Many fields may share them.
struct ChoiceOfTexts
{
    explicit ChoiceOfTexts(std::vector<std::string> texts);
    const std::vector<std::string>& For(bool isCaseSensitive) const { return isCaseSensitive ? texts : lower; }

    std::vector<std::string> texts, lower; // lower: the same in lower case
};

// Suggests texts that match what is typed into the InputField of its object. Attached() adds the field if it is
// missing.
class Autocomplete final : public Component
{
public:
    Matching Match = Matching::StartsWith;
    bool CaseSensitive = false;
    bool Combobox = false; // accepts only texts of the source; typing one in full counts as choosing it
    InvalidMode IfInvalid = InvalidMode::BringBack;
    Signal<void(const std::string&)> Chosen;

    void SetSource(std::shared_ptr<const ChoiceOfTexts> source) { _source = std::move(source); }
    void SetSource(std::vector<std::string> texts)
    {
        SetSource(std::make_shared<const ChoiceOfTexts>(std::move(texts)));
    }
    // Returns the texts that match, in the order of the source.
    std::vector<std::string> Matches(std::string_view typed, size_t maxCount = SIZE_MAX) const;
    void ShowAll();
    void Clear(); // empties the field and forgets the choice, so that the same text can be chosen again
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
    static constexpr size_t MaxShown = 100;
    void ShowList(std::vector<std::string> texts);
    void CompleteInput(const std::string& text); // after the field has lost the focus
    Routine FocusAgain();

    std::shared_ptr<const ChoiceOfTexts> _source = std::make_shared<const ChoiceOfTexts>(std::vector<std::string>());
    std::vector<std::string> _shown; // in the open list
    std::string _chosen;             // the last choice
    Ref<InputField> _field;
    Ref<PopupList> _list;
};
}
