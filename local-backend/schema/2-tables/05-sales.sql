create table sales (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  user_id uuid not null,
  branch_id uuid not null references branches,
  sana date not null,
  naxt numeric not null default 0,
  humo numeric not null default 0,
  uzkard numeric not null default 0,
  click numeric not null default 0,
  qora_kassa numeric not null default 0,
  uyga_pul numeric not null default 0,
  ortiqcha_summa numeric not null default 0,
  haqiqiy_naxt numeric not null default 0,
  xarajatlar numeric not null default 0, -- only old rows fill this and the next
  pastavshik_tolovi numeric not null default 0,
  client_event_id uuid unique,
  is_deleted boolean not null default false,
  created_at timestamptz not null default app_now(),
  constraint sales_manfiy_check check (least(naxt, humo, uzkard, click, qora_kassa, uyga_pul, ortiqcha_summa) >= 0)
);
create unique index idx_sales_branch_day on sales (branch_id, sana) where not is_deleted;
create index on sales (user_id, sana);
create index on sales (sana);

create table customer_returns (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  branch_id uuid not null references branches,
  sana date not null,
  sent_day date, -- the shift may have moved `sana`
  summa numeric not null check (summa > 0 and summa = trunc(summa)),
  employee_id uuid,
  izoh text,
  sale_id uuid references sales,
  created_by uuid default auth.uid(),
  is_deleted boolean not null default false,
  created_at timestamptz not null default app_now()
);
create index on customer_returns (branch_id, sana);

-- "TX-000123"; numbers above a million simply get longer.
create function app.running_number(prefix text, n bigint) returns text language sql immutable as $$
  select prefix || lpad(n::text, greatest(6, length(n::text)), '0')
$$;
create sequence app.cash_ledger_number;
create sequence app.cash_collection_number;

-- The second cash of the branches, one row a movement. A movement is never changed: another row with `reversal_of_id` takes it back.
create table cash_ledger (
  id uuid primary key default uuidv7(), -- grows, so that rows of one moment keep their order
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  branch_id uuid not null references branches,
  category text not null check (
    category in (
      'sale_second_cash', 'surplus', 'client_debt_payment', 'employee_debt_payment', 'other_in', 'shortage_fill',
      'expense', 'qora_kassa_out', 'supplier_payment', 'doctor_bonus', 'employee_bonus', 'client_debt_issued',
      'employee_loan_issued', 'customer_return', 'collection_out', 'surplus_collection_out', 'other_out'
    )
  ),
  direction text not null check (direction in ('in', 'out')),
  amount numeric not null check (amount > 0),
  sana date not null,
  occurred_at timestamptz not null default app_now(),
  txn_no text not null unique default running_number('TX-', nextval('app.cash_ledger_number')),
  doc_no text,
  ref_id uuid, -- the record that moved the money; it may be gone
  created_by uuid,
  note text,
  balance_before numeric not null,
  balance_after numeric not null,
  reversed_at timestamptz,
  reversal_of_id uuid unique references cash_ledger
);
create index on cash_ledger (branch_id, sana);
create index on cash_ledger (branch_id, occurred_at, id);
create index on cash_ledger (ref_id);

create table cash_ledger_balances (
  branch_id uuid primary key references branches,
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  opening_balance numeric not null default 0,
  current_balance numeric not null default 0,
  surplus_balance numeric not null default 0
);

-- One hand-over of a branch's money, and the days that it covers.
create table cash_collections (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  collection_no text not null unique default running_number('INK-', nextval('app.cash_collection_number')),
  branch_id uuid not null references branches,
  payment_type text not null check (payment_type in ('naxt', 'click', 'qora_kassa', 'uyga_pul', 'ortiqcha_summa')),
  amount numeric not null,
  period_start date not null,
  period_end date not null,
  submitted_by uuid,
  submitter_name text,
  submitter_position text,
  note text,
  signature text,
  is_legacy_close boolean not null default false,
  is_deleted boolean not null default false,
  created_at timestamptz not null default app_now()
);
create index on cash_collections (branch_id, payment_type);
create index on cash_collections (created_at);

create table cash_collection_days (
  collection_id uuid references cash_collections,
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  sana date,
  amount numeric not null,
  primary key (collection_id, sana)
);

create table user_permissions (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  user_id uuid not null,
  permission_key text not null,
  enabled boolean not null default false,
  config jsonb,
  updated_by uuid,
  unique (user_id, permission_key)
);

create table permission_audit_log (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  actor_user_id uuid default auth.uid(),
  target_user_id uuid not null,
  permission_key text not null,
  old_enabled boolean,
  new_enabled boolean,
  old_config jsonb,
  new_config jsonb,
  created_at timestamptz not null default app_now()
);
create index on permission_audit_log (target_user_id, permission_key, created_at);

-- What a director has looked at and let go.
create table app.dismissed_problems (
  kind text,
  ref_id uuid,
  izoh text,
  created_by uuid not null,
  created_at timestamptz not null default app.app_now(),
  primary key (kind, ref_id)
);
