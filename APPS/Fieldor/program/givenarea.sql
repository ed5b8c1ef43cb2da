-- What a register or the plot base gave. Until now it was told from adjusted areas only while the complex counted as adjusted.
alter table AREA add column AreaGiven real
;
update AREA set AreaGiven = AreaCalc, AreaCalc = null
where ifnull(Str, '') = '' and Master in (select ID from MASTER where Type = 'PLP')
;
update AREA set AreaGiven = Area
where Area <> AreaCalc and Master in
    (select ID from MASTER where Type = 'PLP' and instr(State, '"points":') and not instr(State, '"adjusted":true'))
;
