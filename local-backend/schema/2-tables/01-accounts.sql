-- The pharmacy businesses and what belongs to one as a whole.
-- The numbers in these file names are the order of loading: a table comes after those that it refers to.
-- Servers have these tables with data: what is new or changed since stands in ../changes, or their next version does not start.

create table pharmacies (
  id uuid primary key default gen_random_uuid(),
  code text not null unique check (code ~ '^[0-9]{6}$'),
  name text not null,
  inn text not null unique check (inn ~ '^[0-9]{9}$'),
  director_name text not null,
  phone text not null,
  created_at timestamptz not null default app_now()
);

create table app_settings (
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  key text not null,
  value jsonb not null,
  updated_at timestamptz not null default app_now(),
  primary key (pharmacy_id, key)
);

-- One installation of the application used by one user.
create table app_clients (
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  user_id uuid not null default auth.uid(),
  device_id text not null,
  platform text not null check (platform in ('android', 'ios', 'web')),
  app_version text,
  version_code int,
  last_seen_at timestamptz not null default app_now(),
  config_backend_url text,
  primary key (user_id, device_id)
);

create table audit_log (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  user_id uuid, -- null: the system
  action text not null,
  table_name text not null,
  entity_type text,
  record_id text,
  details jsonb,
  old_data jsonb,
  reason text,
  created_at timestamptz not null default app_now()
);
create index on audit_log (action, created_at);
create index on audit_log (user_id, created_at);
create index on audit_log (table_name, record_id);
