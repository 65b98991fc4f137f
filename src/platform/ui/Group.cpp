#include "ui/Group.h"

namespace Platform
{
GroupState GroupState::Of(const Object& object)
{
    GroupState state;
    if (const auto parent = object.Parent()) state = Of(*parent);
    for (const auto& c : object.Components())
        if (c->TypeFlags() & GroupFlag && c->Enabled()) state.Apply(static_cast<const Group&>(*c));
    return state;
}
}
