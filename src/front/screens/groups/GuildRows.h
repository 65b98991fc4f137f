#pragma once
#include "data/SkillData.h"
#include "model/GameGuild.h"
#include "ui/Button.h"
#include "ui/Image.h"
#include "ui/ListView.h"
#include "ui/Toggle.h"

// The rows of the guild's window.
namespace GameMain
{
namespace UI::Dialogs
{
class PopupDialogSelectGrade;
class PopupDialogPassword;
}

class GuildNewsCellView final : public ListRow<GuildBoardCommentData>
{
public:
    void SetData(const GuildBoardCommentData& comment) override;
    void Widgets(auto&& bind)
    {
        bind("Frame/Texts/TextMessage", _textMessage);
        bind("Frame/Texts/TextOwner", _textOwner);
        bind("Frame/ButtonRemove", _buttonRemove);
    }

private:
    Ref<Label> _textMessage, _textOwner;
    Ref<Button> _buttonRemove;
};

class GuildMemberCellView final : public ListRow<GuildMemberData>
{
public:
    void SetData(const GuildMemberData& member) override;
    // Lets the button open the dialog, in which the player selects a grade for the member.
    void SetButtonHandler(UI::Dialogs::PopupDialogSelectGrade& dialog, const GuildMemberData& member);
    void Widgets(auto&& bind)
    {
        bind("Frame/ImageFace", _imageFace);
        bind("Frame/TextName", _textName);
        bind("Frame/TextClass", _textClass);
        bind("Frame/TextLevel", _textLevel);
        bind("Frame/ButtonGrade", _buttonGrade);
        bind("Frame/ButtonGrade/TextGrade", _textGrade);
        bind("Frame/ToggleDeclareWar", _toggleGeneral);
    }

private:
    uint32_t _playerId = 0;
    Ref<Image> _imageFace;
    Ref<Label> _textName, _textClass, _textLevel, _textGrade;
    Ref<Button> _buttonGrade;
    Ref<Toggle> _toggleGeneral; // whether the member may declare wars; only shows it
};

struct GradeData
{
    uint8_t Index = 0; // number of the grade, from 1
    std::string Name;
    uint8_t AuthorityFlag = 0; // flags of EnumGuildAuth
};

using GradeRow = std::shared_ptr<GradeData>; // shared, because its row changes it

class GuildGradeCellView final : public ListRow<GradeRow>
{
public:
    void SetData(const GradeRow& grade) override;
    void SetButtonHandler(UI::Dialogs::PopupDialogPassword& dialog); // lets the button open it to rename the grade
    void Widgets(auto&& bind)
    {
        bind("Frame/TextName", _textNumber); // despite its name in the layout
        bind("Frame/TextGrade", _textGrade);
        bind("Frame/ButtonGrade", _buttonGrade);
        bind("Frame/ToggleJoin", _toggles[0]);
        bind("Frame/ToggleDelete", _toggles[1]);
        bind("Frame/ToggleNotice", _toggles[2]);
        bind("Frame/ToggleSkill", _toggles[3]);
    }

private:
    void OnCheckAuthority(uint8_t authority);

    GradeRow _grade;
    Ref<Label> _textNumber, _textGrade;
    Ref<Button> _buttonGrade;
    Ref<Toggle> _toggles[4]; // by the bits of EnumGuildAuth
};

struct GuildSkillRow
{
    const MetaData::SkillData* Skill = nullptr;
    uint8_t Level = 0;
};

class GuildSkillCellView final : public ListRow<GuildSkillRow>
{
public:
    void SetData(const GuildSkillRow& skill) override;
    void Widgets(auto&& bind)
    {
        bind("Frame/Slot/Image", _image);
        bind("Frame/TextName", _textName);
        bind("Frame/TextDescription", _textDescription);
        bind("Frame/TextLevel", _textLevel);
    }

private:
    Ref<Image> _image;
    Ref<Label> _textName, _textDescription, _textLevel;
};

struct GuildEnemyData
{
    int32_t EnemyGuildId = 0;
    std::string EnemyName;
    bool operator==(const GuildEnemyData&) const = default;
};

class GuildEnemyCellView final : public ListRow<GuildEnemyData>
{
public:
    void SetData(const GuildEnemyData& enemy) override;
    void Widgets(auto&& bind) { bind("Frame/TextEnemy", _textEnemy); }

private:
    Ref<Label> _textEnemy;
};
}
