#include "APPS/Morvel/strokes/tools/WallMacro.h"

#include "COMMON/CAD/exchange/UstnDumpWriter.h"

using cad::Basic;

namespace morvel {
namespace {

// A face of the wall is six numbers: 0 for a segment and its two ends; or 1 for an arc, its centre, radius,
// start and sweep. A line is a point and a direction, so that upright ones need no care of their own.
constexpr cad::code::Literal kGeometry(R"bas(
Function Odleglosc (x1 As Double, y1 As Double, x2 As Double, y2 As Double) As Double
  Odleglosc = Sqr((x2 - x1) * (x2 - x1) + (y2 - y1) * (y2 - y1))
End Function

Function NaLuku (f() As Double, x As Double, y As Double) As Integer
  Dim middle As Double
  middle = f(4) + f(5) / 2
  NaLuku = 0
  If ((x - f(1)) * Cos(middle) + (y - f(2)) * Sin(middle)) / f(3) >= Cos(f(5) / 2) - 0.000000001 Then
    NaLuku = 1
  End If
End Function

Function PunktWspolny (f() As Double, p As MbePoint, dx As Double, dy As Double, q As MbePoint) As Integer
  Dim d As Double, t As Double, b As Double
  PunktWspolny = 0
  q.z = p.z
  If f(0) = 0 Then
    d = dy * (f(3) - f(1)) - dx * (f(4) - f(2))
    If Abs(d) < 0.000000001 Then
      Exit Function
    End If
    t = (dy * (p.x - f(1)) - dx * (p.y - f(2))) / d
    q.x = f(1) + t * (f(3) - f(1))
    q.y = f(2) + t * (f(4) - f(2))
    If t >= 0 And t <= 1 Then
      PunktWspolny = 1
    End If
    Exit Function
  End If
  b = dx * (f(1) - p.x) + dy * (f(2) - p.y)
  d = b * b - (f(1) - p.x) * (f(1) - p.x) - (f(2) - p.y) * (f(2) - p.y) + f(3) * f(3)
  If d < 0 Then
    Exit Function
  End If
  d = Sqr(d)
  If b < 0 Then
    d = -d
  End If
  q.x = p.x + (b - d) * dx
  q.y = p.y + (b - d) * dy
  PunktWspolny = NaLuku(f, q.x, q.y)
End Function

Function ZnajdzOdcinek (elem As MbeElement, p As MbePoint, f() As Double) As Integer
  Dim v() As MbePoint, centre As MbePoint
  Dim i As Integer, stat As Integer
  Dim best As Double, size As Double, t As Double, d As Double, dx As Double, dy As Double
  Dim turn(1 To 3, 1 To 3) As Double
  ZnajdzOdcinek = 0
  If elem.type = MBE_Arc Then
    stat = elem.getOrigin(centre)
    stat = elem.getRotation(turn)
    f(0) = 1
    f(1) = centre.x
    f(2) = centre.y
    f(3) = elem.primaryAxis
    f(4) = elem.startAngle - Atn2(turn(1, 1), turn(1, 2))
    f(5) = elem.sweepAngle
    ZnajdzOdcinek = 1
    Exit Function
  End If
  If elem.type <> MBE_Line And elem.type <> MBE_LineString And elem.type <> MBE_Shape Then
    Exit Function
  End If
  stat = elem.getPoints(v)
  best = 50
  For i = LBound(v) To UBound(v) - 1
    dx = v(i + 1).x - v(i).x
    dy = v(i + 1).y - v(i).y
    size = dx * dx + dy * dy
    If size > 0 Then
      t = ((p.x - v(i).x) * dx + (p.y - v(i).y) * dy) / size
      d = Abs((p.x - v(i).x) * dy - (p.y - v(i).y) * dx) / Sqr(size)
      If t >= 0 And t <= 1 And d <= best Then
        best = d
        f(0) = 0
        f(1) = v(i).x
        f(2) = v(i).y
        f(3) = v(i + 1).x
        f(4) = v(i + 1).y
        f(5) = 0
        ZnajdzOdcinek = 1
      End If
    End If
  Next i
End Function

Function Kreska (a() As Double, b() As Double, foot As MbePoint, dx As Double, dy As Double, e As Double, _
                 p As MbePoint, q As MbePoint) As Integer
  Dim through As MbePoint
  through.x = foot.x - e * dy
  through.y = foot.y + e * dx
  through.z = foot.z
  Kreska = PunktWspolny(a, through, dx, dy, p) * PunktWspolny(b, through, dx, dy, q)
  If Odleglosc(p.x, p.y, q.x, q.y) < 0.0001 Then
    Kreska = 0
  End If
End Function
)bas");

// Questions are answered by 1 a click, 2 reset, 3 undo, 4 escape, 5 another command, which is left in `keyin`.
constexpr cad::code::Literal kQuestions(R"bas(
Function Pytanie (prompt As String, p As MbePoint, keyin As String) As Integer
  Dim stat As Integer, view As Integer
  Do
    MbeWritePrompt prompt
    MbeGetInput MBE_DataPointInput, MBE_ResetInput, MBE_CommandInput
    If MbeState.inputType = MBE_DataPointInput Then
      stat = MbeState.getInputDataPoint(p, view)
      Pytanie = 1
      Exit Function
    ElseIf MbeState.inputType = MBE_ResetInput Then
      Pytanie = 2
      Exit Function
    End If
    stat = MbeState.getInputCommand(keyin)
    If UCase$(Left$(keyin, 5)) <> "MACRO" Then
      Exit Do
    End If
  Loop
  Pytanie = 5
  If UCase$(Left$(keyin, 4)) = "UNDO" Then
    Pytanie = 3
  ElseIf keyin = "" Or UCase$(keyin) = "NULL" Then
    Pytanie = 4
  End If
End Function

Function WskazLinie (prompt As String, p As MbePoint, f() As Double, keyin As String) As Integer
  Dim elem As New MbeElement
  Dim answer As Integer
  Do
    MbeStartLocate 0, 0, 0, FALSE
    answer = Pytanie(prompt, p, keyin)
    WskazLinie = answer
    If answer <> 1 Then
      Exit Function
    End If
    MbeSendLastInput
    If elem.fromLocate() < 0 Then
      MbeWriteError "Nie znaleziono elementu"
    ElseIf elem.type = MBE_CellHeader Or MbeState.locateHeaderFilePos <> MbeState.locateComponentFilePos Then
      Beep
    ElseIf ZnajdzOdcinek(elem, p, f) = 1 Then
      Exit Function
    Else
      MbeWriteError "Nie znaleziono elementu"
    End If
  Loop
End Function
)bas");

constexpr cad::code::Literal kDrawing(R"bas(
Sub Kresl (p As MbePoint, q As MbePoint)
  Dim elem As New MbeElement
  Dim filePos As Long
  filePos = MbeDgnInfo.endOfFile
  MbeSendCommand "PLACE LINE"
  MbeSendDataPoint p, 1%
  MbeSendDataPoint q, 1%
  MbeSendReset
  If elem.fromFile(filePos) >= 0 Then
    elem.display MBE_Hilite
  End If
End Sub

Function Para (a() As Double, b() As Double, pick As MbePoint, spacing As Double, keyin As String) As Integer
  Dim foot As MbePoint, far As MbePoint, p1 As MbePoint, q1 As MbePoint, p2 As MbePoint, q2 As MbePoint
  Dim nx As Double, ny As Double, dx As Double, dy As Double, size As Double, e As Double
  Dim side As Integer, failures As Integer, answer As Integer
  If a(0) = 0 Then
    nx = a(2) - a(4)
    ny = a(3) - a(1)
  Else
    nx = pick.x - a(1)
    ny = pick.y - a(2)
  End If
  size = Sqr(nx * nx + ny * ny)
  nx = nx / size
  ny = ny / size
  If PunktWspolny(a, pick, nx, ny, foot) * PunktWspolny(b, pick, nx, ny, far) = 0 Then
    failures = 4
  End If
  e = 0.71 * spacing / 2
  If Odleglosc(foot.x, foot.y, far.x, far.y) <= spacing / 2 Then
    e = e / 2
  End If
  side = 1
  Do While failures <= 3
    dx = (nx + side * ny) / Sqr(2)
    dy = (ny - side * nx) / Sqr(2)
    If Kreska(a, b, foot, dx, dy, e, p1, q1) * Kreska(a, b, foot, dx, dy, -e, p2, q2) = 0 Then
      failures = failures + 1
    Else
      failures = 0
      MbeSendCommand "MARK"
      Kresl p1, q1
      Kresl p2, q2
      answer = Pytanie("Potwierdź,   Reset - w drugą stronę,   Esc - odwołaj & wyjście,    UNDO - ponów wskazania", _
                       far, keyin)
      If answer <> 1 Then
        MbeSendCommand "UNDO MARK"
      End If
      If answer <> 2 Then
        Para = answer
        Exit Function
      End If
    End If
    side = -side
  Loop
  MbeWriteError "Nie można narysować kresek."
  Para = 3
End Function

Function DrugaLinia (a() As Double, b() As Double, keyin As String) As Integer
  Dim p As MbePoint
  Dim answer As Integer
  Do
    answer = WskazLinie("Wskaż drugą linię,   Esc - wyjście,    Reset/UNDO - wskaż ponownie", p, b, keyin)
    If answer <> 1 Or a(1) <> b(1) Or a(2) <> b(2) Or a(3) <> b(3) Or a(4) <> b(4) Then
      DrugaLinia = answer
      Exit Function
    End If
    Beep
  Loop
End Function
)bas");

}  // namespace

Basic RetainingWallMacro(double spacing) {
    return Basic(R"bas({}{}{}{}
Sub Main
  Dim a(5) As Double, b(5) As Double
  Dim pick As MbePoint
  Dim kept As Integer, answer As Integer
  Dim prompt As String, keyin As String
  MbeSendCommand "NOECHO"
  Do
    prompt = "Wskaż pierwszą linię,   Esc/Reset - wyjście"
    If kept > 0 Then
      prompt = "Wskaż pierwszą linię,   Esc/Reset - wyjście,    UNDO - cofnij poprzednie"
    End If
    answer = WskazLinie(prompt, pick, a, keyin)
    If answer = 2 Then
      Exit Do
    ElseIf answer = 3 And kept > 0 Then
      MbeSendCommand "UNDO MARK"
      kept = kept - 1
    ElseIf answer = 1 Then
      answer = DrugaLinia(a, b, keyin)
      If answer = 1 Then
        answer = Para(a, b, pick, {6}, keyin)
      End If
      If answer = 1 Then
        kept = kept + 1
      End If
    End If
    If answer >= 4 Then
      Exit Do
    End If
  Loop
  MbeSendCommand "ECHO"
  MbeWritePrompt ""
  If answer = 5 Then
    MbeSendCommand keyin
  Else
    MbeStartDefaultCommand
  End If
End Sub)bas",
                 cad::Atn2Function(), Basic(kGeometry), Basic(kQuestions), Basic(kDrawing), spacing);
}

}  // namespace morvel
