create table expenses (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  branch_id uuid not null references branches,
  miqdor numeric not null,
  turi text,
  sabab text,
  sana date not null,
  sent_day date, -- the shift may have moved `sana`
  source text not null default 'branch' check (source in ('branch', 'director')),
  created_by uuid,
  supplier_id uuid references suppliers,
  supplier_tx_id uuid references supplier_transactions,
  client_event_id uuid unique,
  is_deleted boolean not null default false,
  created_at timestamptz not null default app_now()
);
create index on expenses (branch_id, sana);
create index on expenses (sana);
create index on expenses (created_by);
create index on expenses (supplier_tx_id) where supplier_tx_id is not null;
