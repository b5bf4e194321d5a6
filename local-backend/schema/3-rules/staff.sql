-- profiles ---------------------------------------------------------------------------------------------------------------
-- Its own fence instead of the usual one: everybody sees his own row, whatever its status, because the status screen stands on it.
-- Roles, wages and branches change only through procedures; else an employee could make himself director.

create policy tenant on profiles as restrictive using (user_id = (select auth.uid()) or pharmacy_id = (select my_pharmacy()));
create policy read on profiles for select using (true);
create policy update_login_and_picture on profiles for update using (user_id = (select auth.uid()) or (select is_director()));
grant update (username, avatar_url, avatar_type) on profiles to authenticated;

-- Colleagues do not see what somebody earns, what he owed when he came, and why he was refused, frozen or archived. The functions below tell it
-- to himself and to those who lead him.
call app.hide('profiles', 'baza_maosh', 'initial_debt', 'rejection_reason', 'status_reason', 'archive_reason');

create function staff_pay() returns table (id uuid, user_id uuid, baza_maosh numeric, initial_debt numeric)
language sql stable security definer set search_path = public, app as $$
  select id, user_id, baza_maosh, initial_debt from profiles
  where pharmacy_id = (select my_pharmacy())
    and ((select is_director()) or user_id = (select auth.uid()) or branch_id = (select managed_branch()))
$$;
comment on function staff_pay is '@nullable user_id';
grant execute on function staff_pay to authenticated;

-- Requests get these two in place of the hidden columns.
create function rejection_reason(profiles) returns text language sql stable as $$ select (app.whole_profile($1.id)).rejection_reason $$;
create function status_reason(profiles) returns text language sql stable as $$ select (app.whole_profile($1.id)).status_reason $$;
grant execute on function rejection_reason, status_reason to authenticated;

-- The hours with which somebody begins at a branch. His night ends with the day on which it began, and nobody works round the clock.
create function app.hours_at(branch branches, out starts time, out ends time) language sql immutable as $$
  select case when is_usual then '09:00' else branch.work_start end, case when is_usual then '18:00' when ends_late then '23:59' else branch.work_end end
  from (select branch.work_end <= branch.work_start as ends_late,
    branch.id is null or branch.work_start = branch.work_end or branch.work_end - branch.work_start >= interval '23:59' as is_usual) kind
$$;

create function app.complete_profile() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  new.email := new.username || '@' || (select code from pharmacies where id = new.pharmacy_id);

  -- Who asks for an account by himself has not chosen his hours.
  if tg_op = 'INSERT' and new.status = 'pending' and new.branch_id is not null then
    select starts, ends into new.work_start_time, new.work_end_time from branches b, hours_at(b) where id = new.branch_id;
  end if;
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

-- Who is frozen or archived can no longer say that he goes.
create function app.end_work() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform close_expired_sessions(new.user_id);
  update attendance
  set ketdim_vaqt = app_now(), status = 'auto_closed', auto_checkout = true, auto_closed_at = app_now(), needs_review = true
  where user_id = new.user_id and ketdim_vaqt is null;
  return null;
end $$;
create trigger end_work after update on profiles for each row
  when (old.employee_status = 'active' and new.employee_status <> 'active') execute function app.end_work();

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
    'contracts', (select count(*) from employment_contracts where employee_user_id = _user_id and status <> 'draft'),
    'requests', (select count(*) from requests where user_id = _user_id),
    'leave_requests', (select count(*) from leave_requests where user_id = _user_id)
  );
end $$;

grant execute on function is_username_available, has_role, user_history_counts to authenticated;

-- The director's work with people -----------------------------------------------------------------------------------------

-- A person of the caller's pharmacy, for his director alone.
create function app.found_person(account uuid, profile uuid default null) returns profiles
language plpgsql set search_path = public, app as $$
declare
  person profiles;
begin
  perform check_right(is_director());
  perform take_turn();
  select * into person from profiles where (user_id = account or id = profile) and pharmacy_id = my_pharmacy() for update;
  if person.id is null then
    raise exception 'Xodim topilmadi';
  end if;
  return person;
end $$;

create function admin_update_user(
  _profile_id uuid, _ism text, _role text, _branch_id uuid, _telefon text, _baza numeric, _start time, _end time,
  _initial_debt numeric, _hired_date date,
  _seen jsonb default null, -- the same values by the names of their columns
  _corrects_salary boolean default false -- also of the periods that ended unpaid
) returns void language plpgsql security definer set search_path = public, app as $$
declare
  person profiles := found_person(null, _profile_id);
  changed profiles := jsonb_populate_record(person, merge_changes(to_jsonb(person), _seen, jsonb_build_object(
    'ism', _ism, 'role', _role, 'branch_id', _branch_id, 'telefon', _telefon, 'baza_maosh', _baza, 'work_start_time', _start,
    'work_end_time', _end, 'initial_debt', _initial_debt, 'hired_at', (_hired_date + time '09:00') at time zone 'Asia/Tashkent'
  )));
begin
  -- Only the director himself can be the last one: whoever asks is one.
  if person.user_id = auth.uid() and changed.role <> 'direktor' and not exists (
    select from profiles where pharmacy_id = my_pharmacy() and role = 'direktor' and status = 'approved' and employee_status = 'active'
      and id <> person.id
  ) then
    raise exception 'Dorixonada kamida bitta direktor qolishi kerak';
  end if;
  update profiles set
    ism = changed.ism, role = changed.role, branch_id = changed.branch_id, telefon = changed.telefon, baza_maosh = changed.baza_maosh,
    work_start_time = changed.work_start_time, work_end_time = changed.work_end_time, initial_debt = changed.initial_debt,
    hired_at = changed.hired_at
  where id = person.id;
  if _corrects_salary and changed.baza_maosh <> person.baza_maosh then
    perform correct_salary(p) from profiles p where id = person.id;
  end if;
end $$;

create function set_employee_status(_target_user_id uuid, _new_status text, _reason text, _back_on date default null) returns void
language plpgsql security definer set search_path = public, app as $$
declare
  person profiles := found_person(_target_user_id);
begin
  perform check_right(person.user_id <> auth.uid() and _new_status in ('active', 'frozen', 'archived'));
  if _new_status = 'active' then
    perform take_day_back(person, _back_on);
  end if;
  update profiles set employee_status = _new_status, status_reason = _reason, archived_by = auth.uid(), archive_reason = _reason
  where id = person.id;
end $$;

-- Two directors may have the same registration open: the first one decides.
create function app.decide_registration(account uuid, decision text, reason text) returns void
language plpgsql set search_path = public, app as $$
declare
  person profiles := found_person(account);
begin
  if person.status <> 'pending' then
    raise exception 'So''rov allaqachon ko''rib chiqilgan';
  end if;
  -- He has his account from now on, and nobody misses him before.
  update profiles set status = decision, rejection_reason = reason, created_at = app_now() where id = person.id;
end $$;

create function approve_pending_user(_user_id uuid) returns void language plpgsql security definer set search_path = public, app as $$
begin
  perform decide_registration(_user_id, 'approved', null);
end $$;

create function reject_pending_user(_user_id uuid, _reason text) returns void
language plpgsql security definer set search_path = public, app as $$
begin
  perform decide_registration(_user_id, 'rejected', _reason);
end $$;

grant execute on function admin_update_user, set_employee_status, approve_pending_user, reject_pending_user to authenticated;

-- The rest needs the accounts themselves, which only server functions reach; they call these first.

create function app.hire_person(account uuid, person jsonb) returns void
language plpgsql security definer set search_path = public, app as $$
begin
  perform check_right(is_director());
  insert into profiles (
    user_id, ism, username, role, branch_id, telefon, baza_maosh, initial_debt, work_start_time, work_end_time, hired_at
  )
  select account, ism, username, role, branch_id, telefon, coalesce(baza_maosh, 0), coalesce(initial_debt, 0),
    coalesce(work_start_time, starts), coalesce(work_end_time, ends), hired_at
  from jsonb_populate_record(null::profiles, person) p, hours_at((select b from branches b where id = p.branch_id));
exception when unique_violation then
  raise exception 'Bu login band';
end $$;

-- His records stay under his account id. A debt without a debtor would never be paid, so nobody can lend any more what he has asked for.
create function app.remove_person(account uuid) returns void language plpgsql security definer set search_path = public, app as $$
declare
  person profiles := found_person(account);
begin
  perform check_right(person.user_id <> auth.uid());
  if exists (select from employee_loans where user_id = person.user_id and not is_deleted and qoldiq > 0) then
    raise exception 'Xodimning to''lanmagan qarzi bor: uni o''chirib bo''lmaydi, arxivlang';
  end if;
  delete from employment_contracts where employee_user_id = person.user_id and status = 'draft';
  delete from requests where user_id = person.user_id and status = 'pending';
  delete from profiles where id = person.id;
end $$;

-- Notes what a director does to an account, and sets its status when that is what he changes.
create function app.change_account(account uuid, action text, new_status text, address text, device text) returns void
language plpgsql security definer set search_path = public, app as $$
declare
  person profiles := found_person(account);
begin
  if action = 'status_change' then
    perform check_right(person.user_id <> auth.uid() and new_status in ('approved', 'blocked', 'disabled'));
    update profiles set status = new_status where id = person.id;
  end if;
  insert into security_audit_log (target_user_id, action, old_value, new_value, ip_address, user_agent)
  values (account, action, case when action = 'status_change' then person.status end, new_status, address, device);
end $$;

grant execute on function app.hire_person, app.remove_person, app.change_account to authenticated;

-- What happened to logins ------------------------------------------------------------------------------------------------

create policy read on security_audit_log for select using ((select is_director()));
create policy read on login_attempts for select using ((select is_director()));

-- Bucket avatars: <account id>/<ms>.<ext> --------------------------------------------------------------------------------

create policy avatars on storage.objects using (
  bucket = 'avatars' and split_part(path, '/', 1) in (select user_id::text from profiles where user_id = auth.uid() or (select is_director()))
);
