#include "core/GameTypes.h"
#include "core/TextureManager.h"
#include "locale/TR.h"
#include "model/GameChat.h"
#include "model/GameSkill.h"
#include "screens/groups/GuildTabs.h"
#include "session/GameRequests.h"
#include "text/Encoding.h"
#include "ui/EventSystem.h"
#include "ui/LiveView.h"
#include "ui/PopupGuildDialogs.h"
#include "ui/logic/UILogicHelper.h"

namespace GameMain
{
namespace
{
constexpr uint8_t Master = 1; // the first grade, which can't be given or taken away here

std::string NameOfGrade(uint8_t grade) { return GameChat::RemoveRichText(GameGuild::Instance().GetGradeName(grade)); }
Asset<Picture> PictureAt(const std::string& address) { return TextureManager::Instance().GetOrCreateSprite(address); }
}

void GuildNewsCellView::SetData(const GuildBoardCommentData& comment)
{
    _textMessage->SetText(GameChat::RemoveRichText(comment.Comment));
    _textOwner->SetText(GameChat::RemoveRichText(comment.Name));
    SetClickActions(*_buttonRemove, *this, {[this, id = comment.CommentId] {
        GameRequests::Instance().SendGuildBoardDeleteCommentRequest(id);
        // Otherwise a second tap would remove the next comment, which moves up.
        EventSystem::Current()->CancelPresses(*Host(), EventSystem::ExpectedContentDelay);
    }});
}

// ---- members

void GuildMemberCellView::SetData(const GuildMemberData& member)
{
    static constexpr const char* Classes[] = {"JOB_WARRIOR", "JOB_ASSASSIN", "JOB_SURA", "JOB_SHAMAN", "JOB_WOLFMAN"};
    _playerId = member.PlayerId;
    _imageFace->SetPicture(PictureAt(UILogicHelper::GetRaceToFaceImage(EnumRace(member.Job))));
    _textName->SetText(GameChat::RemoveRichText(member.Name));
    _textClass->SetText(TR::LocalizeGame(Classes[RaceToJob(member.Job)]));
    _textLevel->SetText(std::to_string(member.Level));
    _toggleGeneral->Interactable = false;
    _toggleGeneral->SetQuiet(member.GeneralFlag == 1);
    _toggleGeneral->Host()->Find("Icon")->SetActive(_toggleGeneral->On());
    _buttonGrade->Interactable = member.Grade != Master;
    _buttonGrade->Host()->Find("Arrow")->SetActive(member.Grade != Master);
    _textGrade->SetText(NameOfGrade(member.Grade));
}

void GuildMemberCellView::SetButtonHandler(UI::Dialogs::PopupDialogSelectGrade& dialog, const GuildMemberData& member)
{
    if (!_buttonGrade->Interactable) return _buttonGrade->Clicked.RemoveAll();
    const auto choose = [row = Ref(*this), &dialog, player = member.PlayerId](uint8_t grade) {
        GameRequests::Instance().SendGuildChangeMemberGradePacket(player, grade);
        if (row && row->_playerId == player) row->_textGrade->SetText(NameOfGrade(grade));
        if (row) row->Host()->FindInParents<GuildMembersController>()->AwaitAnswer();
        dialog.CloseDialog();
    };
    const auto ask = [&dialog, choose] {
        constexpr uint8_t Grades = 15;
        for (uint8_t grade = Master + 1; grade <= Grades; ++grade)
        {
            const Ref<Button> button = dialog.GetGradeButton(grade - Master - 1);
            button->Interactable = true;
            SetText(button->Host(), "Text", NameOfGrade(grade));
            SetClickActions(*button, dialog, {[choose, grade] { choose(grade); }});
        }
        dialog.GetGradeButton(Grades - Master)->Host()->SetActive(false);
        dialog.ShowDialog(TR::LocalizeInterface("GUILD_GRADE_RANK"), "", "", {}, TR::LocalizeInterface("CANCEL"), {});
    };
    SetClickActions(*_buttonGrade, *this, {ask});
}

// ---- grades

void GuildGradeCellView::SetData(const GradeRow& grade)
{
    _grade = grade;
    _textNumber->SetText(std::to_string(grade->Index));
    _textGrade->SetText(NameOfGrade(grade->Index));
    _buttonGrade->Host()->SetActive(grade->Index != Master);
    _buttonGrade->Interactable = grade->Index != Master;
    for (size_t i = 0; i < std::size(_toggles); ++i)
    {
        const auto authority = uint8_t(1 << i);
        _toggles[i]->Changed.RemoveAll();
        _toggles[i]->SetQuiet(grade->AuthorityFlag & authority);
        _toggles[i]->Interactable = grade->Index != Master;
        _toggles[i]->Changed.Add(*this, [this, authority](bool) { OnCheckAuthority(authority); });
    }
}

void GuildGradeCellView::OnCheckAuthority(uint8_t authority)
{
    _grade->AuthorityFlag ^= authority; // the next change builds on it
    GameRequests::Instance().SendGuildChangeGradeAuthorityPacket(_grade->Index, _grade->AuthorityFlag);
    Host()->FindInParents<GuildGradesController>()->AwaitAnswer();
}

void GuildGradeCellView::SetButtonHandler(UI::Dialogs::PopupDialogPassword& dialog)
{
    const auto rename = [this, &dialog, number = _grade->Index] {
        constexpr size_t Longest = 8;
        const std::string name = dialog.GetInputPassword()->Value();
        if (IsBlank(name) || Length(name) > Longest) return;
        if (!GameRequests::Instance().SendGuildChangeGradeNamePacket(number, name)) return dialog.StayOpen();
        if (_grade->Index == number) _textGrade->SetText(GameChat::RemoveRichText(name));
        Host()->FindInParents<GuildGradesController>()->AwaitAnswer();
    };
    SetClickActions(*_buttonGrade, *this, {[&dialog, rename] {
        dialog.ShowDialog(TR::LocalizeInterface("GUILD_GRADE_RANK"), "", "OK", rename, "CANCEL", {});
    }});
}

// ---- skills and enemies

void GuildSkillCellView::SetData(const GuildSkillRow& skill)
{
    _image->SetPicture(PictureAt(GameSkill::GetSkillIcon(skill.Skill->Id, 0)));
    _textName->SetText(GameSkill::GetSkillName(skill.Skill->Id, 0));
    _textDescription->SetText(GameSkill::GetSkillDesc(skill.Skill->Id));
    _textLevel->SetText(std::to_string(skill.Level));
}

void GuildEnemyCellView::SetData(const GuildEnemyData& enemy)
{
    _textEnemy->SetText(GameChat::RemoveRichText(enemy.EnemyName));
}
}
