create policy read on telegram_backups for select using ((select is_director()));
create policy read on module_guides for select using (true);

-- device_tokens ----------------------------------------------------------------------------------------------------------
-- A phone has one token, and it belongs to whoever has signed in there last: a push must not reach the one before him.

create policy read_own on device_tokens for select using (user_id = (select auth.uid()));
create policy switch_off_own on device_tokens for update using (user_id = (select auth.uid()));
grant update (is_active) on device_tokens to authenticated;

create function register_device_token(_token text, _device_name text, _app_version text) returns void
language plpgsql security definer set search_path = public, app as $$
begin
  perform check_right(my_pharmacy() is not null);
  if btrim(coalesce(_token, '')) = '' then
    raise exception 'Qurilma tokeni bo‘sh';
  end if;
  insert into device_tokens (pharmacy_id, user_id, token, device_name, app_version, last_seen_at)
  values (my_pharmacy(), auth.uid(), _token, nullif(_device_name, ''), nullif(_app_version, ''), app_now())
  on conflict (token) do update set
    pharmacy_id = excluded.pharmacy_id, user_id = excluded.user_id, device_name = excluded.device_name,
    app_version = excluded.app_version, is_active = true, last_seen_at = excluded.last_seen_at;
end $$;
grant execute on function register_device_token to authenticated;

-- Who signs out without a network leaves no session behind. Once it is back, the phone is known by its token, which nobody else has.
create function release_device_token(_token text, _user_id uuid) returns void
language sql security definer set search_path = public, app as $$
  update device_tokens set is_active = false where token = _token and user_id = _user_id
$$;
grant execute on function release_device_token to anon, authenticated;

-- printer_devices --------------------------------------------------------------------------------------------------------
-- Each phone reports its printer, so that the director sees those of all branches.

create policy read on printer_devices for select using (
  (select is_director()) or user_id = (select auth.uid()) or branch_id = (select managed_branch())
);
create policy insert_own on printer_devices for insert with check (user_id = (select auth.uid()));
create policy update_own on printer_devices for update using (user_id = (select auth.uid()));
grant
  insert (user_id, device_id, branch_id, printer_name, printer_address, paper_width, status, last_checked_at, last_printed_at),
  update (user_id, device_id, branch_id, printer_name, printer_address, paper_width, status, last_checked_at, last_printed_at)
on printer_devices to authenticated;

create function app.note_update() returns trigger language plpgsql as $$
begin
  new.updated_at := app.app_now();
  return new;
end $$;
create trigger note_update before update on printer_devices for each row execute function app.note_update();

-- Archive ----------------------------------------------------------------------------------------------------------------
-- What is archived stays, and the director can bring it back. What else changes then, such as the state of a person or a campaign,
-- follows from `archived_at` in the area of the table.

-- The table that holds records of this kind, and the record as it is.
create function app.archive_item(entity_type text, entity_id uuid, out table_name text, out item jsonb)
language plpgsql set search_path = public, app as $$
begin
  table_name := case entity_type
    when 'employee' then 'profiles'
    when 'manager' then 'profiles'
    when 'branch' then 'branches'
    when 'supplier' then 'suppliers'
    when 'doctor' then 'doctors'
    when 'motivation' then 'motivation_campaigns'
  end;
  if table_name is not null then
    perform take_turn();
    execute format('select to_jsonb(t) from %I t where id = $1 and pharmacy_id = my_pharmacy() for update', table_name)
      into item using entity_id;
  end if;
  if item is null then
    raise exception 'Yozuv topilmadi';
  end if;
end $$;

create function archive_entity(_entity_type text, _entity_id uuid, _reason text) returns void
language plpgsql security definer set search_path = public, app as $$
declare
  found_item record;
begin
  perform check_right(is_director() or (managed_branch() is not null and _entity_type in ('supplier', 'motivation')));
  found_item := archive_item(_entity_type, _entity_id);
  perform check_right(case
    when is_director() then found_item.item ->> 'user_id' is distinct from auth.uid()::text
    -- A distributor without a branch belongs to all of them.
    else coalesce(found_item.item ->> 'branch_id' = managed_branch()::text, _entity_type = 'supplier')
  end);
  execute format(
    'update %I set archived_at = app_now(), archived_by = auth.uid(), archive_reason = $2 where id = $1 and archived_at is null',
    found_item.table_name
  ) using _entity_id, _reason;
end $$;

create function restore_entity(_entity_type text, _entity_id uuid, _back_on date default null) returns void
language plpgsql security definer set search_path = public, app as $$
declare
  found_item record;
begin
  perform check_right(is_director());
  found_item := archive_item(_entity_type, _entity_id);
  if found_item.table_name = 'profiles' then
    perform take_day_back(jsonb_populate_record(null::profiles, found_item.item), _back_on);
  end if;
  execute format(
    'update %I set archived_at = null, archived_by = null, archive_reason = null where id = $1 and archived_at is not null',
    found_item.table_name
  ) using _entity_id;
end $$;

grant execute on function archive_entity, restore_entity to authenticated;

-- As among the tables, but for the reasons of people, whose column is hidden.
create or replace view v_archive_items with (security_invoker) as
  select * from (
    select
      case when role = 'menejer' then 'manager' else 'employee' end as entity_type,
      id as entity_id, ism as title, telefon as subtitle, archived_at, branch_id, archived_by, (whole_profile(id)).archive_reason as reason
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

grant all on app.telegram_bots to service_role;
