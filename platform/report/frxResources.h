// The texts of the report engine's forms and filters, by number or name. An unknown one is empty.
#pragma once

#include <QString>

QString frxResources(int number);
QString frxResources(const QString& name);
