#include "COMMON/CAD/exchange/ReadElements.h"
#include "COMMON/CAD/exchange/UstnDumpWriter.h"

namespace cad {
namespace {

constexpr const char* kTypeNames[] = {"CellLibraryHdr",
                                      "CellHeader",
                                      "Line",
                                      "LineString",
                                      "Shape",
                                      "TextNode",
                                      "Curve",
                                      "ComplexString",
                                      "Conic",
                                      "ComplexShape",
                                      "Ellipse",
                                      "Arc",
                                      "Text",
                                      "Surface",
                                      "Solid",
                                      "BSplinePole",
                                      "PointString",
                                      "Cone",
                                      "BSplineSurface",
                                      "BSplineBoundary",
                                      "BSplineKnot",
                                      "BSplineCurve",
                                      "BSplineWeight",
                                      "Dimension",
                                      "SharedCellDefinition",
                                      "SharedCell",
                                      "MultiLine",
                                      "Tag",
                                      "RasterHeader",
                                      "RasterComponent",
                                      "TableEntry",
                                      "TableHeader",
                                      "ViewGroup",
                                      "View",
                                      "LevelMask",
                                      "Reference",
                                      "MatrixHeader",
                                      "MatrixIntData",
                                      "MatrixDoubleData",
                                      "MeshHeader",
                                      "RefOverride"};

Basic TypeFunctions() {
    Basic code("Function ElemTypeName$(elemType as Integer)\nElemTypeName$ = \"?\"\n");
    for (const QString name : kTypeNames) {
        Basic constant;
        constant.text = u"MBE_"_qs + name;
        code.Add("If elemType = {} Then ElemTypeName$ = {}\n", constant, name);
    }
    return code.Add(R"(End Function

Function isCell(elemType as Integer) as Integer
isCell = 0
If elemType = MBE_CellLibraryHdr Or elemType = MBE_CellHeader Then isCell = 1
If elemType = MBE_SharedCellDefinition Or elemType = MBE_SharedCell Then isCell = 1
End Function
)");
}

// OneLine$(s) is to a macro what ToOneByteLine() is to us: a line end in a text would shift all keys after it.
Basic OneLineFunction() {
    return Basic(R"(
Function Replaced$(s as String, what as String, by as String)
Dim done as String
Dim rest as String
Dim at as Long
rest = s
at = InStr(rest, what)
Do While at > 0
  done = done + Left$(rest, at - 1) + by
  rest = Mid$(rest, at + Len(what))
  at = InStr(rest, what)
Loop
Replaced$ = done + rest
End Function

Function OneLine$(s as String)
OneLine$ = Replaced$(Replaced$(Replaced$(s, "\U+", "\U+005CU+"), Chr$(13), "\U+000D"), Chr$(10), "\U+000A")
End Function
)");
}

// A key and its value are printed by one statement, so that a value that can't be had takes its key along. One member
// that the host doesn't know would stop the whole macro, so it asks for nothing that the reader leaves.
Basic Printers() {
    return Basic(R"(
Sub ShowRotation(elem as MbeElement)
Dim m(3,3) as Double
Dim i as Integer
If elem.getRotation(m) = MBE_Success Then
  Print #1, "RotationMatrix"
  For i = 1 To 3
    Print #1, m(i,1); vbcr; m(i,2); vbcr; m(i,3)
  Next i
  Print #1, "Rotation"; vbcr; Atn2(m(1,1), m(1,2))
End If
End Sub

Sub ShowAxes(elem as MbeElement)
On Error Resume Next
Print #1, "PrimaryAxis"; vbcr; elem.primaryAxis
Print #1, "SecondaryAxis"; vbcr; elem.secondaryAxis
End Sub

Sub ShowCell(elem as MbeElement)
On Error Resume Next
Print #1, "CellName"; vbcr; elem.cellName
Call ShowRotation(elem)
Call ShowAxes(elem)
End Sub

Sub ShowPoints(elem as MbeElement)
Dim p as MbePoint
Dim points() as MbePoint
Dim i as Long
Dim t as Integer
Dim key as String
On Error Resume Next
t = elem.type
If elem.getOrigin(p) = MBE_Success Then Print #1, "Origin"; vbcr; p.x; vbcr; p.y; vbcr; p.z
If elem.getPoints(points) = MBE_Success Then
  For i = LBound(points) To UBound(points)
    key = "Vertex"
    If t = MBE_Line Then key = "EndPoint"
    If t = MBE_Line And i = LBound(points) Then key = "StartPoint"
    Print #1, key; vbcr; points(i).x; vbcr; points(i).y; vbcr; points(i).z
  Next i
End If
End Sub

Sub ShowText(elem as MbeElement)
Dim s as String
On Error Resume Next
Print #1, "ChWidth"; vbcr; elem.charWidth; vbcr; "ChHeight"; vbcr; elem.charHeight
Print #1, "Justification"; vbcr; elem.justification
If elem.getString(s) = MBE_Success Then
  Print #1, "String"; vbcr; OneLine$(s)
  Call ShowRotation(elem)
End If
End Sub
)");
}

// Only V8 has names of levels. Among the parts of a complex element, nextElement leads on only from a header.
Basic ElementPrinter() {
    const Basic level = Bridge().CadType == kCadUstn8 ? Basic("elem.levelName") : Basic("\"\"");
    return Basic(R"(
Sub ShowElemInfo(elem as MbeElement)
Dim t as Integer
On Error Resume Next
t = elem.type
Print #1, "Type"; vbcr; t; vbcr; "TypeName"; vbcr; ElemTypeName$(t); vbcr; "Props"; vbcr; elem.properties
Print #1, "FilePos"; vbcr; elem.componentFilePos
Print #1, "LevelName"; vbcr; {}
Print #1, "Color"; vbcr; elem.color
Print #1, "Wt"; vbcr; elem.weight
Print #1, "Style"; vbcr; elem.style
If isCell(t) = 1 Then Call ShowCell(elem)
Call ShowPoints(elem)
If t = MBE_Text Then Call ShowText(elem)
If t = MBE_Arc Or t = MBE_Ellipse Then Call ShowAxes(elem)
If t = MBE_Arc Then Print #1, "StartAngle"; vbcr; elem.startAngle; vbcr; "SweepAngle"; vbcr; elem.sweepAngle
If t = MBE_Arc Or t = MBE_Ellipse Then Call ShowRotation(elem)
End Sub

Sub ProcessElement(nestLevel as Integer, inElem as MbeElement)
Dim status as Integer
Do
  Print #1, "StartElement"; vbcr; nestLevel
  Call ShowElemInfo(inElem)
  If inElem.isHeader <> 0 Then
    If inElem.nextComponent() = MBE_Success Then Call ProcessElement(nestLevel + 1, inElem)
    status = inElem.nextElement()
  Else
    status = inElem.nextComponent()
  End If
  Print #1, "EndElement"; vbcr; nestLevel
Loop While status = MBE_Success
End Sub
)",
                 level);
}

Basic AllElements(int referenceFile) {
    return Basic(R"(filePos = elem.fromFile(0, {})
Do While filePos >= 0
  Call ProcessElement(0, elem)
  filePos = elem.fromFile(filePos + elem.fileSize, {})
Loop
)",
                 referenceFile, referenceFile);
}

Basic SelectedElements() {
    return Basic(R"(status = elemSet.fromSelectionSet(1)
If status = MBE_Success Then
  MbeWriteStatus "Czytanie zaznaczonych elementów..."
Else
  status = elemSet.fromFence()
  If status = MBE_Success Then
    MbeWriteStatus "Czytanie zawartości ogrodzenia..."
  Else
    MbeWritePrompt "Nie zaznaczono żadnych elementów i nie zdefiniowano ogrodzenia"
  End If
End If
If status = MBE_Success Then status = elemSet.getFirst(member)
Do While status = MBE_Success
  If elem.fromFile(member.filePos, member.fileNum) >= 0 Then Call ProcessElement(0, elem)
  status = elemSet.getNext(member)
Loop
)");
}

Basic Walk(const DumpRequest& request) {
    switch (request.mode) {
        case kReadSelected:
            return SelectedElements();
        case kReadByHandle:
            return Basic("If elem.fromFile({}, {}) = {} Then Call ProcessElement(0, elem)\n", request.filePos,
                         request.referenceFile, request.filePos);
        default:
            return AllElements(request.referenceFile);
    }
}

}  // namespace

Basic Atn2Function() {
    return Basic(R"(
Function Atn2(x as Double, y as Double) as Double
If x = 0 Then
  Atn2 = Sgn(y) * 1.5707963267949
ElseIf x > 0 Then
  Atn2 = Atn(y / x)
ElseIf y = 0 Then
  Atn2 = 3.14159265358979
Else
  Atn2 = Atn(y / x) + 3.14159265358979 * Sgn(y)
End If
End Function
)");
}

Basic UstnDumpMacro(const DumpRequest& request) {
    return Basic(R"(Option Base 1
Dim vbcr as String
{}{}{}{}{}
Sub main
Dim elem as New MbeElement
Dim elemSet as New MbeElementSet
Dim filePos as Long
Dim status as Integer
Dim member as MbeSetMember
vbcr = Chr$(13) + Chr$(10)
Open {} For Output As #1
{}Close #1
End Sub
)",
                 TypeFunctions(), Atn2Function(), OneLineFunction(), Printers(), ElementPrinter(), request.dumpFile,
                 Walk(request));
}

}  // namespace cad
