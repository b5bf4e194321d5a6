-- profiles ---------------------------------------------------------------------------------------------------------------
-- Its own fence instead of the usual one: everybody sees his own row, whatever its status, because the status screen stands on it.
-- Roles, wages and branches change only through procedures; else an employee could make himself director.

create policy tenant on profiles as restrictive using (user_id = (select auth.uid()) or pharmacy_id = (select my_pharmacy()));
create policy read on profiles for select using (true);
create policy update_login_and_picture on profiles for update using (user_id = (select auth.uid()) or (select is_director()));
grant update (username, avatar_url, avatar_type) on profiles to authenticated;

create function app.complete_profile() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  new.email := new.username || '@' || (select code from pharmacies where id = new.pharmacy_id);

  if tg_op = 'UPDATE' then
    if new.archived_at is distinct from old.archived_at then
      new.employee_status := case when new.archived_at is null then 'active' else 'archived' end;
      new.status_reason := new.archive_reason;
    elsif new.employee_status <> old.employee_status then
      new.archived_at := case when new.employee_status = 'archived' then app_now() end;
    end if;
  end if;
  if new.archived_at is null then
    new.archived_by := null;
    new.archive_reason := null;
  end if;
  return new;
end $$;
create trigger complete before insert or update on profiles for each row execute function app.complete_profile();

create function app.log_login_change() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  insert into security_audit_log (pharmacy_id, target_user_id, action, old_value, new_value)
  values (new.pharmacy_id, new.user_id, 'email_change', old.username, new.username);
  return null;
end $$;
create trigger log_login_change after update on profiles for each row
  when (old.username is distinct from new.username and new.user_id is not null) execute function app.log_login_change();

create function app.end_sessions() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  delete from auth.sessions where account_id = new.user_id;
  return null;
end $$;
create trigger end_sessions after update on profiles for each row
  when (new.status in ('blocked', 'disabled') and old.status <> new.status) execute function app.end_sessions();

create function is_username_available(_username text) returns boolean
language sql stable security definer set search_path = public, app as $$
  select not exists (select from profiles where pharmacy_id = my_pharmacy() and lower(username) = lower(_username))
$$;

create function has_role(_user_id uuid, _role text) returns boolean
language sql stable security definer set search_path = public, app as $$
  select exists (select from profiles where pharmacy_id = my_pharmacy() and user_id = _user_id and role = _role)
$$;

-- How much would lose its author. Nothing at all allows the director to delete an account for good. The screen shows the names, with a
-- blank for the underscore.
create function user_history_counts(_user_id uuid) returns jsonb
language plpgsql stable security definer set search_path = public, app as $$
begin
  perform check_right(is_director() and exists (select from profiles where user_id = _user_id and pharmacy_id = my_pharmacy()));
  return jsonb_build_object(
    'sales', (select count(*) from sales where user_id = _user_id),
    'customer_returns', (select count(*) from customer_returns where _user_id in (created_by, employee_id)),
    'cash_collections', (select count(*) from cash_collections where submitted_by = _user_id),
    'expenses', (select count(*) from expenses where created_by = _user_id),
    'supplier_transactions', (select count(*) from supplier_transactions where created_by = _user_id),
    'client_debts', (select count(*) from client_debts where created_by_employee_id = _user_id),
    'client_payments', (select count(*) from client_debt_payments where _user_id in (paid_by, received_by_employee_id)),
    'attendance', (select count(*) from attendance where user_id = _user_id),
    'salary_payments', (select count(*) from salary_payments where user_id = _user_id),
    'employee_bonuses', (select count(*) from employee_bonuses where user_id = _user_id),
    'employee_loans', (select count(*) from employee_loans where user_id = _user_id),
    'motivation_sales', (select count(*) from motivation_sales where employee_id = _user_id),
    'srog_sales', (select count(*) from srog_sales where user_id = _user_id),
    'doctor_payments', (select count(*) from doctor_bonus_payments where paid_by = _user_id),
    'contracts', (select count(*) from employment_contracts where employee_user_id = _user_id and status <> 'draft')
  );
end $$;

grant execute on function is_username_available, has_role, user_history_counts to authenticated;

-- What happened to logins ------------------------------------------------------------------------------------------------

create policy read on security_audit_log for select using ((select is_director()));
create policy read on login_attempts for select using ((select is_director()));

-- Bucket avatars: <account id>/<ms>.<ext> --------------------------------------------------------------------------------

create policy avatars on storage.objects using (
  bucket = 'avatars' and split_part(path, '/', 1) in (select user_id::text from profiles where user_id = auth.uid() or (select is_director()))
);
