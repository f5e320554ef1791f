#pragma once
#include <string>

class ZQVModalYesNo;

/// Shows a message in a modal with one button. `title` and `text` are keys of texts. Null if no modal can be shown.
ZQVModalYesNo* showNotice(const char* title, const char* text, const std::string& button = "OK");
