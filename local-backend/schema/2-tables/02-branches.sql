create table branches (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  nom text not null,
  lat double precision,
  lng double precision,
  work_start time not null default '09:00',
  work_end time not null default '18:00',
  image_url text,
  manager_user_id uuid, -- no foreign key: profiles refers to branches, and an embed between two tables needs exactly one
  off_days int[] not null default '{0}' check (off_days <@ '{0,1,2,3,4,5,6}'), -- 0 is Sunday
  is_active boolean not null default true,
  archived_at timestamptz,
  archived_by uuid,
  archive_reason text,
  rating_score numeric not null default 0 check (rating_score between 0 and 100),
  rating_updated_at timestamptz,
  created_at timestamptz not null default app_now()
);

-- The reserve of a branch: the value of its goods at sale price. It is set up once `initial_amount` is above 0.
create table branch_assets (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  branch_id uuid not null unique references branches,
  initial_amount numeric not null default 0,
  current_balance numeric not null default 0
);

create table branch_asset_logs (
  id uuid primary key default uuidv7(), -- grows, so that rows of one moment keep their order
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  branch_id uuid not null references branches,
  type text not null check (
    type in ('init', 'deposit', 'adjust', 'supplier_in', 'sale_expense', 'expense', 'loan', 'expired', 'transfer_in', 'transfer_out')
  ),
  amount numeric not null check (amount >= 0),
  delta numeric not null default 0, -- what the row does to the balance while it counts
  is_count boolean not null default false, -- set by hand: `balance_after` stands, and `delta` follows what is before it
  balance_before numeric, -- unknown on rows from before it was recorded
  balance_after numeric,
  sana date not null default app_today(),
  note text,
  is_deleted boolean not null default false,
  transfer_status text check (transfer_status in ('pending', 'approved', 'rejected', 'cancelled', 'reversed')),
  transfer_group_id uuid,
  counterparty_branch_id uuid references branches,
  reject_reason text,
  source text default 'app',
  created_by uuid,
  approved_by uuid,
  approved_at timestamptz,
  cancelled_by uuid,
  cancelled_at timestamptz,
  reversed_by uuid,
  reversed_at timestamptz,
  -- The record that caused the row. No foreign keys: the history stays when the record goes.
  supplier_tx_id uuid,
  expense_id uuid,
  sale_id uuid,
  loan_id uuid,
  created_at timestamptz not null default app_now(),
  constraint branch_asset_logs_transfer_check check (type not in ('transfer_in', 'transfer_out') or transfer_status is not null),
  constraint branch_asset_logs_record_check check (num_nonnulls(supplier_tx_id, expense_id, sale_id, loan_id) <= 1)
);
create index on branch_asset_logs (branch_id, sana, created_at, id);
create index on branch_asset_logs (counterparty_branch_id) where counterparty_branch_id is not null;
create unique index on branch_asset_logs (transfer_group_id, type); -- the two sides of a transfer
create index on branch_asset_logs (coalesce(supplier_tx_id, expense_id, sale_id, loan_id));

create table expired_products (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  branch_id uuid not null references branches,
  year int not null,
  month int not null check (month between 1 and 12),
  amount numeric not null check (amount > 0),
  sana date not null default app_today(),
  note text,
  created_by uuid,
  created_at timestamptz not null default app_now(),
  -- The reserve's row of this month, and the part of `amount` that was gone before the reserve was set up or last counted.
  reserve_row uuid not null default gen_random_uuid(),
  gone_before numeric not null default 0,
  unique (branch_id, year, month)
);

create table branch_events (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  branch_id uuid not null references branches,
  event_type text not null,
  title text not null,
  created_at timestamptz not null default app_now()
);
create index on branch_events (branch_id, created_at);

create table customer_submissions (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  branch_id uuid not null references branches,
  kind text not null check (kind in ('complaint', 'feedback', 'medicine_request')),
  status text not null default 'new' check (
    status in ('new', 'in_progress', 'resolved', 'seen', 'contacted', 'preparing', 'done', 'cancelled')
  ),
  is_read boolean not null default false,
  read_at timestamptz,
  message text,
  rating int check (rating between 1 and 5),
  target_employee_id uuid,
  customer_name text,
  customer_phone text,
  photo_url text,
  medicine_name text,
  quantity text,
  created_at timestamptz not null default app_now()
);
create index on customer_submissions (branch_id, created_at);

-- What customers see of a branch. `public_id` stands in its QR code; a new one cancels the old codes.
create table branch_public_info (
  branch_id uuid primary key references branches,
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  public_id text not null unique default replace(gen_random_uuid()::text, '-', '') check (public_id ~ '^[0-9a-f]{32}$'),
  display_name text,
  image_url text,
  address text,
  phone text,
  work_hours_text text,
  about_text text,
  lat double precision,
  lng double precision,
  qr_regenerated_at timestamptz
);
