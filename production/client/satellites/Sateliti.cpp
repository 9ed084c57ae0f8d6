// Which satellite windows there are. A window comes into the program by its factory here: Creeaza<TFormDocument>.
#include "production/client/satellites/Sateliti.h"

#include "production/client/dialogs/FormEditareMemoDefect.h"
#include "production/client/dialogs/FormFormular.h"
#include "production/client/dialogs/FormIntarzierePornire.h"
#include "production/client/dialogs/FormModifText20.h"
#include "production/client/satellites/FormCentralizator.h"
#include "production/client/satellites/FormDocument.h"
#include "production/client/satellites/FormImagini.h"
#include "production/client/satellites/FormTabFerRamase.h"
#include "production/client/satellites/FormTabele.h"
#include "production/client/satellites/FormText.h"
#include "production/client/satellites/FormUrmarire.h"
#include "production/client/satellites/FormWndCode.h"

namespace {

// Describes the satellite windows in one constant table and hands it out as a span, along with the
// two functions that open modal questions. A row ties a caption, a toggle and a starting place to
// a factory made from the template below, so a caller can create a window without knowing its
// class. The settings panel walks the same table, so a new row with a toggle gets its checkbox
// there without further code.
template <class T>
std::unique_ptr<TFormSatelit> Creeaza(const TLegaturiSateliti& legaturi) {
    // The window keeps a reference to legaturi, not a copy, so the caller's structure must outlive
    // it.
    return std::make_unique<T>(legaturi);
}

using DM = TDataModuleTalvikClient;

// At first the document stands at the left, pictures and text above, lists below; what is switched on later opens over
// them.
// clang-format off
const TTipSatelit Tabel[] = {
    {"FormImagine1", "Imagine 1", "cbxImg1", "Imaginea principală", true,
        {0.34, 0, 0.24, 0.36}, nullptr, Creeaza<TFormImagine1>},
    {"FormImagine2", "Imagine 2", "cbxImg2", "Imaginea doi", true,
        {0.58, 0, 0.21, 0.36}, nullptr, Creeaza<TFormImagine2>},
    {"FormDocument", "Document", "cbxDocument", "Document", true,
        {0, 0, 0.34, 0.72}, nullptr, Creeaza<TFormDocument>},
    {"FormTabel", "Tabel", "cbxTabel", "Tabel", true,
        {0.34, 0.36, 0.28, 0.22}, nullptr, Creeaza<TFormTabel>},
    {"FormTabel3Acc", "Tabel accesorii", "cbxTabel3Acc", "Tabel 3 accesorii fereastră", false,
        {0.40, 0.10, 0.35, 0.30}, nullptr, Creeaza<TFormTabel3Acc>},
    {"FormTabelBuffer", "Tabel Buffer", "cbxTabelBuffer", "Tabel Buffer", true,
        {0.62, 0.36, 0.38, 0.22}, &DM::FormTabBufferVizibil, Creeaza<TFormTabelBuffer>},
    {"FormText", "Text", "cbxText", "Căsuță text ", true,
        {0.79, 0, 0.21, 0.36}, nullptr, Creeaza<TFormText>},
    {"FormModifText20", "Modificare Text", "cbxSetareText", "Modificarea textului 20", false,
        {0.42, 0.14, 0.30, 0.30}, nullptr, Creeaza<TFormModifText20>},
    {"FormTabFerRamase", "Ferestre rămase", "cbxFerRamase", "Ferestre rămase (nescanate)", true,
        {0, 0.72, 0.34, 0.28}, &DM::FormTabFerRamaseVizibil, Creeaza<TFormTabFerRamase>},
    {"FormUrmarire", "Urmărire", "cbxUrmarire", "Urmărire", true,
        {0.34, 0.58, 0.66, 0.42}, &DM::FormUrmarireVizibil, Creeaza<TFormUrmarire>},
    {"FormCentralizator", "Centralizator", "cbxCentralizator", "Centralizator", false,
        {0.10, 0.10, 0.80, 0.80}, nullptr, Creeaza<TFormCentralizator>},
    {"FormTabelContorCitiri", "Contor citiri", "cbxTabelTipContorCitiri", "Tabel contor citiri pe toate posturile", false,
        {0.60, 0.05, 0.35, 0.45}, &DM::FormTabContorCitiriVizibil, Creeaza<TFormTabelContorCitiri>},
    {"FormWndCode", "Asociere cod per fereastră (NFC sau altele)", "cbxWndCode", "Asociere cod per fereastră (NFC sau altele)", false,
        {0.35, 0.35, 0.30, 0.20}, &DM::FormWndCodeVizibil, Creeaza<TFormWndCode>},
    {"FormFormular", "Formular", nullptr, nullptr, true,
        {0.34, 0.36, 0.66, 0.64}, nullptr, Creeaza<TFormFormular>},
};
// clang-format on

} // namespace

// The span points into the static table and stays valid while the program runs. The order of the
// rows is also the order of the checkboxes on the settings panel. Places are x, y, width and
// height as fractions: in an area of 1000 x 800 the document opens at 0, 0 with 340 x 576.
std::span<const TTipSatelit> Sateliti() { return Tabel; }

// Made at the first call and shared afterwards. Both members are set, so neither falls back to the
// data module's default.
const TFerestreModale& FerestreModale() {
    static const TFerestreModale ferestre{IntreabaDefectul, AsteaptaPornirea};
    return ferestre;
}
