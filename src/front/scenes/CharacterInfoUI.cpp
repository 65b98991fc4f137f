#include "scenes/CharacterInfoUI.h"
#include "drawing/Theme.h"
#include "locale/TR.h"

namespace GameMain
{
void CharacterInfoUI::SetSelected(bool selected)
{
    _selectedOverlay->SetActive(selected);
    _buttonSelect->Interactable = !selected;
    _name->SetColour(Theme::Colour(selected ? "brass.light" : "bone"));
}

void CharacterInfoUI::SetImage(const Asset<Picture>& face)
{
    if (face) _image->SetPicture(face);
    _image->Host()->Parent()->SetActive(bool(face));
}

void CharacterInfoUI::SetName(const std::string& name)
{
    _name->SetText(name);
    _empty->SetActive(name.empty());
}

void CharacterInfoUI::SetLevel(uint32_t level) { _level->SetText(level ? fmt::format("Lv. {}", level) : ""); }

void CharacterInfoUI::SetPlayedTime(uint32_t playedTime)
{
    constexpr uint64_t MaxSeconds = std::numeric_limits<int32_t>::max();
    const uint64_t seconds = std::min(uint64_t(playedTime) * 60, MaxSeconds);
    _playedTime->SetText(seconds ? TimeHelper::SecondToDHM(int32_t(seconds)) : "");
}
}
