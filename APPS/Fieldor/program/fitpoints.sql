-- Transformations follow the points to which they were fitted. Those of older versions don't tell yet which coordinates
-- came from the job, and whose parameters came from their fit points: it is those that are still the same there.
update DETAIL set State = json_set(ifnull(State, '{}'), '$.fromJob.X', json('[' || quote(X) || ',' || quote(Y) || ']'))
where Master in (select ID from MASTER where Type = 'TRP') and json_extract(State, '$.fromJob.X') is null
    and (X, Y) in (select p.X, p.Y from POINTS p where p.Nr = DETAIL.Nr)
;
update DETAIL set State = json_set(ifnull(State, '{}'), '$.fromJob.F1', json('[' || quote(F1) || ',' || quote(F2) || ']'))
where Master in (select ID from MASTER where Type = 'TRP') and json_extract(State, '$.fromJob.F1') is null
    and (F1, F2) in (select p.X, p.Y from POINTS p where p.Nr = DETAIL.Nr1)
;
update MASTER set State = json_set(ifnull(State, '{}'), '$.fitted', json('[' ||
    quote(X1) || ',' || quote(Y1) || ',' || quote(X2) || ',' || quote(Y2) || ',' || quote(F1) || ',' || quote(F2) || ',' ||
    quote(ifnull(X3, 0)) || ',' || quote(ifnull(Y3, 0)) || ',' || quote(ifnull(H1, 0)) || ',' || quote(ifnull(H2, 0)) ||
    ',' || quote(ifnull(H3, 0)) || ',' || quote(ifnull(H4, 0)) || ']'))
where Type = 'TRF' and json_extract(State, '$.fitted') is null and exists (
    select 1 from MASTER fit where fit.ID = MASTER.F3 and fit.Type = 'TRP'
        and (fit.X1, fit.Y1, fit.X2, fit.Y2, fit.F1, fit.F2) =
            (MASTER.X1, MASTER.Y1, MASTER.X2, MASTER.Y2, MASTER.F1, MASTER.F2))
;
