alter table MASTER add column State text
;
