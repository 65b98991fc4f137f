#pragma once
#include "assets/Asset.h"

namespace Platform
{
// Registers the reader of a kind. Otherwise Assets learns it from the first asset of that kind: if this one is loaded
// because another asset needs it, it isn't read on another thread, and delays a frame. Call it at start-up for kinds
// with large files.
void LearnAssetKind(const AssetType& type);
template<class T> void LearnAssetKind() { LearnAssetKind(AssetTypeOf<T>); }
}
