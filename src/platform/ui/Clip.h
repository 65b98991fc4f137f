#pragma once
#include "runtime/Component.h"
#include "ui/Marks.h"

namespace Platform
{
// What lies below and outside of its rectangle is neither seen nor touched.
class Clip final : public Component
{
public:
    Clip() { SetMark(ClipMark); }
};
}
