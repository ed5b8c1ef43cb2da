#pragma once
#include <QString>

namespace cad {

// The point of its box by which a text stands, and the name that each host gives it.
struct TextAlignment {
    int Code;                   // of the model, and AutoCAD's own
    QStringView Letters;        // horizontal place first: "LT"
    QStringView PolishLetters;  // "LG"
    QStringView VerticalFirst;  // "TL", as AutoCAD's commands want it
    int UstnJustification;
    int UstnParagraph;                                            // MicroStation's other code for it, -1 for none
    QStringView UstnName;                                         // "lefttop", in key-ins
    int HorizontalAlignment, VerticalAlignment, AttachmentPoint;  // of AutoCAD's text objects
};

// Null for a code that is none of the twelve.
const TextAlignment* FindTextAlignment(int code);

constexpr int kUnknownAlignment = 255;

QString AlignmentToCode(int alignment);
QString AlignmentToPolishCode(int alignment);
QString AlignmentToVerticalFirstCode(int alignment);
int AlignmentToUstnJustification(int alignment);
int UstnJustificationToAlignment(int justification);

// Letters of either language or a MicroStation justification, to the letter; else kUnknownAlignment.
int AlignmentFromText(const QString& text);

}  // namespace cad
