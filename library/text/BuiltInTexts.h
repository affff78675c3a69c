#pragma once

#include "library/foundation/Text.h"

namespace vorel {

/// What the library itself tells the player. Translation files translate these texts too.
inline constinit const Text InterfaceTexts[] = {
    u"OK",
    u"Cancel",
    u"Yes",
    u"No",
    u"Back",
    u"A file can't be read or written.",
    u"This file can't be used.",
    u"This didn't work. Please try again later.",
    u"An error has occurred.",
    u"The language can't be loaded.",
    u"Text entry",
    u"a text",
    u"Please enter {0}.",
    u"These characters can't be used: {0}",
    u"This text is too long. Letters that fit: {0}",
    u"Quit",
    u"Do you want to quit the game?",
    u"Choose one of {0}",
    u"The pad moves a pointer now, and its lower button clicks.<br>To choose with the cursor again, press "
    u"the "
    u"pad's menu button or the key P.",
    u"Presses of 0 until all saved games are deleted: {0}",
    u"All saved games have been deleted.",
    u"Please wait",
    u"Continuing in {0} s",
    u"Loading",
    u"Loading ...",
    u"No connection",
    u"This computer isn't connected to a network.",
    u"The server doesn't answer.",
    u"The page could not be opened.",
    u"You are not signed in. Do you want to play all the same?",
    u"Please sign in with the platform's own program.",
    u"Without the platform your achievements can't be kept.",
    u"News from",
    u"the station",
    u"News from the station",
};

/// Terms that come before those of translation files: the text as it's written, then one cell for each family
/// of languages from 1 on, as `LanguageCatalog::FamilyOf` numbers them. Where a cell is empty, the first
/// counts; where that is empty too, there is no term.
inline constinit const Text TermTable[][6] = {
    {u"OK", u"", u"确定", u"確定", u"확인", u"ตกลง"},
    {u"Cancel", u"", u"取消", u"取消", u"취소", u"ยกเลิก"},
    {u"Yes", u"", u"是", u"是", u"예", u"ใช่"},
    {u"No", u"", u"否", u"否", u"아니요", u"ไม่ใช่"},
    {u"Back", u"", u"返回", u"返回", u"뒤로", u"กลับ"},
};

}  // namespace vorel
