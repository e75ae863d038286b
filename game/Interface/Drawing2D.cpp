#include "Interface/Drawing2D.h"

#include "Base/String_K.h"

std::string FormatTime(float seconds, bool withHundredths)
{
    constexpr int   minute = 60, hour = 60 * minute;
    constexpr float longest = 100 * hour - 1;

    const float time  = K_Clamp(seconds, 0, longest);
    const int   whole = static_cast<int>(time);

    String_K<16> text;
    if (whole >= hour) {
        text.Sprintf("%02d:%02d:%02d", whole / hour, whole % hour / minute, whole % minute);
    } else {
        text.Sprintf("%02d:%02d", whole / minute, whole % minute);
        if (withHundredths)
            text.CatSprintf(".%02d", static_cast<int>((time - static_cast<float>(whole)) * 100));
    }
    return text.Get();
}
