#pragma once
#include "screens/groups/GuildRows.h"

// The tabs of the guild's window. Each shows what the model holds whenever it is opened.
namespace GameMain
{
class PopupGuild;

// A list that is drawn anew each time it is shown, and stands at its top then.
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
    void Follow(std::vector<T> now) // while it is read
    {
        if (this->DataSource() && this->DataSource()->Items() != now) this->DataSource()->Assign(std::move(now));
    }
    Ref<PopupGuild> _popupGuild;
};

class GuildNewsController final : public GuildList<GuildBoardCommentData>
{
public:
    void Refresh() override; // what the server has told last
    void Created() override;
    void Activated() override; // asks for the board
};

// What the player has changed is seen at once. A server that refuses it may say nothing: later the rows show what the model holds.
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
