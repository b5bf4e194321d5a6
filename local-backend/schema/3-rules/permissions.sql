-- user_permissions -------------------------------------------------------------------------------------------------------

create policy read_own on user_permissions for select using ((select is_director()) or user_id = (select auth.uid()));
create policy insert_by_director on user_permissions for insert with check (
  (select is_director()) and user_id in (select user_id from profiles)
);
create policy update_by_director on user_permissions for update using ((select is_director()));
grant
  insert (user_id, permission_key, enabled, config, updated_by),
  update (user_id, permission_key, enabled, config, updated_by)
on user_permissions to authenticated;

-- Whether the caller may pay distributors from this source: "branch", "click" and "uyga" are money of the branch, "director" is not. The right
-- is shown for managers only, so it ends with being one.
create function app.may_pay(source text, branch uuid) returns boolean
language plpgsql stable security definer set search_path = public, app as $$
declare
  config jsonb := (
    select p.config from user_permissions p
    where p.user_id = auth.uid() and p.pharmacy_id = my_pharmacy() and permission_key = 'supplier_payment' and enabled
      and my_role() = 'menejer'
  );
  sources jsonb := config -> 'sources';
begin
  return is_director() or coalesce(
    -- Who may pay from the second cash may also pay from the till.
    'true' in (sources ->> source, case when source = 'branch' then sources ->> 'uyga' end)
      and (source = 'director' or is_own_branch(branch) and case config ->> 'branch_scope'
        when 'all' then true
        when 'selected' then config -> 'branch_ids' ? branch::text
        else branch = my_branch()
      end),
    false
  );
end $$;
grant execute on function app.may_pay to authenticated;

-- permission_audit_log ---------------------------------------------------------------------------------------------------

create policy read_by_director on permission_audit_log for select using ((select is_director()));

create function app.log_permission() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  old_enabled boolean;
  old_config jsonb;
begin
  if tg_op = 'UPDATE' then
    old_enabled := old.enabled;
    old_config := old.config;
    if (old_enabled, old_config) is not distinct from (new.enabled, new.config) then
      return null;
    end if;
  end if;
  insert into permission_audit_log (pharmacy_id, target_user_id, permission_key, old_enabled, new_enabled, old_config, new_config)
  values (new.pharmacy_id, new.user_id, new.permission_key, old_enabled, new.enabled, old_config, new.config);
  return null;
end $$;
create trigger log_permission after insert or update on user_permissions for each row execute function app.log_permission();
