-- What was decided about a shortage whose debt a correction has changed since: a later one brings the debt back, but to no more than this.
create table app.decided_shortages (
  id uuid primary key references kamomad_actions,
  amount numeric not null
);
