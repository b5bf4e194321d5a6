create table ai_signals (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  user_id uuid default auth.uid(),
  signal_type text not null check (signal_type in ('abandon', 'choice_selected', 'rephrase', 'slow', 'positive')),
  query_id uuid,
  meta jsonb not null default '{}',
  created_at timestamptz not null default app_now()
);

create table ai_feedback (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  user_id uuid default auth.uid(),
  query_id uuid,
  question text,
  error_type text not null check (error_type in ('Summa noto''g''ri', 'Boshqa narsa tushunildi', 'Ma''lumot eskirgan', 'Boshqa')),
  comment text check (length(comment) <= 1000),
  created_at timestamptz not null default app_now()
);

create table ai_logs (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  layer text not null,
  ms int not null,
  question text,
  created_at timestamptz not null default app_now()
);
create index on ai_logs (created_at);

create table ai_glossary (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  phrase text not null,
  intent text check (
    intent in (
      'sales', 'expenses', 'suppliers_debt', 'client_debts', 'attendance_absent', 'attendance_late', 'attendance_present',
      'employees', 'branches'
    )
  ),
  entity_name text,
  occurrences int not null default 1,
  status text not null default 'pending' check (status in ('pending', 'approved', 'rejected')),
  updated_at timestamptz not null default app_now(),
  unique (pharmacy_id, phrase)
);

create table ai_unrecognized (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  question_norm text not null,
  sample text,
  count int not null default 1,
  reason text,
  assigned_intent text check (
    assigned_intent in (
      'sales', 'expenses', 'suppliers_debt', 'client_debts', 'attendance_absent', 'attendance_late', 'attendance_present',
      'employees', 'branches'
    )
  ),
  unique (pharmacy_id, question_norm)
);

-- The pharmacy's key for a language model, and what it may cost. The key itself is not kept: there is no service here that would take it.
create table app.ai_settings (
  pharmacy_id uuid primary key default app.my_pharmacy() references pharmacies,
  status text not null default 'none' check (status in ('ok', 'invalid', 'no_balance', 'error', 'unknown', 'none')),
  source text not null default 'none',
  last4 text,
  status_message text,
  checked_at timestamptz,
  monthly_usd numeric not null default 8 check (monthly_usd between 1 and 100),
  model text not null default 'gpt-4o-mini' check (model in ('gpt-4o-mini', 'gpt-4.1-mini')),
  spent_usd numeric not null default 0
);
