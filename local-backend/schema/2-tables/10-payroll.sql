create table salary_cycles (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  user_id uuid not null,
  kind text not null check (kind in ('cycle30', 'month')),
  cycle_no int not null,
  cycle_start date not null,
  cycle_end date not null,
  base_salary numeric not null default 0,
  marked_paid boolean not null default false,
  marked_by uuid,
  marked_at timestamptz,
  note text,
  is_deleted boolean not null default false
);
create unique index salary_cycles_start_key on salary_cycles (user_id, cycle_start) where not is_deleted;

create table employee_loans (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  user_id uuid not null,
  branch_id uuid references branches,
  miqdor numeric not null check (miqdor > 0),
  qoldiq numeric not null default 0, -- set from `miqdor` by the server, so that nobody has to send it
  status text not null default 'active' check (status in ('active', 'paid')),
  sabab text,
  note text,
  source text default 'branch' check (source in ('branch', 'director')), -- null on old rows, read as branch
  funding_branch_id uuid references branches,
  debt_source text check (debt_source in ('initial', 'kamomad')), -- null: an ordinary loan
  smena_sana date,
  is_deleted boolean not null default false,
  deleted_at timestamptz,
  deleted_by uuid,
  delete_reason text,
  created_by uuid,
  created_at timestamptz not null default app_now()
);
create index on employee_loans (user_id, created_at);
create index on employee_loans (funding_branch_id, smena_sana);
create index on employee_loans (branch_id);

create table salary_payments (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  user_id uuid not null,
  branch_id uuid references branches,
  oy int not null check (oy between 1 and 12),
  yil int not null,
  cycle_id uuid references salary_cycles,
  payment_type text not null default 'oylik' check (payment_type in ('oylik', 'avans')),
  baza_maosh numeric not null default 0,
  jami_maosh numeric not null,
  loan_deduction numeric not null default 0,
  paid_amount numeric not null,
  bonus numeric not null default 0,
  jarima numeric not null default 0,
  loan_id uuid references employee_loans,
  paid_days date[], -- null: paid by amount, not by days
  paid_by uuid,
  expense_id uuid references expenses,
  payment_date date not null default app_today(),
  is_deleted boolean not null default false,
  created_at timestamptz not null default app_now(),
  check (least(jami_maosh, loan_deduction, paid_amount) >= 0 and loan_deduction <= jami_maosh)
);
create index on salary_payments (user_id, created_at);
create index on salary_payments (branch_id, payment_date);
create index on salary_payments (cycle_id);
create unique index on salary_payments (expense_id);

-- By the month in which it was paid, not by that of the pay cycle.
create view salary_records with (security_invoker) as
  select user_id, extract(month from payment_date)::int as oy, extract(year from payment_date)::int as yil, sum(jami_maosh) as jami_maosh
  from salary_payments
  where not is_deleted
  group by 1, 2, 3;

create table employee_bonuses (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  user_id uuid not null,
  branch_id uuid references branches,
  amount numeric not null check (amount > 0),
  note text,
  given_by uuid,
  client_event_id uuid unique,
  created_at timestamptz not null default app_now()
);
create index on employee_bonuses (user_id, created_at);
create index on employee_bonuses (branch_id, created_at);

create table employee_debt_payments (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  loan_id uuid not null references employee_loans,
  user_id uuid not null,
  branch_id uuid references branches,
  amount numeric not null check (amount > 0),
  note text,
  payment_date date not null default app_today(),
  source text check (source in ('bonus')),
  salary_payment_id uuid references salary_payments, -- the salary that it was withheld from
  motivation_payout_id uuid references motivation_payouts, -- the bonus that settled it
  created_by uuid,
  created_at timestamptz not null default app_now()
);
create index on employee_debt_payments (loan_id);
create index on employee_debt_payments (user_id, payment_date);
create index on employee_debt_payments (salary_payment_id) where salary_payment_id is not null;
create index on employee_debt_payments (motivation_payout_id) where motivation_payout_id is not null;

-- Who left and came back: nothing is owed for the cycles in between.
create table app.absences (
  user_id uuid not null,
  left_on date not null,
  back_on date not null
);
create index on app.absences (user_id);
