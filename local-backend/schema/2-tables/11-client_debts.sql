-- There is no table of clients: a client is a branch and a key made from his phone, or from his name when he has none.

create table client_debts (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  branch_id uuid not null references branches,
  client_name text not null,
  phone text,
  address text,
  notes text,
  amount numeric not null check (amount > 0),
  paid_amount numeric not null default 0,
  remaining_amount numeric not null,
  debt_date date not null default app_today(),
  due_date date,
  status text not null default 'active' check (status in ('active', 'due_today', 'overdue', 'closed', 'collection', 'paid')),
  source_type text not null default 'new' check (source_type in ('new', 'imported')),
  employee_id uuid,
  created_by_employee_id uuid,
  photo_url text,
  voice_url text,
  last_payment_at timestamptz,
  client_event_id uuid unique,
  created_at timestamptz not null default app_now()
);
create index on client_debts (branch_id, debt_date);
create index on client_debts (employee_id);
create index on client_debts (due_date) where remaining_amount > 0;

create table client_debt_payments (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  debt_id uuid not null references client_debts on delete cascade,
  branch_id uuid references branches,
  amount numeric not null check (amount > 0),
  payment_method text check (payment_method in ('naxt', 'karta', 'click', 'bank')),
  paid_by uuid,
  received_by_employee_id uuid,
  payment_date date not null default app_today(),
  note text,
  client_event_id uuid unique,
  created_at timestamptz not null default app_now()
);
create index on client_debt_payments (debt_id);
create index on client_debt_payments (branch_id, payment_date);
create index on client_debt_payments (paid_by, created_at);
create index on client_debt_payments (created_at);

create table client_debt_events (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  debt_id uuid not null references client_debts on delete cascade,
  event_type text not null,
  payload jsonb,
  created_at timestamptz not null default app_now()
);
create index on client_debt_events (debt_id);

create table client_credit_limits (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  branch_id uuid not null references branches,
  client_key text not null,
  client_name text,
  limit_amount numeric, -- 0 or null: the usual limit
  note text,
  is_blocked boolean not null default false,
  blocked_at timestamptz,
  blocked_by uuid,
  created_by uuid,
  unique (branch_id, client_key)
);
