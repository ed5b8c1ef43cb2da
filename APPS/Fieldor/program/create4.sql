create table POINTS (
    ID integer primary key autoincrement,
    NrNum int not null,
    Nr text(20) not null,
    X real,
    Y real,
    H real,
    Code text(12),
    Type int,
    ZRD int,
    BPP int,
    STB int,
    RZG int,
    Operat text(30),
    COMMENT text(128),
    Nr2 text(20),
    H2 real,
    MP real,
    MH real,
    DATA date,
    DATA_M date,
    unique (NrNum, Nr)
)
;
create table MASTER (
    ID integer primary key autoincrement,
    Type text(3),
    N1 text(20),
    N2 text(20),
    N3 text(20),
    N4 text(20),
    X1 real,
    X2 real,
    X3 real,
    X4 real,
    Y1 real,
    Y2 real,
    Y3 real,
    Y4 real,
    H1 real,
    H2 real,
    H3 real,
    H4 real,
    Nr1 text(20),
    Nr2 text(20),
    Nr3 text(20),
    Nr4 text(20),
    Nr5 text(20),
    F1 real,
    F2 real,
    F3 real,
    F4 real,
    F5 real,
    Typ1 int,
    Typ2 int,
    Typ3 int,
    Operat text(30),
    COMMENT text(128),
    DATA date,
    DATA_M date
)
;
create index TYPE_IDX on MASTER (Type)
;
create index PLOT_IDX on MASTER (N1) where Type = 'PL1'
;
create table DETAIL (
    ID integer primary key autoincrement,
    Master int,
    Nr text(20),
    Nr1 text(20),
    Nr2 text(20),
    X real,
    Y real,
    H real,
    F1 real,
    F2 real,
    F3 real,
    F4 real,
    F5 real,
    F6 real,
    Type int,
    F7 real,
    F8 real,
    F9 real,
    F10 real
)
;
create index MD on DETAIL (Master)
;
create table AREA (
    ID integer primary key autoincrement,
    Master int,
    Name text(30),
    Str text(255),
    Area real,
    AreaCalc real
)
;
create index AREA_MD on AREA (Master)
;
