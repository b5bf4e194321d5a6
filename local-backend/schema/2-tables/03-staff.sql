-- People are named everywhere by their account id, `profiles.user_id`. Records of money and work have no foreign key to it:
-- they outlive a deleted account.

create table profiles (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  user_id uuid unique,
  ism text not null,
  full_name text not null generated always as (ism) stored,
  role text not null check (role in ('direktor', 'menejer', 'xodim')),
  branch_id uuid references branches,
  username text check (username ~ '^[a-z0-9_]{3,24}$'),
  email text,
  telefon text,
  avatar_url text,
  avatar_type text,
  status text not null default 'approved' check (status in ('approved', 'pending', 'rejected', 'blocked', 'disabled')),
  rejection_reason text,
  employee_status text not null default 'active' check (employee_status in ('active', 'frozen', 'archived', 'deleted')),
  status_reason text,
  baza_maosh numeric not null default 0,
  initial_debt numeric not null default 0,
  credit_limit numeric,
  work_start_time time not null default '09:00',
  work_end_time time not null default '18:00',
  hired_at timestamptz,
  first_name text,
  last_name text,
  goal text,
  birth_date date,
  submitted_at timestamptz,
  archived_at timestamptz,
  archived_by uuid,
  archive_reason text,
  created_at timestamptz not null default app_now(),
  constraint profiles_branch_check check (role = 'direktor' or branch_id is not null),
  constraint profiles_login_check check (user_id is null or username is not null)
);
create unique index profiles_username_key on profiles (pharmacy_id, lower(username));
create index on profiles (branch_id);
create index on profiles (lower(email));

create view user_roles with (security_invoker) as
  select user_id, role from profiles where user_id is not null;

create table security_audit_log (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  target_user_id uuid not null,
  actor_user_id uuid default auth.uid(),
  action text not null check (action in ('email_change', 'password_reset', 'sign_out_all', 'status_change')),
  old_value text,
  new_value text,
  ip_address text,
  user_agent text,
  created_at timestamptz not null default app_now()
);
create index on security_audit_log (target_user_id, created_at);

create table login_attempts (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  identifier text not null,
  ip_address text,
  attempt_count int not null default 0,
  last_attempt_at timestamptz not null default app_now(),
  blocked_until timestamptz
);
create unique index login_attempts_identifier_key on login_attempts (pharmacy_id, lower(identifier));

create table leave_requests (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  user_id uuid not null references profiles (user_id) on delete cascade,
  boshlanish_sana date not null,
  tugash_sana date not null,
  sabab text,
  status text not null default 'kutilmoqda' check (status in ('kutilmoqda', 'tasdiqlangan', 'bekor', 'auto_rejected')),
  decided_by uuid references profiles (user_id) on delete set null,
  decided_at timestamptz,
  decision_note text,
  updated_at timestamptz,
  created_at timestamptz not null default app_now()
);
create index on leave_requests (user_id);
create index on leave_requests (created_at) where status = 'kutilmoqda';

-- What an employee asks for, as he typed it; everybody works with the row of `requests` that it becomes.
create table sorovlar (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  user_id uuid not null,
  turi text not null,
  sarlavha text not null check (sarlavha <> ''),
  izoh text,
  miqdor numeric,
  sana_boshlanish date not null,
  sana_tugash date not null,
  status text not null default 'pending',
  created_at timestamptz not null default app_now()
);

create table requests (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  user_id uuid not null,
  branch_id uuid references branches,
  request_type text not null,
  title text not null,
  note text,
  amount numeric,
  start_date date,
  end_date date,
  status text not null default 'pending' check (status in ('pending', 'approved', 'rejected')),
  decided_by uuid,
  decided_at timestamptz,
  reviewed_by_name text,
  reviewed_by_role text,
  rejection_reason text,
  client_event_id uuid unique,
  created_at timestamptz not null default app_now()
);
create index on requests (status, created_at);
create index on requests (user_id);

create table employment_contracts (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  employee_user_id uuid not null,
  branch_id uuid references branches,
  employee_name text not null,
  position text,
  work_days text,
  rest_days text,
  work_start time,
  work_end time,
  fixed_salary numeric not null default 0,
  bonus_amount numeric not null default 0,
  kpi_total numeric not null default 100,
  responsibilities text,
  bonus_rules text,
  kpi_rows jsonb not null default '[]',
  agreed_to_terms boolean not null default false,
  employee_signature_url text check (length(employee_signature_url) <= 100000),
  director_signature_url text check (length(director_signature_url) <= 100000),
  employee_signed_at timestamptz,
  submitted_at timestamptz,
  last_resubmitted_at timestamptz,
  submission_count int not null default 0,
  status text not null default 'draft' check (status in ('draft', 'submitted', 'rejected', 'approved', 'archived', 'cancelled')),
  rejection_reason text,
  stamp_url text,
  pdf_url text,
  jpg_url text,
  decided_by uuid,
  decided_at timestamptz,
  created_at timestamptz not null default app_now()
);
create index on employment_contracts (employee_user_id, created_at);
