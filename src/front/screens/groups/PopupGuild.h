#pragma once
#include "screens/groups/GuildTabs.h"
#include "ui/PopupGuildDialogs.h"
#include "ui/ProgressBar.h"
#include "ui/popup/PopupSub.h"

namespace GameMain
{
// The player's guild: news, members, skills, grades and enemies.
class PopupGuild final : public PopupSub
{
public:
    enum EnumTab : int32_t { News, Members, Skills, Grades, Enemies, TabCount };
    void RefreshInfo(); // updates the header above the tabs
    void OnChangeTab(EnumTab tab);

    UI::Dialogs::PopupDialogInfo& PopupDialogInfo() const { return *_popupDialogInfo; }
    UI::Dialogs::PopupDialogSelectGrade& PopupSelectGrade() const { return *_popupSelectGrade; }
    UI::Dialogs::PopupDialogGuildDeclareWar& PopupDeclareWar() const { return *_popupDeclareWar; }
    UI::Dialogs::PopupDialogPassword& PopupCommentCreate() const { return *_popupCommentCreate; }
    UI::Dialogs::PopupDialogPassword& PopupChangeGradeName() const { return *_popupChangeGradeName; }

    void Created() override;
    void Activated() override;
    void Update(float) override;
    void Widgets(auto&& bind)
    {
        bind("Header/Name", _textName);
        bind("Header/Leader", _textLeader);
        bind("Header/Level", _textLevel);
        bind("Header/Experience", _experience);
        bind("Header/Experience/Text", _textExperience);
        bind("Header/ButtonOffer", _buttonOffer);
        bind("Header/Facts/Members/Texts/Value", _textMembers);
        bind("Header/Facts/AverageLevel/Texts/Value", _textAverageLevel);
        bind("Header/Facts/Money/Texts/Value", _textMoney);
        static constexpr const char* tabs[] = {"Tabs/News", "Tabs/Members", "Tabs/Skills", "Tabs/Grades",
                                               "Tabs/Enemies"};
        static constexpr const char* panels[] = {"News", "Members", "Skills", "Grades", "Enemies"};
        for (size_t i = 0; i < TabCount; ++i)
        {
            bind(tabs[i], _tabs[i]);
            bind(panels[i], _panels[i]);
        }
        bind("News/List", _news);
        bind("News/ButtonWrite", _buttonWrite);
        bind("Members/List", _members);
        bind("Grades/List", _grades);
        bind("Enemies/List", _enemies);
        bind("ButtonDeclareWar", _buttonDeclareWar);
        bind("Dialogs/Info", _popupDialogInfo);
        bind("Dialogs/SelectGrade", _popupSelectGrade);
        bind("Dialogs/DeclareWar", _popupDeclareWar);
        bind("Dialogs/CommentCreate", _popupCommentCreate);
        bind("Dialogs/ChangeGradeName", _popupChangeGradeName);
        bind("Dialogs/Money", _popupMoney);
    }

private:
    static bool IsLeader();
    void ShowExperience();
    void Offer(); // lets the player give experience to the guild
    void WriteComment();
    void DeclareWar();

    EnumTab _currentTab = News;
    double _updateTime = 0; // of the last RefreshInfo()
    Ref<Label> _textName, _textLeader, _textLevel, _textExperience, _textMembers, _textAverageLevel, _textMoney;
    Ref<ProgressBar> _experience;
    Ref<Button> _buttonOffer, _buttonWrite, _buttonDeclareWar, _tabs[TabCount];
    Ref<Object> _panels[TabCount];
    Ref<GuildNewsController> _news;
    Ref<GuildMembersController> _members;
    Ref<GuildGradesController> _grades;
    Ref<GuildEnemiesController> _enemies;
    Ref<UI::Dialogs::PopupDialogInfo> _popupDialogInfo;
    Ref<UI::Dialogs::PopupDialogSelectGrade> _popupSelectGrade;
    Ref<UI::Dialogs::PopupDialogGuildDeclareWar> _popupDeclareWar;
    Ref<UI::Dialogs::PopupDialogPassword> _popupCommentCreate, _popupChangeGradeName;
    Ref<UI::Dialogs::PopupDialogMoney> _popupMoney;
};
}
