#include "COMMON/CAD/maptools/MapCropping.h"

#include "COMMON/CAD/bridge/AttributeTexts.h"
#include "COMMON/CAD/bridge/Waiting.h"

// AutoLISP binds its variables dynamically: the helpers see those that the command declares.
namespace cad {
namespace {

constexpr struct {
    const char *key, *polish;
} kTexts[] = {
    {"msgOutside", "na zewnątrz"},
    {"msgInside", "wewnątrz"},
    {"msgYes", "Tak"},
    {"msgNo", "Nie"},
    {"msgdwgcttr1", "Wskaż okrąg, polilinię zamkniętą, elipsę lub spline jako krawędź przycinania"},
    {"msgdwgcttr2", "Nieprawidłowe wskazanie."},
    {"msgdwgcttr3", "Wskazany obiekt przecina sam siebie, spróbuj ponownie."},
    {"msgdwgcttr4", "Wskazany obiekt nie jest zamknięty, spróbuj ponownie"},
    {"msgdwgcttr5", "Wybrano splajn polilinii. Spróbuj ponownie."},
    {"msgdwgcttr6", "Wskaż punkt aby określić z której stony przyciąć"},
    {"msgdwgcttr7", "Wystąpił problem z wybranym obiektem. Spróbuj innego. Przerywam działanie..."},
    {"msgdwgcttr8", "Skasować obiekty"},
    {"msgdwgcttr9", "Skonwertować solid hatch na linie?"},
};

Lisp Texts() {
    Lisp texts("(defun nvcc:text (key) (cdr (assoc key '(");
    for (const auto& [key, polish] : kTexts) texts.Add("({} . {})\n", QString(key), BridgeMessage(key, polish));
    return texts.Add("))))\n");
}

constexpr char kHelpers[] = R"lisp(
(defun nvcc:object (e) (vlax-ename->vla-object e))
(defun nvcc:group (code e) (cdr (assoc code (entget e))))
(defun nvcc:is (kinds e) (and (entget e) (wcmatch (nvcc:group 0 e) kinds)))
(defun nvcc:try (fn args / result)
  (setq result (vl-catch-all-apply fn args))
  (if (not (vl-catch-all-error-p result)) result))
(defun nvcc:say (text) (princ (strcat "\n" text)) nil)
(defun nvcc:ask (question / yes no)
  (setq yes (nvcc:text "msgYes") no (nvcc:text "msgNo"))
  (initget (strcat yes " " no))
  (= yes (getkword (strcat "\n" question " [" yes "/" no "] <" (substr no 1 1) ">: "))))
(defun nvcc:list (ss / i found)
  (setq i 0)
  (if ss (repeat (sslength ss) (setq found (cons (ssname ss i) found) i (1+ i))))
  found)
(defun nvcc:last (/ e)
  (setq e (entlast))
  (while (entnext e) (setq e (entnext e)))
  e)
(defun nvcc:after (e / found)
  (while (setq e (entnext e))
    (if (not (nvcc:is "VERTEX,SEQEND,ATTRIB" e)) (setq found (cons e found))))
  found)
(defun nvcc:hide (e)
  (vla-put-Visible (nvcc:object e) :vlax-false)
  (setq cc_hidden (cons e cc_hidden)))
(defun nvcc:box (e / low high)
  (nvcc:try 'vla-GetBoundingBox (list (nvcc:object e) 'low 'high))
  (if low (list (vlax-safearray->list low) (vlax-safearray->list high))))
(defun nvcc:middle (p q) (mapcar '(lambda (a b) (/ (+ a b) 2.0)) p q))
(defun nvcc:crossings (a b / numbers points)
  (setq numbers (nvcc:try 'vlax-invoke (list (nvcc:object a) 'IntersectWith (nvcc:object b) 0)))
  (while numbers
    (setq points (cons (list (car numbers) (cadr numbers) (caddr numbers)) points) numbers (cdddr numbers)))
  points)
)lisp";

constexpr char kSession[] = R"lisp(
(defun nvcc:begin ()
  (sssetfirst nil nil)
  (vla-StartUndoMark cc_doc)
  (vlax-for layer (vla-get-Layers cc_doc)
    (if (and (= (vla-get-Lock layer) :vlax-true) (not (wcmatch (vla-get-Name layer) "*|*")))
      (progn (vla-put-Lock layer :vlax-false) (setq cc_locked (cons layer cc_locked)))))
  (setq cc_saved (list (cons "OFFSETDIST" (getvar "OFFSETDIST"))))
  (foreach name '("PICKSTYLE" "CMDECHO" "ELEVATION" "OSMODE" "AUTOSNAP" "ORTHOMODE" "EDGEMODE" "PROJMODE"
                  "TRIMEXTENDMODE")
    (if (getvar name)
      (progn (setq cc_saved (cons (cons name (getvar name)) cc_saved)) (setvar name 0)))))
(defun nvcc:end (message)
  (if (and message (not (wcmatch (strcase message) "*BREAK*,*CANCEL*,*EXIT*,*ANULOW*")))
    (nvcc:say (strcat "Error: " message)))
  (foreach pair cc_saved (setvar (car pair) (cdr pair)))
  (if (and cc_copy (entget cc_copy)) (entdel cc_copy))
  (foreach e cc_hidden (if (entget e) (vla-put-Visible (nvcc:object e) :vlax-true)))
  (if cc_edge (redraw cc_edge 4))
  (foreach layer cc_locked (vla-put-Lock layer :vlax-true))
  (vla-EndUndoMark cc_doc)
  (princ))
)lisp";

// The ring that stands for the boundary goes through every corner of a polyline: its parameter counts the sides.
// A point is on the side that is cut when it is nearer to the offset copy; so what lies on the boundary is kept.
constexpr char kBoundary[] = R"lisp(
(defun nvcc:makes-region (e / space regions)
  (setq space (if (= 1 (getvar "CVPORT")) (vla-get-PaperSpace cc_doc) (vla-get-ModelSpace cc_doc))
        regions (nvcc:try 'vlax-invoke (list space 'AddRegion (list (nvcc:object e)))))
  (foreach region regions (vla-Delete region))
  regions)
(defun nvcc:accepted (e / kind)
  (if e (setq kind (vla-get-ObjectName (nvcc:object e))))
  (cond
    ((not e) (nvcc:say (nvcc:text "msgdwgcttr2")))
    ((not (wcmatch kind "AcDbCircle,AcDbPolyline,AcDb2dPolyline,AcDbEllipse,AcDbSpline"))
      (nvcc:say (strcat (substr kind 5) " selected, try again. ")))
    ((not (equal (vlax-curve-getStartPoint e) (vlax-curve-getEndPoint e) 1E-8)) (nvcc:say (nvcc:text "msgdwgcttr4")))
    ((and (= kind "AcDb2dPolyline") (= 4 (logand 4 (nvcc:group 70 e)))) (nvcc:say (nvcc:text "msgdwgcttr5")))
    ((and (wcmatch kind "*Polyline,AcDbSpline") (not (nvcc:makes-region e))) (nvcc:say (nvcc:text "msgdwgcttr3")))
    (t e)))
(defun nvcc:steps (e side)
  (cond
    ((not (nvcc:is "*POLYLINE" e)) 360)
    ((equal (vlax-curve-getPointAtParam e (+ side 0.5))
            (nvcc:middle (vlax-curve-getPointAtParam e side) (vlax-curve-getPointAtParam e (1+ side))) 1E-6) 1)
    (t 90)))
(defun nvcc:trace (e / from span sides steps i points)
  (setq from (vlax-curve-getStartParam e) span (- (vlax-curve-getEndParam e) from)
        sides (if (nvcc:is "*POLYLINE" e) (fix (+ span 0.5)) 1) span (/ span sides))
  (repeat sides
    (setq steps (nvcc:steps e from) i 0)
    (repeat steps (setq points (cons (vlax-curve-getPointAtParam e (+ from (/ (* i span) steps))) points) i (1+ i)))
    (setq from (+ from span)))
  points)
(defun nvcc:away (e p) (distance p (vlax-curve-getClosestPointTo e p)))
(defun nvcc:side-of (p) (if (< (nvcc:away cc_copy p) (nvcc:away cc_edge p)) 'cut 'kept))
(defun nvcc:offset (towards / before made)
  (setq before (nvcc:last))
  (command "_.OFFSET" cc_gap (list cc_edge (trans (car cc_ring) 0 1)) towards "")
  (setq made (nvcc:after before))
  (if (= (length made) 1)
    (progn (nvcc:hide (car made)) (car made))
    (progn (foreach e made (entdel e)) (nvcc:say (nvcc:text "msgdwgcttr7")))))
)lisp";

// IntersectWith misses fills and whatever passes at another height, and a fence misses a line in the gap of its dashes.
// So an object crosses the boundary when either says so. A symbol with attributes of the map is never exploded: they
// would go with it.
constexpr char kExploding[] = R"lisp(
(defun nvcc:near (/ margin)
  (setq margin (list (* 2 cc_gap) (* 2 cc_gap) 0))
  (ssget "_C" (trans (mapcar '- (car cc_box) margin) 0 1) (trans (mapcar '+ (cadr cc_box) margin) 0 1)))
(defun nvcc:fenced () (ssget "_F" (mapcar '(lambda (p) (trans p 0 1)) (cons (last cc_ring) cc_ring))))
(defun nvcc:among (e ss) (and ss (ssmemb e ss)))
(defun nvcc:crossing (kinds / fenced)
  (setq fenced (nvcc:fenced))
  (vl-remove-if-not '(lambda (e) (and (nvcc:is kinds e) (or (nvcc:among e fenced) (nvcc:crossings e cc_edge))))
                    (nvcc:list (nvcc:near))))
(defun nvcc:attributes-as-texts (e / texts)
  (if (= 1 (nvcc:group 66 e))
    (while (and (setq e (entnext e)) (nvcc:is "ATTRIB" e))
      (if (= 0 (logand 1 (nvcc:group 70 e)))
        (setq texts
          (cons (append '((0 . "TEXT"))
                        (vl-remove-if-not '(lambda (g) (member (car g) '(1 7 8 10 11 40 41 50 51 62 71 72))) (entget e))
                        (list (cons 73 (cond ((nvcc:group 74 e)) (0)))))
                texts)))))
  texts)
(defun nvcc:explode (e / before)
  (setq before (nvcc:last))
  (command "_.EXPLODE" e)
  (while (> (logand 3 (getvar "CMDACTIVE")) 0) (command ""))
  (foreach piece (nvcc:after before) (if (nvcc:is "ATTDEF" piece) (entdel piece)))
  (not (entget e)))
(defun nvcc:stays-whole (e) (or (member e cc_hidden) (assoc -3 (entget e nvcc:applications))))
(defun nvcc:explode-blocks (/ blocks texts)
  (while (setq blocks (vl-remove-if 'nvcc:stays-whole (nvcc:crossing "INSERT")))
    (foreach e blocks
      (setq texts (nvcc:attributes-as-texts e))
      (if (nvcc:explode e) (foreach text texts (entmake text)) (nvcc:hide e)))))
(defun nvcc:is-solid (e) (and (nvcc:is "HATCH" e) (= 1 (nvcc:group 70 e))))
(defun nvcc:explode-fills (/ fills convert object)
  (setq fills (nvcc:crossing "HATCH,REGION")
        convert (and (vl-some 'nvcc:is-solid fills) (nvcc:ask (nvcc:text "msgdwgcttr9"))))
  (foreach e fills
    (setq object (nvcc:object e))
    (if (and convert (nvcc:is-solid e))
      (progn (vla-SetPattern object 1 "ANSI31") (vla-put-PatternScale object (* 8 cc_gap))
             (vla-put-PatternAngle object 0.0) (vla-Evaluate object)))
    (if (not (nvcc:is-solid e))
      (progn (nvcc:try 'vla-put-AssociativeHatch (list object :vlax-false)) (nvcc:explode e)))))
)lisp";

// What crosses the boundary but can't be trimmed stays whole: a part of it lies on the side that is kept.
// What only touches it is neither opened nor trimmed, and TRIM can't take away a piece that merely ends on it.
// A point at the origin carries an object without geometry, which lies on no side.
constexpr char kCutting[] = R"lisp(
(defun nvcc:has-no-place (e) (and (nvcc:is "POINT" e) (equal (nvcc:group 10 e) '(0.0 0.0 0.0))))
(defun nvcc:lies-on-cut-side (e / p box)
  (setq p (nvcc:try 'vlax-curve-getStartPoint (list e)))
  (if (and (not p) (setq box (nvcc:box e))) (setq p (apply 'nvcc:middle box)))
  (and p (eq (nvcc:side-of p) 'cut)))
(defun nvcc:repeat-first-vertex (e / groups normal)
  (setq groups (entget e) normal (vl-remove-if-not '(lambda (g) (= (car g) 210)) groups))
  (if (assoc 90 groups) (setq groups (subst (cons 90 (1+ (nvcc:group 90 e))) (assoc 90 groups) groups)))
  (entmod (append (vl-remove-if '(lambda (g) (= (car g) 210)) groups) (list (assoc 10 groups)) normal)))
(defun nvcc:open (e / object)
  (setq object (nvcc:object e))
  (if (and (wcmatch (vla-get-ObjectName object) "AcDbPolyline,AcDb2dPolyline") (= (vla-get-Closed object) :vlax-true))
    (progn
      (if (nvcc:is "LWPOLYLINE" e)
        (nvcc:repeat-first-vertex e)
        (vlax-invoke object 'AppendVertex (vlax-curve-getStartPoint e)))
      (vla-put-Closed object :vlax-false))))
(defun nvcc:station (e p) (vlax-curve-getParamAtPoint e (vlax-curve-getClosestPointTo e p)))
(defun nvcc:side-between (e from to / p)
  (setq p (vlax-curve-getPointAtParam e (/ (+ from to) 2.0)))
  (if (> (distance p (vlax-curve-getPointAtParam e from)) (/ cc_gap 10.0)) (nvcc:side-of p)))
(defun nvcc:sides (curve / stations)
  (setq stations (vl-sort (append (list (vlax-curve-getStartParam curve) (vlax-curve-getEndParam curve))
                                  (mapcar '(lambda (p) (nvcc:station curve p)) (nvcc:crossings curve cc_edge)))
                          '<))
  (mapcar '(lambda (from to) (nvcc:side-between curve from to)) stations (cdr stations)))
(defun nvcc:course (e / sides)
  (cond
    ((not (setq sides (nvcc:try 'nvcc:sides (list e)))) 'across)
    ((not (member 'cut sides)) 'kept)
    ((member 'kept sides) 'across)
    (t 'cut)))
(defun nvcc:picks (curve / points)
  (setq points (nvcc:crossings curve cc_copy))
  (cond
    ((<= (length points) 2) points)
    ((nvcc:try 'vl-sort (list points '(lambda (p q) (> (nvcc:station curve p) (nvcc:station curve q))))))
    (t points)))
(defun nvcc:trim (e / before)
  (setq before (nvcc:last))
  (foreach p (nvcc:picks e)
    (if (and (entget e) (vl-some '(lambda (q) (equal p q 1E-6)) (nvcc:crossings e cc_copy)))
      (command "_.TRIM" cc_edge "" (list e (trans p 0 1)) "")))
  (if (and (entget e) (eq (nvcc:course e) 'cut)) (entdel e))
  (nvcc:after before))
(defun nvcc:cut (side erase / near fenced course pieces)
  (setq near (nvcc:near) fenced (nvcc:fenced))
  (foreach e (nvcc:list (ssget "_C" (trans (getvar "EXTMIN") 0 1) (trans (getvar "EXTMAX") 0 1)))
    (cond
      ((or (member e cc_hidden) (nvcc:has-no-place e)))
      ((not (nvcc:among e near)) (if (and erase (eq side 'outside)) (entdel e)))
      ((nvcc:crossings e cc_edge)
        (cond
          ((nvcc:is "TEXT,MTEXT,LEADER,MULTILEADER,DIMENSION,HATCH,SOLID,TRACE,INSERT" e))
          ((eq (setq course (nvcc:course e)) 'across) (setq pieces (cons e pieces)))
          ((and erase (eq course 'cut)) (entdel e))))
      ((nvcc:among e fenced))
      ((and erase (nvcc:lies-on-cut-side e)) (entdel e))))
  (foreach e pieces (nvcc:open e))
  (vla-put-Visible (nvcc:object cc_edge) :vlax-true)
  (while pieces (setq pieces (append (cdr pieces) (nvcc:trim (car pieces))))))
)lisp";

constexpr char kCommand[] = R"lisp(
(defun c:CookieCutter2 (/ *error* cc_doc cc_locked cc_saved cc_hidden cc_edge cc_copy cc_ring cc_box cc_gap
                          view point side erase)
  (vl-load-com)
  (setq cc_doc (vla-get-ActiveDocument (vlax-get-acad-object)) *error* nvcc:end)
  (nvcc:begin)
  (while (not (setq cc_edge (nvcc:accepted (car (entsel (strcat "\n" (nvcc:text "msgdwgcttr1") ": ")))))))
  (redraw cc_edge 3)
  (setq view (list (getvar "VIEWCTR") (getvar "VIEWSIZE")) cc_ring (nvcc:trace cc_edge) cc_box (nvcc:box cc_edge))
  (initget 1)
  (setq point (getpoint (strcat "\n" (nvcc:text "msgdwgcttr6") ": "))
        cc_gap (/ (distance (car cc_box) (cadr cc_box)) 1500.0 (if (= (getvar "LUNITS") 2) 12.0 1.0)))
  (if (setq cc_copy (nvcc:offset point))
    (progn
      (setq side (if (< (vlax-curve-getArea cc_copy) (vlax-curve-getArea cc_edge)) 'inside 'outside)
            erase (nvcc:ask (strcat (nvcc:text "msgdwgcttr8") " "
                                    (nvcc:text (if (eq side 'inside) "msgInside" "msgOutside")) "?")))
      (command "_.ZOOM" "_E")
      (nvcc:hide cc_edge)
      (nvcc:explode-blocks)
      (nvcc:explode-fills)
      (nvcc:cut side erase)
      (command "_.ZOOM" "_C" (car view) (cadr view))))
  (nvcc:end nil))
)lisp";

}  // namespace

Lisp CookieCutterProgram() {
    // As one expression, for the hosts that evaluate it by a call instead of loading a file.
    return Lisp("(progn\n(setq nvcc:applications (list {} {}))\n{})", QString(kXDataAppName), QString(kPairsAppName),
                Texts().Add(kHelpers).Add(kSession).Add(kBoundary).Add(kExploding).Add(kCutting).Add(kCommand));
}

}  // namespace cad
