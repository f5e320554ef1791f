// Puts talk.txt into the program, so that a copy of it needs no file beside it. TALK is the file's path.
asm(R"(
    .pushsection .rodata, "a"
    .global talkText
    talkText: .incbin ")" TALK R"("
    .byte 0
    .popsection
)");
