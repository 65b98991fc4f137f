// The game's screens don't use this toolkit, but `Component` and `Widgets`: see "Which implementation to use" in
// docs/architecture.md.
#pragma once
#include "core/Namespaces.h"
#include "runtime/Enumeration.h"
#include "runtime/Object.h"
#include <optional>
#include <set>

namespace GameMain::InputSystem
{
ENUMERATION(EnumCommand, int32_t, None)
// A node passes a command on (Ignore), removes it (Block), or removes all commands (BlockAll).
ENUMERATION(ETranslateResult, int32_t, Ignore, Block, BlockAll)
ENUMERATION(EnumCursorResult, int32_t, Ignore, LockCursor, ShowCursor) // of all nodes' results, the highest applies

// Commands, axes and cursor requests pass through a tree of nodes, children first. To start a pass, call
// TranslateInput() on the root.
class InputNode : public Component
{
public:
    using Axes = std::optional<std::vector<float>>; // values of sticks and keys; null = a node has taken them

    void TranslateInput(std::vector<EnumCommand>& commands, Axes& axes, EnumCursorResult& cursor);
    void CheckDuplicateChildren(); // keeps the last of each
    static ETranslateResult GetDefaultBlockResult(EnumCommand command)
    {
        return _commandSet.contains(command) ? ETranslateResult::Ignore : ETranslateResult::Block;
    }
    void RecacheChildren(); // call it when the tree of objects has changed; an object without a node ends its branch

protected:
    virtual ETranslateResult TranslateCommand(EnumCommand command) = 0;
    virtual void TranslateAxes(Axes& axes) = 0;
    virtual EnumCursorResult ShouldLockCursor() = 0;

private:
    static inline std::set<EnumCommand> _commandSet; // commands that pass by default; none yet
    std::vector<Ref<InputNode>> _children;
};
}
