create table notification_broadcasts (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  title text not null,
  message text not null,
  importance text not null default 'normal' check (importance in ('normal', 'high')),
  link text,
  audience_type text not null check (audience_type in ('all', 'branches', 'users')),
  audience_ids uuid[] not null default '{}',
  recipient_count int not null default 0,
  created_by uuid,
  created_at timestamptz not null default app_now()
);

create table notifications (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  user_id uuid not null,
  title text not null,
  message text,
  type text not null default 'info',
  link text,
  is_read boolean not null default false,
  data jsonb,
  broadcast_id uuid references notification_broadcasts,
  created_at timestamptz not null default app_now()
);
create index on notifications (user_id, created_at);
create index on notifications (user_id) where not is_read;
create index on notifications (broadcast_id) where broadcast_id is not null;

create table notification_preferences (
  user_id uuid primary key default auth.uid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  notify_daily_report boolean not null default true,
  notify_salary boolean not null default true,
  notify_requests boolean not null default true,
  notify_general boolean not null default true,
  show_amounts boolean not null default false,
  updated_at timestamptz not null default app_now()
);

create table chats (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  type text not null check (type in ('private', 'group', 'branch', 'global')),
  name text,
  branch_id uuid references branches,
  created_by uuid,
  last_message_text text,
  last_message_at timestamptz
);
create unique index chats_global_key on chats (pharmacy_id) where type = 'global';
create unique index chats_branch_key on chats (branch_id) where type = 'branch';

create table chat_members (
  chat_id uuid references chats on delete cascade,
  user_id uuid,
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  last_read_at timestamptz,
  primary key (chat_id, user_id)
);
create index on chat_members (user_id);

create table messages (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  chat_id uuid not null references chats on delete cascade,
  sender_id uuid not null,
  text text,
  image_url text,
  sticker text,
  message_type text not null default 'text' check (message_type in ('text', 'image', 'sticker')),
  created_at timestamptz not null default app_now()
);
create index on messages (chat_id, created_at);

-- How a day on which a branch's second cash fell short was settled.
create table kamomad_actions (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  branch_id uuid not null references branches,
  sana date not null,
  action text not null check (action in ('fill', 'not_shortage')),
  amount numeric not null check (amount > 0),
  source text check (source in ('direktor', 'filial', 'xodim_qarzi')),
  employee_id uuid,
  izoh text,
  status text not null default 'pending' check (status in ('pending', 'approved', 'rejected')),
  reject_reason text,
  created_by uuid,
  created_at timestamptz not null default app_now()
);
create index on kamomad_actions (branch_id, sana);

create table notification_templates (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  template_key text not null,
  channel text not null check (channel in ('sms', 'push')),
  title text,
  description text,
  body text not null,
  is_active boolean not null default true,
  variables text[],
  body_v2 text,
  v2_status text check (v2_status in ('tayyorlanmoqda', 'moderatsiyada', 'tasdiqlangan', 'rad_etildi', 'faol')),
  body_prev text,
  unique (pharmacy_id, template_key)
);

create table notification_outbox (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid not null default my_pharmacy() references pharmacies,
  channel text not null check (channel in ('sms', 'push')),
  status text not null default 'queued' check (status in ('queued', 'sending', 'sent', 'delivered', 'failed', 'cancelled')),
  attempts int not null default 0,
  last_error text,
  scheduled_at timestamptz not null default app_now(),
  sent_at timestamptz,
  template_key text not null,
  related_type text,
  related_id uuid,
  recipient_name text,
  recipient_phone text,
  recipient_extra jsonb,
  variables jsonb,
  rendered_body text,
  created_at timestamptz not null default app_now()
);
create index on notification_outbox (scheduled_at) where status = 'queued';
create index on notification_outbox (channel, created_at);
create index on notification_outbox (related_id);

-- The accounts at the SMS operators: only what the director may see again. Keys and passwords are not kept.
create table app.sms_accounts (
  pharmacy_id uuid,
  provider text check (provider in ('eskiz', 'smsxabarnoma')),
  hint text not null,
  sender text,
  balance numeric not null default 150000,
  primary key (pharmacy_id, provider)
);
