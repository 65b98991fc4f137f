#pragma once
#include "core/Namespaces.h"
#include "ui/Label.h"
#include "ui/ProgressBar.h"

namespace GameMain
{
// The common progress of all players in a seasonal event: points towards a goal.
class PanelSeason : public Component
{
public:
    void SetTask(std::string_view text) { _textEventType->SetText(text); }
    void SetPoint(uint32_t point)
    {
        _point = point;
        UpdateProgress();
    }
    void SetGoal(uint32_t goal)
    {
        _goal = goal;
        UpdateProgress();
    }
    void ShowPoint(bool isShown) { _textPoint->Host()->SetActive(isShown); }
    void Widgets(auto&& bind)
    {
        bind("Season/Task", _textEventType);
        bind("Season/Bar", _sliderPoint);
        bind("Season/Bar/Text", _textPoint);
    }

private:
    void UpdateProgress();

    uint32_t _point = 0, _goal = 0;
    Ref<Label> _textEventType, _textPoint;
    Ref<ProgressBar> _sliderPoint;
};

class PanelHalloween final : public PanelSeason
{
public:
    static constexpr auto Template = "UserInterface/GUI/MainUI/PanelHalloween";
};

class PanelValentine final : public PanelSeason
{
public:
    static constexpr auto Template = "UserInterface/GUI/MainUI/PanelValentine";
};

// The love points of a couple, and the bonuses that they give while both are near each other.
class PanelLovePoint final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/MainUI/PanelLovePoint";
    static constexpr size_t Buffs = 6;

    void SetPartner(std::string_view name);
    void SetPercent(uint8_t percent);
    void SetBuffs(const std::array<int32_t, Buffs>& percent); // 0 hides a bonus
    void SetNear(bool isNear); // false: shows that the partner is too far away, instead of the bonuses
    void Widgets(auto&& bind)
    {
        bind("Name", _textLoveCharacterName);
        bind("Bar", _sliderLovePoint);
        bind("Bar/Text", _textLovePoint);
        bind("Far", _goLoveFarError);
        static constexpr const char* paths[] = {"Buffs/0", "Buffs/1", "Buffs/2", "Buffs/3", "Buffs/4", "Buffs/5"};
        for (size_t i = 0; i < Buffs; ++i)
            bind(paths[i], _goLovePointBuff[i]);
    }

private:
    Ref<Label> _textLoveCharacterName, _textLovePoint;
    Ref<ProgressBar> _sliderLovePoint;
    Ref<Object> _goLoveFarError;
    std::array<Ref<Object>, Buffs> _goLovePointBuff;
};
}
