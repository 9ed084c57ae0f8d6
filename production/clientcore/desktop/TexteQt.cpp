// Answers Qt's questions for translations from a table.
#include "production/clientcore/desktop/TexteQt.h"

#include "platform/base/Literals.h"

#include <QCoreApplication>
#include <QHash>
#include <QTranslator>

namespace {

// Without the marks of keyboard shortcuts.
constexpr std::pair<const char*, const char16_t*> Texte[] = {
    // Buttons.
    {"Cancel", u"Anulează"},
    {"Open", u"Deschide"},
    {"Save", u"Salvează"},
    {"Save All", u"Salvează tot"},
    {"Yes", u"Da"},
    {"Yes to All", u"Da pentru toate"},
    {"No", u"Nu"},
    {"No to All", u"Nu pentru toate"},
    {"Abort", u"Abandonează"},
    {"Retry", u"Reîncearcă"},
    {"Ignore", u"Ignoră"},
    {"Close", u"Închide"},
    {"Discard", u"Renunță"},
    {"Help", u"Ajutor"},
    {"Apply", u"Aplică"},
    {"Reset", u"Resetează"},
    {"Restore Defaults", u"Valori implicite"},
    // Menus of text boxes, numbers and scroll bars.
    {"Undo", u"Anulează modificarea"},
    {"Redo", u"Refă modificarea"},
    {"Cut", u"Decupează"},
    {"Copy", u"Copiază"},
    {"Paste", u"Lipește"},
    {"Delete", u"Șterge"},
    {"Select All", u"Selectează tot"},
    {"Step up", u"Mărește"},
    {"Step down", u"Micșorează"},
    {"Scroll here", u"Derulează aici"},
    {"Top", u"Început"},
    {"Bottom", u"Sfârșit"},
    {"Left edge", u"Marginea stângă"},
    {"Right edge", u"Marginea dreaptă"},
    {"Page up", u"O pagină în sus"},
    {"Page down", u"O pagină în jos"},
    {"Page left", u"O pagină la stânga"},
    {"Page right", u"O pagină la dreapta"},
    {"Scroll up", u"Derulează în sus"},
    {"Scroll down", u"Derulează în jos"},
    {"Scroll left", u"Derulează la stânga"},
    {"Scroll right", u"Derulează la dreapta"},
    // Files.
    {"Look in:", u"Caută în:"},
    {"Save in:", u"Salvează în:"},
    {"Back", u"Înapoi"},
    {"Go back", u"Înapoi"},
    {"Forward", u"Înainte"},
    {"Go forward", u"Înainte"},
    {"Parent Directory", u"Folderul de deasupra"},
    {"Go to the parent directory", u"Folderul de deasupra"},
    {"Create New Folder", u"Folder nou"},
    {"Create a New Folder", u"Folder nou"},
    {"New Folder", u"Folder nou"},
    {"List View", u"Listă"},
    {"Change to list view mode", u"Listă"},
    {"Detail View", u"Detalii"},
    {"Change to detail view mode", u"Detalii"},
    {"Sidebar", u"Bară laterală"},
    {"List of places and bookmarks", u"Locuri"},
    {"Files", u"Fișiere"},
    {"Files of type:", u"Tip de fișiere:"},
    {"File name:", u"Nume fișier:"},
    {"Directory:", u"Folder:"},
    {"Directories", u"Foldere"},
    {"Choose", u"Alege"},
    {"Find Directory", u"Alege folderul"},
    {"All Files (*)", u"Toate fișierele (*)"},
    {"Save As", u"Salvează ca"},
    {"Show ", u"Arată "},
    {"Rename", u"Redenumește"},
    {"Remove", u"Elimină"},
    {"Show hidden files", u"Arată fișierele ascunse"},
    {"Recent Places", u"Locuri recente"},
    {"Computer", u"Calculator"},
    {"Drive", u"Unitate"},
    {"Folder", u"Folder"},
    {"Name", u"Nume"},
    {"Size", u"Mărime"},
    {"Type", u"Tip"},
    {"Date Modified", u"Data modificării"},
    {"%1 already exists.\nDo you want to replace it?", u"%1 există deja.\nÎl înlocuiți?"},
    {"%1\nFile not found.\nPlease verify the correct file name was given.", u"%1\nFișierul nu a fost găsit."},
    {"%1\nDirectory not found.\nPlease verify the correct directory name was given.", u"%1\nFolderul nu a fost găsit."},
    {"'%1' is write protected.\nDo you want to delete it anyway?", u"„%1” este protejat la scriere.\nÎl ștergeți?"},
    {"Are you sure you want to delete '%1'?", u"Ștergeți „%1”?"},
    {"Could not delete directory.", u"Folderul nu poate fi șters."},
    // Colours.
    {"Select Color", u"Alege culoarea"},
    {"Hue:", u"Nuanță:"},
    {"Sat:", u"Saturație:"},
    {"Val:", u"Luminozitate:"},
    {"Red:", u"Roșu:"},
    {"Green:", u"Verde:"},
    {"Blue:", u"Albastru:"},
    {"Alpha channel:", u"Opacitate:"},
    {"HTML:", u"HTML:"},
    {"Basic colors", u"Culori de bază"},
    {"Custom colors", u"Culori proprii"},
    {"Add to Custom Colors", u"Adaugă la culorile proprii"},
    {"Pick Screen Color", u"Ia o culoare de pe ecran"},
    {"Cursor at %1, %2\nPress ESC to cancel", u"Cursorul la %1, %2\nESC pentru a renunța"},
    // Printing.
    {"Print", u"Tipărește"},
    {"Printer", u"Imprimantă"},
    {"Name:", u"Nume:"},
    {"Properties", u"Proprietăți"},
    {"Location:", u"Loc:"},
    {"Preview", u"Previzualizare"},
    {"Type:", u"Tip:"},
    {"Output file:", u"Fișier:"},
    {"Print range", u"Ce se tipărește"},
    {"Print all", u"Tot"},
    {"Pages from", u"Paginile de la"},
    {"to", u"la"},
    {"Pages", u"Paginile"},
    {"Current Page", u"Pagina curentă"},
    {"Selection", u"Selecția"},
    {"Page Set:", u"Pagini:"},
    {"All Pages", u"Toate"},
    {"Odd Pages", u"Impare"},
    {"Even Pages", u"Pare"},
    {"Output Settings", u"Tipărire"},
    {"Copies:", u"Exemplare:"},
    {"Copies", u"Exemplare"},
    {"Collate", u"Grupează exemplarele"},
    {"Reverse", u"De la sfârșit"},
    {"Color Mode", u"Culori"},
    {"Color", u"Color"},
    {"Grayscale", u"Tonuri de gri"},
    {"Double Sided Printing", u"Tipărire pe ambele fețe"},
    {"Off", u"Nu"},
    {"Long side binding", u"Legare pe latura lungă"},
    {"Short side binding", u"Legare pe latura scurtă"},
    {"Options", u"Opțiuni"},
    {"Options >>", u"Opțiuni >>"},
    {"Options <<", u"Opțiuni <<"},
    {"Print to File (PDF)", u"Tipărire în fișier (PDF)"},
    {"Local file", u"Fișier local"},
    {"Write PDF file", u"Scrie un fișier PDF"},
    {"Printer Properties", u"Proprietățile imprimantei"},
    {"Page", u"Pagină"},
    {"Advanced", u"Avansat"},
    {"Paper", u"Hârtie"},
    {"Page size:", u"Format:"},
    {"Width:", u"Lățime:"},
    {"Height:", u"Înălțime:"},
    {"Paper source:", u"Sursa hârtiei:"},
    {"Orientation", u"Orientare"},
    {"Portrait", u"Verticală"},
    {"Landscape", u"Orizontală"},
    {"Reverse landscape", u"Orizontală inversă"},
    {"Reverse portrait", u"Verticală inversă"},
    {"Margins", u"Margini"},
    {"top margin", u"marginea de sus"},
    {"left margin", u"marginea stângă"},
    {"right margin", u"marginea dreaptă"},
    {"bottom margin", u"marginea de jos"},
    {"Page Layout", u"Așezare în pagină"},
    {"Page order:", u"Ordinea paginilor:"},
    {"Pages per sheet:", u"Pagini pe coală:"},
    {"Custom", u"Propriu"},
};

// Answers the translation requests that reach the installed translator by looking up the English
// source text alone; context, disambiguation and plural count are ignored. One English word
// therefore has the same Romanian text wherever it appears, and any text of the program that goes
// through Qt's translation with the same wording would match too. SeteazaLimbaTextelorQt makes the
// single instance and switches it through Romana.
class TTexteQt : public QTranslator {
public:
    using QTranslator::QTranslator;

    // Read at each translate call, so a change of language needs no other translator: the next
    // text that Qt asks for follows the new value.
    bool Romana = false;

    // A QTranslator without a loaded file counts as empty. This one answers from the table above
    // and never loads a file, so it has to say otherwise.
    bool isEmpty() const override { return false; }
    QString translate(const char*, const char* text, const char*, int) const override {
        // Built at the first request and only read afterwards. Initialisation of a local static is
        // thread-safe, which matters because translations may be asked for from several threads.
        static const QHash<QString, QString> texte = [] {
            QHash<QString, QString> t;
            // Keys are decoded as Latin-1 here but looked up as UTF-8 below, and the two agree
            // only for ASCII, so English texts in the table must stay ASCII. If a text were listed
            // twice, the later entry would replace the earlier one.
            for (const auto& [englez, roman] : Texte) t.insert(QLatin1String(englez), QString::fromUtf16(roman));
            return t;
        }();
        // Shortcut marks are removed before the lookup, so Cu&t finds Cut and gives Decupează; the
        // answer carries no shortcut mark. A text that isn't in the table yields a null string,
        // not merely an empty one, and null is what tells Qt to ask the next translator and
        // finally to use the English source. The same null is returned for every text while Romana
        // is false.
        return Romana ? texte.value(QString::fromUtf8(text).remove(u'&')) : QString();
    }
};

} // namespace

// Can be called again at each change of language: the first call installs the translator, later
// ones only change its flag. The application object owns it, so it lives until the application
// ends.
void SeteazaLimbaTextelorQt(const QString& limba) {
    // TTexteQt has no Q_OBJECT, so the meta-object can't tell it from another QTranslator under
    // the application. The object name is what singles it out and must match the one set below.
    auto* texte = qApp->findChild<TTexteQt*>(u"TexteQt"_s, Qt::FindDirectChildrenOnly);
    if (!texte) {
        texte = new TTexteQt(qApp);
        texte->setObjectName(u"TexteQt"_s);
        // Qt asks the translator installed last first, so this one is consulted before those
        // installed earlier.
        QCoreApplication::installTranslator(texte);
    }
    // The name goes through LocalaLimbii, which ignores case: română and Română both switch the
    // table on. A name that matches no locale comes back as English and switches it off.
    texte->Romana = LocalaLimbii(limba).language() == QLocale::Romanian;
}

// Compares the given name with what each locale calls its own language, ignoring case, and stops
// at the first match. The result is built from the language alone, so it has that language's
// default territory, whichever territory happened to match first. For Romanian, a match on the
// locale of Moldova still gives the plain Romanian locale.
QLocale LocalaLimbii(const QString& limba) {
    for (const QLocale& locala :
         QLocale::matchingLocales(QLocale::AnyLanguage, QLocale::AnyScript, QLocale::AnyCountry))
        if (locala.nativeLanguageName().compare(limba, Qt::CaseInsensitive) == 0) return QLocale(locala.language());
    // An unrecognised name is not an error: the caller still gets a locale with names of months
    // and days.
    return QLocale(QLocale::English);
}
