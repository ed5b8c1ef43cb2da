alter table DETAIL add column State text
;
