#include "filelib/DXTypesHelper.h"

namespace VuriZaz::DXTypesHelper
{
BlendMode D3DBlendToBlendMode(uint32_t blend)
{
    if (blend >= D3DBLEND_ZERO && blend <= D3DBLEND_SRCALPHASAT)
        return BlendMode(blend - D3DBLEND_ZERO); // in the same order
    return blend == D3DBLEND_SRCCOLOR2 ? BlendMode::SrcColor : BlendMode::One;
}

float D3DColorOpToColorMode(uint32_t colorOp)
{
    switch (colorOp)
    {
    case D3DTOP_ADD: return 1;
    case D3DTOP_SUBTRACT: return 2;
    case D3DTOP_ADDSIGNED:
    case D3DTOP_ADDSIGNED2X: return 3;
    case D3DTOP_SELECTARG1:
    case D3DTOP_SELECTARG2: return 4;
    default: return 0;
    }
}
}
