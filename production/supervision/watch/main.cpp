// The watch console: supervisors follow orders, reads and labour through the plant.
#include "production/supervision/watch/MainFormNVTalvik_Watch.h"

int main(int argc, char** argv) {
    return RuleazaProgramul(argc, argv, u"NVTalvik Watch"_s, [] { return std::make_unique<TFormNVTalvik_Watch>(); });
}
