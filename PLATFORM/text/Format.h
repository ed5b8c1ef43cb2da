#pragma once
#include <QString>
#include <initializer_list>
#include <variant>
#include <vector>

namespace platform {

// How numbers look in a text: on screen with the separator of the options, in files with the one their format asks.
struct NumberStyle {
    QChar separator = u'.';
};

using FormatArg = std::variant<qint64, double, QString>;

// %s %d %f and %% with "-", width and precision ("%-16.16s", "%0.2f", "%2.2d", "%*s"). A precision cuts texts and
// pads integers with zeros. Formats may come from files: one that does not fit its arguments is an error
// (std::invalid_argument), never a read past them.
QString Format(QStringView format, std::initializer_list<FormatArg> args, NumberStyle style = {});
QString Format(QStringView format, const std::vector<FormatArg>& args, NumberStyle style = {});

}  // namespace platform
