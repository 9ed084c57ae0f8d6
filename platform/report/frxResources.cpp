// The table of the report engine's texts.
#include "platform/report/frxResources.h"

// Looks engine texts up in one fixed table keyed by strings; the numeric form only turns its
// number into decimal digits, so 8600 finds the entry "8600".
QString frxResources(int number) { return frxResources(QString::number(number)); }

QString frxResources(const QString& name) {
    // Built on the first call and kept until the program ends. Keys match exactly, case included:
    // "PNGexport" is found, "pngexport" is not.
    static const QHash<QString, QString> texts = {
        {u"1"_s, u"OK"_s},
        {u"2"_s, u"Cancel"_s},
        {u"3"_s, u"All"_s},
        {u"4"_s, u"Current page"_s},
        {u"5"_s, u"Pages:"_s},
        {u"7"_s, u" Page range  "_s},
        {u"9"_s, u"Enter page numbers and/or page ranges, separated by commas. For example, 1,3,5-12"_s},
        {u"8600"_s, u"Export to Images"_s},
        {u"8601"_s, u"Image settings"_s},
        {u"8603"_s, u"Resolution (dpi)"_s},
        {u"8604"_s, u"Separate files"_s},
        {u"8605"_s, u"Crop pages"_s},
        {u"PNGexport"_s, u"PNG image"_s},
        {u"PNGexportFilter"_s, u"PNG image (*.png)"_s}};
    return texts.value(name);
}
