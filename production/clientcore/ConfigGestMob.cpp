// Reads the options of the selected handheld configuration.
#include "production/clientcore/ConfigGestMob.h"

#include "KSComponents/data/FunctiiDataSet.h"
#include "production/clientcore/ModulDateTalvikClient.h"

// Turns the selected row into a set of options and a post number. The base class locates the row
// and calls Preia, or Goleste when none is selected, so both fields follow the selection.
TConfigGestMob::TConfigGestMob(TDataModuleTalvikClient& dmTalvikC)
    : TConfiguratiiNumite(dmTalvikC.NVConn().ucDL(), dmTalvikC.NVConn().TblNames().ConfigGestMob) {}

void TConfigGestMob::Preia() {
    // Pairs each column with its option; a new option needs a line here to be read.
    static constexpr std::pair<const char*, TOptiuniGestMob> coloane[] = {
        {"InregLocatie", TOptiuniGestMob::InregLocatie},
        {"InregLocatieCadru", TOptiuniGestMob::InregLocatieCadru},
        {"InregLocatieProfil", TOptiuniGestMob::InregLocatieProfil},
        {"CrearePachet", TOptiuniGestMob::CrearePachet},
        {"ContinutPachet", TOptiuniGestMob::ContinutPachet},
        {"LivrareDupaNumar", TOptiuniGestMob::LivrareDupaNumar},
        {"LivrareDupaGrupa", TOptiuniGestMob::LivrareDupaGrupa},
        {"LocatiiComanda", TOptiuniGestMob::LocatiiComanda},
        {"GestiuneResturiDinOpti", TOptiuniGestMob::GestiuneResturiDinOpti},
        {"LocatiiTocCcv", TOptiuniGestMob::LocatiiTocCcv},
    };
    // Include only adds, so options of the previously selected configuration would remain without
    // this reset.
    FOptiuni = {};
    for (const auto& [coloana, optiune] : coloane)
        if (CitesteCampBool(FQuery, QLatin1String(coloana), false)) FOptiuni.Include(optiune);
    Post = ValoareCampInt(FQuery, u"Post"_s);
}

void TConfigGestMob::Goleste() {
    FOptiuni = {};
    Post = 0;
}
