// The encodings of values in order documents.
#include "design/orders/files/NodXml.h"

#include "KSComponents/text/Conversii.h"
#include "KSComponents/text/ListeTexte.h"
#include "KSComponents/text/Texte.h"
#include "design/orders/files/CitireComanda.h"

namespace {

QString NumeNumar(int index) { return u'_' + QString::number(index); }

} // namespace

void TScriereXml::Camp(const QString& nume, int v, int) { Camp(nume, v == 0 ? u"0"_s : IntInText(v)); }
void TScriereXml::Camp(const QString& nume, bool v, bool) { Camp(nume, BoolInText(v)); }
void TScriereXml::Camp(const QString& nume, double v, double) { Camp(nume, v == 0 ? u"0"_s : FloatInTextPunct(v)); }
void TScriereXml::Camp(const QString& nume, QChar v) { Camp(nume, CharInText(v)); }
void TScriereXml::Camp(const QString& nume, TDateTime v) { Camp(nume, DataOraInText(v)); }
void TScriereXml::Camp(const QString& nume, const QVariant& v) { Camp(nume, VariantFloatInText(v)); }
void TScriereXml::Camp(const QString& nume, const TStringList& v) { Camp(nume, v.Text()); }

void TScriereXml::Randuri(const QString& nume, const TStringList& v) {
    Camp(nume, ListaStringuriInRanduri(v.ToQStringList()));
}

void TScriereXml::Numere(const QString& nume, const std::vector<double>& v) {
    TScriereXml lista = Copil(nume);
    lista.Camp(u"Length"_s, int(v.size()));
    for (int i = 0; i < int(v.size()); ++i) lista.Camp(NumeNumar(i), v[i]);
}

const QString* TCitireXml::Cauta(const QString& nume) const {
    if (!FNod) return nullptr;
    const bool esteUrmatorul = FUrmatorul < FNod->AttributesCount() && FNod->AttributeName(FUrmatorul) == nume;
    const int loc = esteUrmatorul ? FUrmatorul : FNod->LocAtribut(nume);
    if (loc < 0) return nullptr;
    FUrmatorul = loc + 1;
    return &FNod->AttributeValue(loc);
}

QString TCitireXml::Text(const QString& nume) const {
    const QString* text = Cauta(nume);
    return text ? *text : QString();
}

int TCitireXml::Intreg(const QString& nume, int implicit) const {
    const QString* text = Cauta(nume);
    return text ? TextInIntDef(*text, implicit) : implicit;
}

bool TCitireXml::Logic(const QString& nume, bool implicit) const {
    const QString* text = Cauta(nume);
    return text ? TextInBool(*text, implicit) : implicit;
}

double TCitireXml::Real(const QString& nume, double implicit) const {
    const QString* text = Cauta(nume);
    if (!text) return implicit;
    return *text == u'0' ? 0 : TextInFloatNAN(*text, implicit);
}

void TCitireXml::Camp(const QString& nume, QChar& v) const { v = PrimulCaracter(Text(nume)); }

void TCitireXml::Camp(const QString& nume, TDateTime& v) const {
    try {
        v = TextInDataOra(Text(nume));
    } catch (const EConvertError&) {
        v = {};
    }
}

void TCitireXml::Camp(const QString& nume, QVariant& v) const { v = TextInVariantFloat(Text(nume)); }

void TCitireXml::Camp(const QString& nume, TStringList& v) const {
    const QString text = Text(nume);
    if (!text.isEmpty() || !v.IsEmpty()) v.SetText(text);
}

void TCitireXml::CodElement(const QString& nume, int& v) const { v = CodElementValid(Intreg(nume)); }

void TCitireXml::Randuri(const QString& nume, TStringList& v) const {
    v.Clear();
    v.AddStrings(RanduriInListaStringuri(Text(nume)));
}

void TCitireXml::Numere(const QString& nume, std::vector<double>& v) const {
    const TCitireXml lista = Copil(nume);
    v.resize(lista.NumarAtribute(TextInIntreg(lista.Text(u"Length"_s)).value_or(0)));
    for (int i = 0; i < int(v.size()); ++i) v[i] = lista.Real(NumeNumar(i));
}

TCitireXml TCitireXml::Copil(const QString& nume) const {
    const TCitireXml copil = CopilOptional(nume);
    if (!copil) FisierDeteriorat(u"lipsește elementul \"%1\""_s.arg(nume));
    return copil;
}

int TCitireXml::NumarCopii(const QString& numar) const {
    const int n = Intreg(numar);
    if (n < 0 || (n > 0 && n > FNod->NodesCount()))
        FisierDeteriorat(u"lista \"%1\" nu are %2 elemente"_s.arg(FNod->Name()).arg(n));
    return n;
}

int TCitireXml::NumarAtribute(int numar) const {
    if (numar < 0 || numar > FNod->AttributesCount())
        FisierDeteriorat(u"lista \"%1\" nu are %2 valori"_s.arg(FNod->Name()).arg(numar));
    return numar;
}

std::vector<TCitireXml> TCitireXml::Elemente() const {
    std::vector<TCitireXml> elemente;
    for (int i = 0, n = NumarCopii(); i < n; ++i) elemente.push_back(Copil(FNod->Name() + NumeNumar(i)));
    return elemente;
}
