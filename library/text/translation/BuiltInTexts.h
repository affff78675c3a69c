#pragma once

#include "library/foundation/text/Text.h"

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
    u"This computer has no font for some of these characters.",
    u"This text is too long. Letters that fit: {0}",
    u"Quit",
    u"Do you want to quit the game?",
    u"Please choose",
    u"The pad moves a pointer now, and its lower button clicks.<br>To choose with the cursor again, press "
    u"the pad's menu button or the key P.",
    u"The arrow keys move a pointer now, and Enter clicks.<br>To choose with the cursor again, press the key "
    u"P.",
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
    u"There is a newer version. Do you want to quit, and get it?",
    u"Later",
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
    {u"Quit", u"", u"退出", u"結束", u"종료", u"ออก"},
    {u"Loading", u"", u"加载中", u"載入中", u"불러오는 중", u"กำลังโหลด"},
    {u"Loading ...", u"", u"加载中…", u"載入中…", u"불러오는 중…", u"กำลังโหลด…"},
    {u"Please wait", u"", u"请稍候", u"請稍候", u"잠시 기다려 주세요", u"โปรดรอสักครู่"},
    {u"Text entry", u"", u"输入文字", u"輸入文字", u"문자 입력", u"ป้อนข้อความ"},
    {u"No connection", u"", u"没有连接", u"沒有連線", u"연결 없음", u"ไม่มีการเชื่อมต่อ"},
    {u"Later", u"", u"稍后", u"稍後", u"나중에", u"ภายหลัง"},
    {u"An error has occurred.", u"", u"发生了错误。", u"發生錯誤。", u"오류가 발생했습니다.", u"เกิดข้อผิดพลาด"},
    {u"This file can't be used.",
     u"",
     u"无法使用此文件。",
     u"無法使用此檔案。",
     u"이 파일은 사용할 수 없습니다.",
     u""},
    {u"The language can't be loaded.",
     u"",
     u"无法加载语言。",
     u"無法載入語言。",
     u"언어를 불러올 수 없습니다.",
     u""},
    {u"The server doesn't answer.",
     u"",
     u"服务器没有响应。",
     u"伺服器沒有回應。",
     u"서버가 응답하지 않습니다.",
     u""},
    {u"Do you want to quit the game?", u"", u"要退出游戏吗？", u"要結束遊戲嗎？", u"게임을 종료할까요?", u""},
};

}  // namespace vorel
