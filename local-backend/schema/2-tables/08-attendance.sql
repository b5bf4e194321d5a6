-- One work session of one person. `status` has no list: newer phones may report words that this version does not know.
create table attendance (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  user_id uuid not null,
  branch_id uuid not null references branches,
  keldim_vaqt timestamptz not null default app_now(),
  ketdim_vaqt timestamptz,
  status text not null default 'normal',
  auto_checkout boolean not null default false,
  auto_closed_at timestamptz,
  source text not null default 'app' check (source in ('app', 'web')),
  readiness text,
  needs_review boolean not null default false,
  client_event_id uuid unique,
  signal_state text check (signal_state in ('ok', 'weak', 'lost')),
  presence_state text check (presence_state in ('inside', 'outside')),
  last_fix_at timestamptz,
  last_ping_at timestamptz,
  last_heartbeat_at timestamptz,
  native_hb_at timestamptz,
  hb_battery_pct int,
  bubble_active boolean,
  created_at timestamptz not null default app_now()
);
create unique index attendance_one_open_session on attendance (user_id) where ketdim_vaqt is null;
create index on attendance (user_id, keldim_vaqt);
create index on attendance (branch_id, keldim_vaqt);

create table attendance_location_logs (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  user_id uuid not null,
  attendance_id uuid references attendance,
  branch_id uuid references branches,
  latitude double precision not null, -- 0 and 0: no position
  longitude double precision not null,
  accuracy double precision,
  distance_from_branch double precision,
  is_inside_radius boolean not null default false,
  event_type text not null default 'periodic',
  battery_pct int,
  network_type text,
  gps_enabled boolean,
  client_event_id uuid unique,
  created_at timestamptz not null default app_now()
);
create index on attendance_location_logs (attendance_id, created_at);
create index on attendance_location_logs (user_id, created_at);
create index on attendance_location_logs (created_at);

create table attendance_signal_gaps (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  user_id uuid not null,
  attendance_id uuid not null references attendance,
  started_at timestamptz not null,
  ended_at timestamptz not null,
  minutes int not null
);
create index on attendance_signal_gaps (attendance_id);
create index on attendance_signal_gaps (user_id, started_at);

create table attendance_gps_consents (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  user_id uuid not null,
  version int not null,
  created_at timestamptz not null default app_now(),
  unique (user_id, version)
);

-- Tokens of the phone's own services. They report for one session, while it is open, and go on when the application is closed.
create table app.attendance_tokens (
  token_hash text primary key,
  attendance_id uuid not null references attendance on delete cascade,
  device_id text
);
create index on app.attendance_tokens (attendance_id);
