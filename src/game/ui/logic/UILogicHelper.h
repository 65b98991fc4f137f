#pragma once
#include "core/Enumerations.h"
#include "ui/InputField.h"
#include "ui/logic/UILogicImage.h"

namespace GameMain
{
struct UILogicHelper
{
    // Returns the address of a race's face. Unknown races get the first one.
    static std::string GetRaceToFaceImage(EnumRace race)
    {
        // In the order of EnumRace.
        static constexpr const char* Faces[] = {"warrior_m",  "assassin_w", "sura_m",   "shaman_w", "warrior_w",
                                                "assassin_m", "sura_w",     "shaman_m", "wolfman_m"};
        const uint32_t index = uint32_t(race);
        return fmt::format("icon/face/{}.tga", Faces[index < std::size(Faces) ? index : 0]);
    }
};

// A text field.
class UILogicInput final : public UILogicElement
{
public:
    const std::string& GetText() const { return _input->Value(); }
    void SetText(std::string_view text) { _input->Set(text); }
    void SetPlaceholderText(std::string_view /*text*/) {} // the layout sets it
    void Focus() { _input->Focus(); }
    void Widgets(auto&& bind) { bind(".", _input); }

private:
    Ref<InputField> _input;
};

// A picture and a coloured line of a quest.
class UILogicQuestItem final : public Component
{
public:
    void SetImage(const std::string& path) { _image->SetPicture(TextureManager::Instance().GetOrCreateSprite(path)); }
    void SetText(std::string_view text, glm::vec4 colour) { GameMain::SetText(*_text, text, colour); }
    void Widgets(auto&& bind)
    {
        bind("Image", _image);
        bind("Text", _text);
    }

private:
    Ref<Image> _image;
    Ref<Label> _text;
};
}
