// The named routines on datasets of any origin: fields that may be missing, edits, rows copied between tables of different
// structure. Catalogue tables differ from one installation to the next, so a missing column is no error for the readers.
#pragma once

#include "platform/base/NameValue.h"
#include "platform/data/DataSet.h"

#include <functional>
#include <optional>

class TClientDataSet;
class TStringList;

using TPerechi = std::vector<TNVNameValuePair>;

// ---- Reading by name; without a current row every field is Null ----

// The default for a missing field. Null gives the empty text and false; in the two number readers Null and an empty text
// give the default too, a text that is no number raises EConvertError.
QString CitesteCampText(const TDataSet& ds, const QString& camp, const QString& implicit = {});
int CitesteCampInt(const TDataSet& ds, const QString& camp, int implicit);
double CitesteCampFloat(const TDataSet& ds, const QString& camp, double implicit);
bool CitesteCampBool(const TDataSet& ds, const QString& camp,
                     bool implicit); // a field that is no Boolean: its text is not empty

// EDatabaseError for a missing field; Null gives the empty text, 0 and false.
QString ValoareCampText(const TDataSet& ds, const QString& camp);
int ValoareCampInt(const TDataSet& ds, const QString& camp);
bool ValoareCampBool(const TDataSet& ds, const QString& camp); // as CitesteCampBool

bool CampGolSauEgal(const TDataSet& ds, const QString& camp, const QString& text); // also true for a missing field

// ---- Writing and posting ----

void ScrieCampText(TDataSet& ds, const QString& camp, const QString& text); // the field must exist, an edit must run
void AsiguraModEditare(TDataSet& ds); // an open dataset in browse state goes into edit
void IncheieEditarea(TDataSet& ds);   // as a move does: posts a modified row, drops an unmodified one
// Posts a running edit. A failure is raised again with the table's file in front and a translated "Key violation.".
void PostDacaEditare(TDataSet& ds);

// ---- Rows ----
// "By name": every field that both sides have, without the calculated ones. A value that the target cannot take raises; the
// unfinished row is cancelled then, those copied before stay.

// Appends and posts the source's current row by name, with the pairs written over it. Source and target may share rows.
void AdaugaInregistrareaCurenta(TDataSet& destinatie, TDataSet& sursa, const TPerechi& valori = {});
// Writes the pairs into the current row and posts it, then appends a row with the values it had before and leaves that one in
// insert state: the caller changes it, and the next post or move saves it.
void DuplicaInregistrarea(TDataSet& ds, const TPerechi& valori = {});
// Replaces the target's rows by those of the source's view, by name.
void InlocuiesteInregistrarileCDS(TClientDataSet& destinatie, TDataSet& sursa);

TFieldDefs Structura(const TDataSet& ds); // name, type and size of every field that is not calculated
void CopiazaDefinitiiCampuri(TFieldDefs& destinatie, const TFieldDefs& sursa); // behind those that are there
// The target gets the source's fields (name, type, size) and the rows of its view. Its order, filter and named indexes stay as
// far as their fields exist.
void CopiazaStructuraSiDate(TClientDataSet& destinatie, TDataSet& sursa);
// The target gets structure and all rows of the source, whatever its filter, as merged rows. It keeps its order, filter and log
// switch; one that was closed ends with logging on.
void CopiazaDateCDS(TClientDataSet& destinatie, TClientDataSet& sursa);

// Adds the field's distinct values, in the dataset's order, from the rows of its view that pass the filter as well.
void UmpleListaValoriCamp(TStringList& lista, TDataSet& ds, const QString& camp,
                          const std::function<QString(const QString&)>& traduce = {}, const QString& filtru = {});

// Brings filter, order and (unless told otherwise) row of a dataset back at the end of a block, also after an error. Controls
// are silent meanwhile. A dataset that was closed in the block stays as it is.
class TPastreazaVedere {
public:
    explicit TPastreazaVedere(TDataSet& ds, bool siRandul = true);
    ~TPastreazaVedere();
    TPastreazaVedere(const TPastreazaVedere&) = delete;
    TPastreazaVedere& operator=(const TPastreazaVedere&) = delete;

private:
    void Restaureaza();

    TDataSet& FDataSet;
    TControlsLock FControale;
    bool FSiRandul;
    QString FFiltru;
    bool FFiltrat;
    QString FOrdine; // field names
    QString FIndex;  // name of an index of a table in memory
    TBookmark FRand;
};

// ---- Tables inside blobs ----

// Value of a two-way table: the first row holds the column keys in C1, C2 …, the other rows a row key in H and the values.
// Linear between the neighbours; nothing for an empty blob, a key outside (by more than 0.001) or a Null among the values used.
std::optional<double> InterpolareBiliniaraTabel(const TField& camp, double y, double x);

// One pair per row of a table with name ("Nume"), type ("Tip": see TextCuTipInVariant) and value ("Valoare"); without these
// names the columns count by place. An empty blob gives none.
TPerechi PerechiNumeValoareDinBlob(const TField& camp);
