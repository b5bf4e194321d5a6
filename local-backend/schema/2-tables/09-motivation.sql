create table doctors (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  ism text not null,
  telefon text,
  ixtisoslik text,
  izoh text,
  branch_id uuid not null references branches,
  is_active boolean not null default true,
  is_deleted boolean not null default false,
  archived_at timestamptz,
  archived_by uuid,
  archive_reason text,
  created_by uuid,
  created_at timestamptz not null default app_now()
);

create table doctor_products (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  doctor_id uuid not null references doctors,
  product_id uuid,
  product_name text not null,
  bonus_per_unit numeric not null check (bonus_per_unit > 0),
  target_quantity numeric not null check (target_quantity > 0),
  is_active boolean not null default true,
  transaction_date date not null,
  updated_at timestamptz not null default app_now()
);
create index on doctor_products (doctor_id);
create index on doctor_products (updated_at);

-- A bonus promised to a doctor. What has been paid of it is the sum of its payments.
create table doctor_bonus_commitments (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  doctor_id uuid not null references doctors,
  branch_id uuid not null references branches,
  amount numeric not null check (amount > 0),
  transaction_date date not null,
  izoh text,
  status text not null default 'open' check (status in ('open', 'partial', 'paid')),
  is_deleted boolean not null default false,
  created_by uuid,
  created_at timestamptz not null default app_now()
);
create index on doctor_bonus_commitments (doctor_id);

create table doctor_bonus_payments (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  doctor_id uuid not null references doctors,
  branch_id uuid not null references branches,
  amount numeric not null check (amount > 0),
  sales_count int not null default 0,
  type text default 'prescription_bonus' check (type in ('prescription_bonus', 'manual_bonus', 'commitment_payment')),
  izoh text,
  commitment_id uuid references doctor_bonus_commitments,
  expense_id uuid references expenses, -- an expense that paid a doctor cannot be deleted for good
  paid_by uuid,
  sana date not null,
  transaction_date date not null,
  is_deleted boolean not null default false,
  created_at timestamptz not null default app_now()
);
create index on doctor_bonus_payments (doctor_id);
create index on doctor_bonus_payments (branch_id, sana);
create index on doctor_bonus_payments (expense_id);

-- Now a view, which stands among the rules.
create table doctor_sales (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  doctor_id uuid not null references doctors,
  branch_id uuid not null references branches,
  product_name text,
  quantity numeric not null,
  bonus_amount numeric not null,
  sana date not null,
  payment_status text not null default 'pending' check (payment_status in ('pending', 'paid'))
);
create index on doctor_sales (doctor_id, sana);

-- Campaigns for a medicine: numbered units, each with a bonus for its seller ----------------------------------------------

create table motivation_campaigns (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  branch_id uuid references branches, -- null: a campaign of every branch
  medicine_name text not null,
  image_url text,
  total_quantity numeric not null,
  remaining_quantity numeric not null check (remaining_quantity >= 0),
  bonus_per_unit numeric not null check (bonus_per_unit > 0),
  start_date date not null,
  end_date date not null,
  status text not null default 'pending' check (status in ('pending', 'active', 'sold_out', 'payment_pending', 'archived')),
  paused_at timestamptz,
  archived_at timestamptz,
  archived_by uuid,
  archive_reason text,
  is_deleted boolean not null default false,
  created_by uuid,
  created_at timestamptz not null default app_now()
);

create table motivation_sales (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  campaign_id uuid not null references motivation_campaigns,
  employee_id uuid not null,
  branch_id uuid not null references branches,
  quantity numeric not null check (quantity > 0),
  bonus_amount numeric not null,
  sana date not null default app_today(),
  created_at timestamptz not null default app_now()
);
create index on motivation_sales (campaign_id);
create index on motivation_sales (employee_id, sana);

create table motivation_serials (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  campaign_id uuid not null references motivation_campaigns,
  root_campaign_id uuid not null references motivation_campaigns, -- where the unit was created, before any transfer
  serial_no int not null,
  status text not null default 'available' check (status in ('available', 'sold')),
  is_legacy boolean not null default false,
  sold_by uuid,
  sold_at timestamptz,
  sale_id uuid references motivation_sales,
  unique (campaign_id, serial_no)
);
create index on motivation_serials (root_campaign_id);
create index on motivation_serials (sale_id) where sale_id is not null;

create table motivation_serial_events (
  id uuid primary key default uuidv7(), -- grows, so that events of one moment keep their order
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  serial_id uuid not null references motivation_serials on delete cascade,
  event_type text not null check (event_type in ('created', 'transferred', 'sold', 'returned', 'cancelled')),
  actor_id uuid,
  from_branch_id uuid references branches,
  to_branch_id uuid references branches,
  note text,
  created_at timestamptz not null default app_now()
);
create index on motivation_serial_events (serial_id, created_at);

create table motivation_fraud_attempts (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  campaign_id uuid, -- as it was sent: the campaign may not exist
  employee_id uuid,
  attempted_serial int,
  reason_code text not null check (
    reason_code in (
      'serial_not_exists', 'serial_duplicate', 'motiv_finished', 'motiv_paused', 'wrong_branch',
      'expired', 'not_started', 'sold_out', 'campaign_missing', 'invalid_serial'
    )
  ),
  reason text not null,
  created_at timestamptz not null default app_now()
);
create index on motivation_fraud_attempts (campaign_id, created_at);

create table motivation_returns (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  campaign_id uuid not null references motivation_campaigns,
  motivation_sale_id uuid not null references motivation_sales,
  employee_id uuid not null, -- the seller, whoever recorded the return
  branch_id uuid references branches,
  returned_quantity numeric not null check (returned_quantity > 0),
  returned_bonus numeric not null,
  sana date not null default app_today(),
  reason text,
  created_at timestamptz not null default app_now()
);
create index on motivation_returns (campaign_id);
create index on motivation_returns (motivation_sale_id);
create index on motivation_returns (employee_id, sana);

create table motivation_payouts (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  campaign_id uuid references motivation_campaigns,
  employee_id uuid not null,
  branch_id uuid references branches,
  amount numeric not null check (amount > 0),
  sana date not null default app_today(),
  note text,
  payout_method text not null check (payout_method in ('cash', 'debt')),
  smena_sana date, -- the shift out of whose till it was paid; null: no till
  paid_by uuid,
  is_deleted boolean not null default false,
  created_at timestamptz not null default app_now()
);
create index on motivation_payouts (campaign_id);
create index on motivation_payouts (employee_id, sana);
create index on motivation_payouts (branch_id, sana);

-- Quick sales of goods near their expiry, counted in so'm ------------------------------------------------------------------

create table srog_campaigns (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  title text not null,
  branch_id uuid not null references branches,
  total_amount numeric not null,
  remaining_amount numeric not null default 0 check (remaining_amount >= 0), -- set from `total_amount` by the server
  bonus_pct numeric not null default 0,
  start_date date not null,
  end_date date not null,
  note text,
  status text not null default 'active' check (status in ('active', 'completed', 'cancelled')),
  created_by uuid,
  created_at timestamptz not null default app_now()
);

create table srog_sales (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  campaign_id uuid not null references srog_campaigns,
  user_id uuid not null,
  branch_id uuid not null references branches,
  amount numeric not null check (amount > 0),
  bonus_amount numeric not null,
  sana date not null default app_today(),
  note text,
  is_deleted boolean not null default false,
  created_at timestamptz not null default app_now()
);
create index on srog_sales (campaign_id);
create index on srog_sales (branch_id, sana);
create index on srog_sales (user_id, sana);

create table campaign_transfers (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  kind text not null check (kind in ('motiv', 'srog')),
  source_campaign_id uuid not null, -- of the table that `kind` names, so without a foreign key
  target_campaign_id uuid not null,
  from_branch_id uuid references branches,
  to_branch_id uuid references branches,
  amount numeric not null check (amount > 0),
  reason text,
  transferred_by uuid,
  client_event_id uuid unique,
  created_at timestamptz not null default app_now()
);
create index on campaign_transfers (source_campaign_id);
create index on campaign_transfers (target_campaign_id);
