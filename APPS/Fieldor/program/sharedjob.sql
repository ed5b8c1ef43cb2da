create table JOB (
    Options int not null,
    Moves int not null,
    Mover int,
    JK int,
    m0v int
)
;
insert into JOB (Options, Moves) values (0, 0)
;
