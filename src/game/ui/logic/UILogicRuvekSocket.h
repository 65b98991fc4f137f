// For the boards of the playing view and for mouse control; the game's own slots are in ui/slots: see "Which
// implementation to use" in docs/architecture.md.
#pragma once
#include "core/Enumerations.h"
#include "ui/Panel.h"
#include "ui/logic/UILogicImage.h"
#include "ui/logic/UILogicText.h"

namespace GameMain
{
// A socket of an item: the ruvek (a stone) in it, its name, and up to three bonuses. Colours are red, green, blue and
// alpha, each 0 to 1.
class UILogicRuvekSocket final : public UILogic
{
public:
    static constexpr auto Template = "UserInterface/GUI/Item/RuvekSocket";

    void SetSocketType(EnumRuvekSocketType type); // silver or gold; throws std::out_of_range for others
    void SetSocketImage(const std::string& path) { _image->SetImage(path); }
    void ShowImage() { _image->SetActive(true); }
    void HideImage() { _image->SetActive(false); }
    void SetSocketName(std::string_view text, glm::vec4 colour) { _name->SetText(text, colour); }
    // A line without a text is hidden.
    void SetAffectString1(std::string_view text, glm::vec4 colour) { SetLine(*_affect1, text, colour); }
    void SetAffectString2(std::string_view text, glm::vec4 colour) { SetLine(*_affect2, text, colour); }
    void SetAffectString3(std::string_view text, glm::vec4 colour) { SetLine(*_affect3, text, colour); }
    void SetLeftTimeText(std::string_view text, glm::vec4 colour) { SetLine(*_leftTime, text, colour); }
    void HideAll(); // hides the lines, but not name and pictures

    void Widgets(auto&& bind)
    {
        bind("Socket/Image", _image);
        bind("Socket", _socket);
        bind("Lines/Name", _name);
        bind("Lines/Affect1", _affect1);
        bind("Lines/Affect2", _affect2);
        bind("Lines/Affect3", _affect3);
        bind("Lines/LeftTime", _leftTime);
    }

private:
    static void SetLine(UILogicText& line, std::string_view text, glm::vec4 colour);

    Ref<UILogicRawImage> _image;
    Ref<Panel> _socket; // its state is "silver" or "gold"
    Ref<UILogicText> _name, _affect1, _affect2, _affect3, _leftTime;
};
}
