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
constexpr uint8_t MasterGrade = 1; // can be neither assigned nor taken away here

std::string GradeName(uint8_t grade) { return GameChat::RemoveRichText(GameGuild::Instance().GetGradeName(grade)); }
Asset<Picture> LoadPicture(const std::string& address) { return TextureManager::Instance().GetOrCreateSprite(address); }

// Opens a list of all grades but the master's.
void OpenGradeDialog(UI::Dialogs::PopupDialogSelectGrade& dialog, const std::function<void(uint8_t grade)>& onSelected)
{
    constexpr auto GradeCount = uint8_t(GUILD_GRADE_COUNT);
    for (uint8_t grade = MasterGrade + 1; grade <= GradeCount; ++grade)
    {
        const Ref<Button> button = dialog.GetGradeButton(grade - MasterGrade - 1);
        button->Interactable = true;
        SetText(button->Host(), "Text", GradeName(grade));
        SetClickActions(*button, dialog, {[onSelected, grade] { onSelected(grade); }});
    }
    dialog.GetGradeButton(GradeCount - MasterGrade)->Host()->SetActive(false); // the layout has one more
    dialog.ShowDialog(TR::LocalizeInterface("GUILD_GRADE_RANK"), "", "", {}, TR::LocalizeInterface("CANCEL"), {});
}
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
    // By EnumJob.
    static constexpr const char* Classes[] = {"JOB_WARRIOR", "JOB_ASSASSIN", "JOB_SURA", "JOB_SHAMAN", "JOB_WOLFMAN"};
    _playerId = member.PlayerId;
    // Despite its name, Job holds the race.
    _imageFace->SetPicture(LoadPicture(UILogicHelper::GetRaceToFaceImage(EnumRace(member.Job))));
    _textName->SetText(GameChat::RemoveRichText(member.Name));
    _textClass->SetText(TR::LocalizeGame(Classes[RaceToJob(member.Job)]));
    _textLevel->SetText(std::to_string(member.Level));
    _toggleGeneral->Interactable = false;
    _toggleGeneral->SetQuiet(member.GeneralFlag == 1);
    _toggleGeneral->Host()->Find("Icon")->SetActive(_toggleGeneral->On());
    _buttonGrade->Interactable = member.Grade != MasterGrade;
    _buttonGrade->Host()->Find("Arrow")->SetActive(member.Grade != MasterGrade);
    _textGrade->SetText(GradeName(member.Grade));
}

void GuildMemberCellView::SetButtonHandler(UI::Dialogs::PopupDialogSelectGrade& dialog, const GuildMemberData& member)
{
    if (!_buttonGrade->Interactable) return _buttonGrade->Clicked.RemoveAll();
    const auto setGrade = [row = Ref(*this), &dialog, playerId = member.PlayerId](uint8_t grade) {
        GameRequests::Instance().SendGuildChangeMemberGradePacket(playerId, grade);
        if (row && row->_playerId == playerId) row->_textGrade->SetText(GradeName(grade)); // it may show another member
        if (row) row->Host()->FindInParents<GuildMembersController>()->ReloadLater();
        dialog.CloseDialog();
    };
    SetClickActions(*_buttonGrade, *this, {[&dialog, setGrade] { OpenGradeDialog(dialog, setGrade); }});
}

// ---- grades

void GuildGradeCellView::SetData(const GradeRow& grade)
{
    _grade = grade;
    _textNumber->SetText(std::to_string(grade->Index));
    _textGrade->SetText(GradeName(grade->Index));
    _buttonGrade->Host()->SetActive(grade->Index != MasterGrade);
    _buttonGrade->Interactable = grade->Index != MasterGrade;
    for (size_t i = 0; i < std::size(_toggles); ++i)
    {
        const auto authority = uint8_t(1 << i);
        _toggles[i]->Changed.RemoveAll();
        _toggles[i]->SetQuiet(grade->AuthorityFlag & authority);
        _toggles[i]->Interactable = grade->Index != MasterGrade;
        _toggles[i]->Changed.Add(*this, [this, authority](bool) { OnCheckAuthority(authority); });
    }
}

void GuildGradeCellView::OnCheckAuthority(uint8_t authority)
{
    _grade->AuthorityFlag ^= authority; // at once, because the next change sends all flags again
    GameRequests::Instance().SendGuildChangeGradeAuthorityPacket(_grade->Index, _grade->AuthorityFlag);
    Host()->FindInParents<GuildGradesController>()->ReloadLater();
}

void GuildGradeCellView::SetButtonHandler(UI::Dialogs::PopupDialogPassword& dialog)
{
    const auto rename = [this, &dialog, grade = _grade->Index] {
        const std::string name = dialog.GetInputPassword()->Value(); // not a password: the new name
        if (IsBlank(name) || Length(name) > GUILD_GRADE_NAME_MAX_LEN) return;
        if (!GameRequests::Instance().SendGuildChangeGradeNamePacket(grade, name)) return dialog.StayOpen();
        if (_grade->Index == grade) _textGrade->SetText(GameChat::RemoveRichText(name));
        Host()->FindInParents<GuildGradesController>()->ReloadLater();
    };
    SetClickActions(*_buttonGrade, *this, {[&dialog, rename] {
        dialog.ShowDialog(TR::LocalizeInterface("GUILD_GRADE_RANK"), "", "OK", rename, "CANCEL", {});
    }});
}

// ---- skills and enemies

void GuildSkillCellView::SetData(const GuildSkillRow& skill)
{
    _image->SetPicture(LoadPicture(GameSkill::GetSkillIcon(skill.Skill->Id, 0)));
    _textName->SetText(GameSkill::GetSkillName(skill.Skill->Id, 0));
    _textDescription->SetText(GameSkill::GetSkillDesc(skill.Skill->Id));
    _textLevel->SetText(std::to_string(skill.Level));
}

void GuildEnemyCellView::SetData(const GuildEnemyData& enemy)
{
    _textEnemy->SetText(GameChat::RemoveRichText(enemy.EnemyName));
}
}
