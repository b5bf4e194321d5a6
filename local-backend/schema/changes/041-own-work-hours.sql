-- Whose start or end of work was his own when his branch changed its hours.
alter table profiles
  add column keeps_start boolean not null default false,
  add column keeps_end boolean not null default false;
