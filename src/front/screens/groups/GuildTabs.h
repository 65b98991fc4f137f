#pragma once
#include "screens/groups/GuildRows.h"

// The tabs of the guild's window. Each reads the model whenever it is opened.
namespace GameMain
{
class PopupGuild;

// A list that is refilled, and scrolled to its top, each time it is shown.
template<class T> class GuildList : public ListView<T>
{
public:
    void SetParent(Ref<PopupGuild> popupGuild) { _popupGuild = popupGuild; }
    virtual void Refresh() = 0;
    void Activated() override { Refresh(); }

protected:
    void Show(std::vector<T> rows) // scrolls to the top
    {
        if (!this->DataSource()) this->SetDataSource(std::make_shared<ObservableList<T>>());
        this->DataSource()->Assign(std::move(rows));
        this->Rows().SetPosition(0);
    }
    void UpdateRows(std::vector<T> rows) // without scrolling
    {
        if (this->DataSource() && this->DataSource()->Items() != rows) this->DataSource()->Assign(std::move(rows));
    }
    Ref<PopupGuild> _popupGuild;
};

class GuildNewsController final : public GuildList<GuildBoardCommentData>
{
public:
    void Refresh() override; // shows the comments that the server sent last
    void Created() override;
    void Activated() override; // also requests the current comments
};

// A list in which the player can change something. It shows each change at once. As the server may refuse one without a
// reply, the rows are reloaded from the model some time later.
template<class T> class EditableGuildList : public GuildList<T>
{
public:
    void ReloadLater() { Restart(_reload, *this, ReloadAfterReply()); }
    bool IsReloadPending() const { return bool(_reload); }

protected:
    virtual void ReloadRows() { this->RedrawRows(); }

private:
    Routine ReloadAfterReply()
    {
        constexpr float MaxReplyTime = 1.5f; // seconds
        co_await Seconds{MaxReplyTime};
        ReloadRows();
    }
    RoutineHandle _reload;
};

class GuildMembersController final : public EditableGuildList<GuildMemberData>
{
public:
    void Refresh() override;
    void Update(float) override;

protected:
    void Fill(ListRowBase& row, int index) override;

private:
    std::vector<GuildMemberData> _members;     // as in the model when the rows were last updated
    std::map<uint8_t, GuildGradeData> _grades; // as shown by the rows
};

class GuildGradesController final : public EditableGuildList<GradeRow>
{
public:
    void Refresh() override;
    void Update(float) override;

protected:
    void Fill(ListRowBase& row, int index) override;
    void ReloadRows() override;
};

class GuildSkillList final : public GuildList<GuildSkillRow>
{
public:
    void Refresh() override;
};

class GuildEnemiesController final : public GuildList<GuildEnemyData>
{
public:
    void Refresh() override;
    void Update(float) override;
};
}
