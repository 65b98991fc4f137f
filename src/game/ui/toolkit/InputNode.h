// The game's screens don't use this toolkit, but `Component` and `Widgets`: see "Which implementation to use" in docs/architecture.md.
#pragma once
#include "core/Names.h"
#include "runtime/Enumeration.h"
#include "runtime/Object.h"
#include <optional>
#include <set>

namespace GameMain::InputSystem
{
ENUMERATION(EnumCommand, int32_t, None)
ENUMERATION(ETranslateResult, int32_t, Ignore, Block, BlockAll)        // keep the command, drop it, drop all that are left
ENUMERATION(EnumCursorResult, int32_t, Ignore, LockCursor, ShowCursor) // the highest answer wins

// Commands, axes and the wish for a cursor go through a tree of nodes, those below first. Whoever starts a pass calls TranslateInput
// at the root.
class InputNode : public Component
{
public:
    using Axes = std::optional<std::vector<float>>; // none: somebody has taken them

    void TranslateInput(std::vector<EnumCommand>& commands, Axes& axes, EnumCursorResult& cursor);
    void CheckDuplicateChildren(); // keeps the last of each
    static ETranslateResult GetDefaultBlockResult(EnumCommand command)
    { return _commandSet.contains(command) ? ETranslateResult::Ignore : ETranslateResult::Block; }
    void RecacheChildren(); // after changes of the tree: a node on each direct child, and so on

protected:
    virtual ETranslateResult TranslateCommand(EnumCommand command) = 0;
    virtual void TranslateAxes(Axes& axes) = 0;
    virtual EnumCursorResult ShouldLockCursor() = 0;

private:
    static inline std::set<EnumCommand> _commandSet; // that go on by default
    std::vector<Ref<InputNode>> _children;
};
}
