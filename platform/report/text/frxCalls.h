// Rewrites the calls of functions that cannot be ordinary ones, since their arguments are evaluated later or not at all.
#pragma once

#include <QStringList>
#include <functional>

// Replaces each call of one of the functions (named in lower case) in a script or expression by what "replacement"
// answers for its name and its arguments' texts; an empty answer leaves the call. The lines keep their numbers.
QString frxReplaceCalls(const QString& text, const QStringList& functions,
                        const std::function<QString(const QString& name, const QStringList& arguments)>& replacement);
