-- When a branch that is open again was closed. It owed no sale on these days; the day on which it opened is none of them.
create table app.closures (
  branch_id uuid not null references branches,
  closed_on date not null,
  opened_on date not null
);
create index on app.closures (branch_id);
