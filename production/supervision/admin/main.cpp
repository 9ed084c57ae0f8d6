// The administration program: the connection, users and workstations, the servers' settings, the log and failed exports.
#include "production/supervision/admin/MainFormNVTalvik_Admin.h"

int main(int argc, char** argv) {
    return RuleazaProgramul(argc, argv, u"NVTalvik Admin"_s, [] { return std::make_unique<TFormNVTalvik_Admin>(); });
}
