create table suppliers (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  nom text not null,
  telefon text,
  izoh text,
  initial_debt numeric not null default 0,
  branch_id uuid references branches, -- null: a distributor of every branch
  supplier_type text check (supplier_type in ('debt_only', 'expense_based')), -- null on old rows, read as expense_based
  is_deleted boolean not null default false,
  archived_at timestamptz,
  archived_by uuid,
  archive_reason text,
  created_at timestamptz not null default app_now()
);

create table supplier_transactions (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  supplier_id uuid not null references suppliers,
  branch_id uuid references branches, -- null: paid from the director's money
  miqdor numeric not null check (miqdor > 0),
  sana date not null,
  sent_day date, -- of a payment: the shift may have moved `sana`
  tur text not null constraint supplier_transactions_tur_check check (tur in ('qarz', 'tolov', 'qaytarish')),
  sabab text,
  invoice_number text,
  ustama_foiz numeric,
  payment_source text check (payment_source in ('branch', 'click', 'director', 'uyga')),
  tasdiqlash_imzo text,
  device_info text,
  created_by uuid,
  is_deleted boolean not null default false,
  supplier_type_at_time text check (supplier_type_at_time in ('debt_only', 'expense_based')),
  return_reason text,
  return_type text,
  last_edited_at timestamptz,
  last_edited_by uuid,
  last_edit_reason text,
  client_event_id uuid unique,
  created_at timestamptz not null default app_now()
);
create unique index idx_supplier_invoice_unique on supplier_transactions (supplier_id, invoice_number)
  where tur = 'qarz' and invoice_number is not null and not is_deleted;
create index on supplier_transactions (supplier_id, sana);
create index on supplier_transactions (branch_id, sana);

-- The stored copy of a printed receipt; its id stands in the QR code.
create table receipts (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  supplier_id uuid not null references suppliers,
  transaction_id uuid references supplier_transactions,
  branch_id uuid references branches,
  receipt_html text not null,
  receipt_type text not null,
  amount numeric not null,
  remaining_balance numeric,
  created_by uuid,
  signature_data text,
  stamp_url text,
  created_at timestamptz not null default app_now()
);
create index on receipts (transaction_id, created_at);

create table inventory (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  product_name text not null,
  quantity numeric not null check (quantity > 0),
  price numeric not null check (price > 0),
  total numeric not null,
  branch_id uuid references branches,
  created_by uuid,
  is_deleted boolean not null default false,
  updated_at timestamptz,
  created_at timestamptz not null default app_now()
);
create index on inventory (created_at);
