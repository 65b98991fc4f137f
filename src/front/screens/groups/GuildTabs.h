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
    void Show(std::vector<T> rows)
    {
        if (!this->DataSource()) this->SetDataSource(std::make_shared<ObservableList<T>>());
        this->DataSource()->Assign(std::move(rows));
        this->Rows().SetPosition(0);
    }
    void Follow(std::vector<T> now) // updates the rows while the player reads them
    {
        if (this->DataSource() && this->DataSource()->Items() != now) this->DataSource()->Assign(std::move(now));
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

// Shows the player's changes at once. A server that refuses a change may not answer, so the rows are read from the
// model again later.
template<class T> class ChangedGuildList : public GuildList<T>
{
public:
    void AwaitAnswer() { Restart(_answer, *this, ReadLater()); }
    bool AwaitsAnswer() const { return bool(_answer); }

protected:
    virtual void ReadAgain() { this->RedrawRows(); }

private:
    Routine ReadLater()
    {
        constexpr float LongestAnswer = 1.5f;
        co_await Seconds{LongestAnswer};
        ReadAgain();
    }
    RoutineHandle _answer;
};

class GuildMembersController final : public ChangedGuildList<GuildMemberData>
{
public:
    void Refresh() override;
    void Update(float) override;

protected:
    void Fill(ListRowBase& row, int index) override;

private:
    std::map<uint8_t, GuildGradeData> _grades; // whose names the rows show
};

class GuildGradesController final : public ChangedGuildList<GradeRow>
{
public:
    void Refresh() override;
    void Update(float) override;

protected:
    void Fill(ListRowBase& row, int index) override;
    void ReadAgain() override;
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
