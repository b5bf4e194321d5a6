create table device_tokens (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  user_id uuid not null,
  token text not null unique,
  device_name text,
  app_version text,
  is_active boolean not null default true,
  last_seen_at timestamptz not null default app_now()
);
create index on device_tokens (user_id);

create table printer_devices (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  user_id uuid not null,
  device_id text not null,
  branch_id uuid references branches,
  printer_name text,
  printer_address text,
  paper_width int not null default 58 check (paper_width in (58, 80)),
  status text not null default 'disconnected' check (status in ('disconnected', 'connecting', 'connected', 'error')),
  last_checked_at timestamptz,
  last_printed_at timestamptz,
  updated_at timestamptz not null default app_now(),
  unique nulls not distinct (user_id, device_id, branch_id) -- a director has no branch, and still one row an installation
);

create table telegram_backups (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  file_name text not null,
  total_rows int not null,
  hajm text,
  created_at timestamptz not null default app_now()
);

-- The same for every pharmacy.
create table module_guides (
  id uuid primary key default gen_random_uuid(),
  module_key text not null,
  title text not null,
  subtitle text,
  warning text,
  steps jsonb not null default '[]',
  visible_roles jsonb not null default '[]',
  is_enabled boolean not null default true,
  sort_order int not null default 0
);

-- Everything archived, for the director.
create view v_archive_items with (security_invoker) as
  select * from (
    select
      case when role = 'menejer' then 'manager' else 'employee' end as entity_type,
      id as entity_id, ism as title, telefon as subtitle, archived_at, branch_id, archived_by, archive_reason as reason
    from profiles
    union all
    select 'branch', id, nom, null, archived_at, id, archived_by, archive_reason from branches
    union all
    select 'supplier', id, nom, telefon, archived_at, branch_id, archived_by, archive_reason from suppliers
    union all
    select 'doctor', id, ism, ixtisoslik, archived_at, branch_id, archived_by, archive_reason from doctors
    union all
    select 'motivation', id, medicine_name, null, archived_at, branch_id, archived_by, archive_reason from motivation_campaigns
  ) items
  where archived_at is not null and (select is_director());

-- The pharmacy's Telegram bot: only what the director may see again. The bot's token is not kept.
create table app.telegram_bots (
  pharmacy_id uuid primary key references pharmacies,
  username text not null,
  chat_hint text not null
);

-- The tables that `audit_soft_delete` and `audit_edit` accept. Each area adds its own; what a row has moved is moved back by the
-- triggers that booked it.
create table app.audited_tables (
  table_name text primary key,
  deletable boolean not null default false,
  editable text[] not null default '{}', -- columns
  marks_edits boolean not null default false -- has last_edited_at, last_edited_by and last_edit_reason
);
