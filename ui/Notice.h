#pragma once
#include <string>

class ZQVModalYesNo;

/// Tells something in a modal with one button. Title and text are keys of texts. Null when no modal can be shown.
ZQVModalYesNo* showNotice(const char* title, const char* text, const std::string& button = "OK");
