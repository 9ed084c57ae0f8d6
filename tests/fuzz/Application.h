// For targets that draw or measure texts: an application without a screen, which lives as long as the process.
#pragma once

#include <QGuiApplication>

extern "C" int LLVMFuzzerInitialize(int* argc, char*** argv) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    static const auto* application = new QGuiApplication(*argc, *argv);
    return application ? 0 : 1;
}

// The font library keeps its list of fonts until the end.
extern "C" const char* __lsan_default_suppressions() { return "leak:libfontconfig"; }
