// The programs used last, up to 64 MB.
#include "platform/script/ScriptCache.h"

#include <QHash>
#include <list>
#include <mutex>

namespace {
constexpr qint64 MostBytes = 64 << 20;

struct TEntry {
    std::size_t Hash;
    QString Text, Signature;
    qsizetype Modules; // names of modules are only ever added
    bool Strict;
    std::shared_ptr<const ScriptProgram> Program;
};

std::mutex Lock;
std::list<TEntry> Entries; // the one used last in front
// The sum of Program->Bytes over all entries. Like the list, it is read and changed under Lock.
qint64 Bytes = 0;

// Among entries of the same text the units may differ: they are compared outside the lock, since hosts supply them.
std::vector<std::shared_ptr<const ScriptProgram>> Candidates(const TEntry& like) {
    std::vector<std::shared_ptr<const ScriptProgram>> found;
    std::lock_guard lock(Lock);
    for (auto entry = Entries.begin(); entry != Entries.end();) {
        // Taken before the splice, which moves the entry to the front and would send the loop back
        // to the start. The hash is compared first, so long texts are compared only when it
        // agrees. The programs are returned as shared pointers and outlive an entry that is
        // dropped meanwhile.
        auto next = std::next(entry);
        if (entry->Hash == like.Hash && entry->Strict == like.Strict && entry->Modules == like.Modules &&
            entry->Text == like.Text && entry->Signature == like.Signature) {
            found.push_back(entry->Program);
            Entries.splice(Entries.begin(), Entries, entry);
        }
        entry = next;
    }
    return found;
}

bool SameUnits(const ScriptProgram& program, const ScriptCompiler::TUnits& units) {
    // Counts from 1, since the main text was compared with the key. A unit that the host no longer
    // supplies differs from any text, and without a source of units only a program that has none
    // can match.
    for (std::size_t i = 1; i < program.Sources.size(); ++i)
        if (!units || units(program.Sources[i].Unit) != program.Sources[i].Text) return false;
    return true;
}
} // namespace

std::shared_ptr<const ScriptProgram> ScriptCache::Program(const QString& text, const ScriptNamesInScope& names,
                                                          const ScriptCompiler::TUnits& units, bool strict) {
    TEntry entry{qHashMulti(0, text, names.Signature()),        text,   names.Signature(),
                 ScriptNamesInScope::ModulesSignature().size(), strict, {}};
    for (const std::shared_ptr<const ScriptProgram>& program : Candidates(entry))
        if (SameUnits(*program, units)) return program;

    // Compiled without the lock, so other threads go on meanwhile. An error leaves the cache as it
    // was.
    entry.Program = ScriptCompiler(names, units, strict).Program(text);
    // Another thread may have compiled the same meanwhile.
    for (const std::shared_ptr<const ScriptProgram>& program : Candidates(entry))
        if (program->Sources.size() == entry.Program->Sources.size() &&
            std::equal(program->Sources.begin(), program->Sources.end(), entry.Program->Sources.begin(),
                       [](const ScriptSource& a, const ScriptSource& b) { return a.Text == b.Text; }))
            return program;

    std::shared_ptr<const ScriptProgram> program = entry.Program;
    std::lock_guard lock(Lock);
    Bytes += program->Bytes;
    Entries.push_front(std::move(entry));
    // Drops what was used longest ago. With 60 MB held, a new program of 10 MB makes 70, and
    // entries go from the back until 64 or less remain. The newest stays even when it is larger
    // than that alone.
    while (Bytes > MostBytes && Entries.size() > 1) {
        Bytes -= Entries.back().Program->Bytes;
        Entries.pop_back();
    }
    return program;
}

int ScriptCache::Count() {
    std::lock_guard lock(Lock);
    return int(Entries.size());
}
