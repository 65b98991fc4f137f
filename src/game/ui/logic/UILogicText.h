// For the boards of the playing view and for mouse control; the game's own slots are in ui/slots: see "Which
// implementation to use" in docs/architecture.md.
#pragma once
#include "core/UIExtensions.h"
#include "ui/logic/UILogic.h"

namespace GameMain
{
// A label of a logic window. It shows rich text, so texts of players must be escaped.
class UILogicText final : public UILogic
{
public:
    const std::string& Text() const { return _text->Text(); }
    void SetText(std::string_view text) { _text->SetText(text); }
    // Red, green, blue, alpha, each 0 to 1.
    void SetText(std::string_view text, glm::vec4 colour) { GameMain::SetText(*_text, text, colour); }
    void SetPercentage(float cur, float max);     // "%45.50"
    void SetPercentageText(float cur, float max); // "150/300"

    void Widgets(auto&& bind) { bind(".", _text); }

private:
    Ref<Label> _text;
};
}
