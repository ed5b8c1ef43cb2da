-- Of the options that it was typed by, a task keeps only what its angles mean.
update MASTER set State = json_set(State, '$.angleUnit', json_array(json_extract(State, '$.setup[0]'),
    json_extract(State, '$.setup[1]'), coalesce(json_extract(State, '$.setup[3]'), 0)))
where json_extract(nullif(State, ''), '$.setup[1]') is not null
;
-- What nobody reads any more
update MASTER set State = json_remove(State, '$.setup', '$.copied', '$.demand', '$.emptied', '$.follows', '$.formerKeys',
    '$.gaveOther', '$.givenLegs', '$.left', '$.namedAsCorrected', '$.routeStart') where State <> ''
;
update DETAIL set State = json_remove(State, '$.copied', '$.demand', '$.emptied', '$.follows', '$.formerKeys',
    '$.gaveOther', '$.givenLegs', '$.left', '$.namedAsCorrected', '$.routeStart') where State <> ''
;
drop table if exists LAYERS
;
drop table if exists ROLES
;
