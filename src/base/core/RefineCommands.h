#pragma once

// The server's text commands with the result of refining. The first is misspelt in the protocol.
namespace VuriZaz
{
inline constexpr const char *RefineSucceededCommand = "RefineSuceeded", *RefineFailedCommand = "RefineFailed";
}
