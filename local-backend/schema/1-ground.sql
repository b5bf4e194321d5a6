-- What every area stands on: the callers' roles, the private schemas, the clock, and who is asking.

-- Roles belong to the whole server: another database of it may have them already.
do $$
declare r record;
begin
  for r in select * from (values ('anon', ''), ('authenticated', ''), ('service_role', 'bypassrls')) roles (name, more) loop
    if to_regrole(r.name) is null then
      execute format('create role %I nologin %s', r.name, r.more);
    end if;
  end loop;
end $$;

-- Nobody may run a new function unless it is granted by name.
alter default privileges revoke execute on functions from public;
-- Signed-in users may read whole tables, where the row rules decide the rows. They write nothing but the columns that an area grants.
alter default privileges in schema public grant select on tables to authenticated;
alter default privileges in schema public grant all on tables to service_role;
alter default privileges grant execute on functions to service_role;

-- `app` holds the helpers of rules and triggers. Only schema `public` can be reached from outside.
create schema app;
grant usage on schema app to anon, authenticated, service_role;

-- Ids that grow with the clock; PostgreSQL has them from version 18 on.
do $$
begin
  if to_regproc('pg_catalog.uuidv7') is null then
    create function app.uuidv7() returns uuid language sql volatile as $f$
      select (
        lpad(to_hex(us / 1000), 12, '0') || '7' || lpad(to_hex(us % 1000 * 4096 / 1000), 3, '0')
          || right(replace(gen_random_uuid()::text, '-', ''), 16)
      )::uuid
      from (select (extract(epoch from clock_timestamp()) * 1000000)::bigint) clock (us)
    $f$;
    grant execute on function app.uuidv7 to anon, authenticated;
  end if;
end $$;

-- Accounts -------------------------------------------------------------------------------------------------------------

create schema auth;
grant usage on schema auth to anon, authenticated, service_role;

create table auth.accounts (
  id uuid primary key default gen_random_uuid(),
  password_hash text not null,
  created_at timestamptz not null default now()
);

create table auth.sessions (
  id uuid primary key default gen_random_uuid(),
  account_id uuid not null references auth.accounts on delete cascade,
  created_at timestamptz not null default now()
);
create index on auth.sessions (account_id);

-- A refresh token serves until the phone has used the next one, since the answer that brought it may have been lost; only its hash is kept.
create table auth.refresh_tokens (
  token_hash text primary key,
  session_id uuid not null references auth.sessions on delete cascade,
  created_at timestamptz not null default now(),
  used_at timestamptz
);
create index on auth.refresh_tokens (session_id);

-- Wakes the change feeds: those of an ended session close at once.
create function auth.tell_end() returns trigger language plpgsql as $$
begin
  notify changes;
  return null;
end $$;
create trigger tell_end after delete on auth.sessions execute function auth.tell_end();

create function auth.claims() returns jsonb language sql stable as $$
  select coalesce(nullif(current_setting('request.jwt.claims', true), ''), '{}')::jsonb
$$;

-- The account that is asking; null without a session.
create function auth.uid() returns uuid language sql stable as $$
  select (auth.claims() ->> 'sub')::uuid
$$;

grant execute on function auth.claims(), auth.uid() to anon, authenticated;

-- The gateway's own ------------------------------------------------------------------------------------------------------

create schema gateway;

create table gateway.settings (key text primary key, value text not null);

-- One row: the last of the changes that this database has got, and which rules were loaded last. Its functions are those that stay when
-- other rules come.
create table gateway.schema_version (
  changes int not null default 0,
  rules text not null default '',
  functions regprocedure[] not null default '{}'
);
insert into gateway.schema_version default values;

create table gateway.change_log (
  seq bigint generated always as identity primary key,
  at timestamptz not null default clock_timestamp(),
  tbl text not null,
  op text not null,
  new jsonb,
  old jsonb
);

create function gateway.log_change() returns trigger language plpgsql security definer as $$
begin
  insert into gateway.change_log (tbl, op, new, old)
  values (tg_table_name, tg_op, case when tg_op <> 'DELETE' then to_jsonb(new) end, case when tg_op <> 'INSERT' then to_jsonb(old) end);
  notify changes; -- arrives once a transaction, after its commit
  return null;
end $$;

-- Work that the gateway starts by itself: at its start, and then every so many seconds. Areas add their rows.
create table gateway.jobs (
  procedure regproc primary key,
  every_seconds int not null check (every_seconds > 0)
);

-- Clock ------------------------------------------------------------------------------------------------------------------
-- All rules ask these two, never now(): the demo and the tests play days in their order by setting app.now in a transaction.

create function app.app_now() returns timestamptz language sql stable as $$
  select coalesce(nullif(current_setting('app.now', true), '')::timestamptz, now())
$$;

create function app.app_today() returns date language sql stable as $$
  select (app.app_now() at time zone 'Asia/Tashkent')::date
$$;

-- Who is asking ----------------------------------------------------------------------------------------------------------
-- All of these answer null or false for accounts that are not approved and active: such a person sees his own profile and the name
-- of his pharmacy on a status screen, and nothing else.
-- In row rules write (select my_pharmacy()), not the bare call: then it runs once a query and not once a row.

create function app.my_pharmacy() returns uuid language plpgsql stable security definer set search_path = public, app as $$
begin
  return (select pharmacy_id from profiles where user_id = auth.uid() and status = 'approved' and employee_status = 'active');
end $$;

create function app.my_role() returns text language plpgsql stable security definer set search_path = public, app as $$
begin
  return (select role from profiles where user_id = auth.uid() and status = 'approved' and employee_status = 'active');
end $$;

create function app.my_branch() returns uuid language plpgsql stable security definer set search_path = public, app as $$
begin
  return (select branch_id from profiles where user_id = auth.uid() and status = 'approved' and employee_status = 'active');
end $$;

create function app.is_director() returns boolean language sql stable as $$
  select coalesce(app.my_role() = 'direktor', false)
$$;

-- The branch that the caller manages; null for everybody but a manager.
create function app.managed_branch() returns uuid language sql stable as $$
  select case when app.my_role() = 'menejer' then app.my_branch() end
$$;

create function app.may_write() returns boolean language sql stable as $$
  select app.my_pharmacy() is not null
$$;

-- One write of a pharmacy at a time, as on a single connection: a record locks itself first and its branch's balances after that, and another
-- one the other way round. Every write waits here by a trigger (4-close.sql); a procedure that locks rows before it writes calls this first.
create function app.take_turn(pharmacy uuid default app.my_pharmacy()) returns void language plpgsql as $$
begin
  perform pg_advisory_xact_lock(hashtextextended(pharmacy::text, 0));
end $$;

create function app.wait_for_turn() returns trigger language plpgsql security definer as $$
begin
  perform app.take_turn();
  return null;
end $$;

grant execute on function app.app_now(), app.app_today(), app.my_pharmacy(), app.my_role(), app.my_branch(), app.managed_branch(),
  app.may_write(), app.is_director() to anon, authenticated;

-- Files ----------------------------------------------------------------------------------------------------------------

create schema storage;
grant usage on schema storage to anon, authenticated, service_role;

create table storage.buckets (
  name text primary key,
  public boolean not null default false
);

insert into storage.buckets (name, public) values
  ('app-updates', true), ('pharmacy-logos', true), ('avatars', true), ('motivation-medicines', true),
  ('contracts', false), ('branch-images', false), ('customer-uploads', false), ('chat-media', false), ('debt-attachments', false);

-- Each bucket's area writes permissive row rules about roles and folders for its objects; the fence around the pharmacy stands here.
-- The content itself lies in a file beside the database, under the name in `content`.
create table storage.objects (
  id uuid primary key default gen_random_uuid(),
  pharmacy_id uuid default app.my_pharmacy(),
  bucket text not null references storage.buckets,
  path text not null,
  owner uuid default auth.uid(),
  content uuid not null unique,
  content_type text not null,
  cache_control text not null default 'max-age=3600',
  size bigint not null,
  created_at timestamptz not null default now(),
  updated_at timestamptz not null default now(),
  unique (bucket, path)
);
alter table storage.objects enable row level security;
create policy tenant on storage.objects as restrictive using (pharmacy_id = (select app.my_pharmacy()));

grant select on storage.buckets to anon, authenticated;
grant select, insert, update, delete on storage.objects to authenticated;
grant all on storage.buckets, storage.objects to service_role;
