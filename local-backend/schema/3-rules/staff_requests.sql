-- leave_requests ---------------------------------------------------------------------------------------------------------

create policy read on leave_requests for select using (
  (select is_director()) or user_id = (select auth.uid())
    or user_id in (select my_team())
);
create policy ask on leave_requests for insert with check (user_id = (select auth.uid()));
-- What is decided stays so.
create policy decide on leave_requests for update using (status = 'kutilmoqda' and (select is_director())) with check (true);
grant
  insert (id, user_id, boshlanish_sana, tugash_sana, sabab),
  update (status, decided_by, decided_at, updated_at, decision_note)
on leave_requests to authenticated;

create function app.leave_waits() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform notify(
    director, 'leave_request', 'Yangi dam olish so''rovi', format(
      '%s %s - %s gacha dam olish so''ramoqda', name_of(new.user_id), to_char(new.boshlanish_sana, 'DD.MM.YYYY'), to_char(new.tugash_sana, 'DD.MM.YYYY')
    ) || coalesce(': ' || nullif(new.sabab, ''), ''), '/leave'
  )
  from directors_of(new.pharmacy_id) director;
  return null;
end $$;
create trigger "4_wait" after insert on leave_requests for each row when (new.status = 'kutilmoqda') execute function app.leave_waits();

create function app.leave_is_decided() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  decision text := case new.status when 'tasdiqlangan' then 'tasdiqlandi' else 'rad etildi' end;
begin
  perform notify(
    new.user_id, 'leave_decision', format('Ta''til %s %s', decision, case new.status when 'tasdiqlangan' then '✅' else '❌' end), format(
      'Ta''til so''rovingiz Direktor tomonidan %s (%s → %s).', decision, new.boshlanish_sana, new.tugash_sana
    ) || coalesce(E'\nSabab: ' || new.decision_note, ''), '/leave'
  );
  perform write_audit(
    case new.status when 'tasdiqlangan' then 'APPROVE' else 'REJECT' end, 'leave_requests', new.id::text, null,
    details => jsonb_build_object('employee', name_of(new.user_id), 'dates', format('%s - %s', new.boshlanish_sana, new.tugash_sana))
  );
  return null;
end $$;
create trigger "4_answer" after update on leave_requests for each row
  when (old.status = 'kutilmoqda' and new.status in ('tasdiqlangan', 'bekor')) execute function app.leave_is_decided();

-- The director has ten minutes. Who hears nothing would take his days off for granted.
create function app.reject_late_leave() returns void language plpgsql security definer set search_path = public, app as $$
declare
  late leave_requests;
begin
  for late in
    update leave_requests set status = 'auto_rejected', decided_at = app_now(), updated_at = app_now()
    where status = 'kutilmoqda' and created_at <= app_now() - interval '10 minutes'
    returning *
  loop
    perform notify(
      late.user_id, 'leave_decision', 'Ta''til rad etildi ⏰', format(
        '%s – %s: direktor 10 daqiqada javob bermadi. Qayta so''rang.', to_char(late.boshlanish_sana, 'DD.MM'), to_char(late.tugash_sana, 'DD.MM')
      ), '/leave'
    );
  end loop;
end $$;
insert into gateway.jobs (procedure, every_seconds) values ('app.reject_late_leave', 15);

-- requests ---------------------------------------------------------------------------------------------------------------
-- Employees write into `sorovlar`. Nobody decides what he has asked for himself.

create policy read_own on sorovlar for select using (user_id = (select auth.uid()));
create policy ask on sorovlar for insert with check (user_id = (select auth.uid()) and status = 'pending');
grant insert (id, user_id, turi, sarlavha, izoh, miqdor, sana_boshlanish, sana_tugash, status) on sorovlar to authenticated;

create policy read on requests for select using (
  (select is_director()) or user_id = (select auth.uid()) or branch_id = (select managed_branch())
);
-- What is decided stays so.
create policy decide on requests for update using (
  status = 'pending' and user_id <> (select auth.uid()) and ((select is_director()) or branch_id = (select managed_branch()))
) with check (decided_by = (select auth.uid()));
grant update (status, decided_by, decided_at, reviewed_by_name, reviewed_by_role, rejection_reason) on requests to authenticated;

-- The one who asked reads by whom it was decided.
create function app.name_reviewer() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  select ism, role into new.reviewed_by_name, new.reviewed_by_role from profiles where user_id = new.decided_by;
  return new;
end $$;
create trigger "1_reviewer" before update on requests for each row when (current_user = 'authenticated') execute function app.name_reviewer();

-- All that follows from a decision stands with it, or it does not stand: approved money is lent, and who has asked for it is told.
create function app.carry_out_decision() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  lent numeric := case when new.status = 'approved' and new.request_type = 'money' and new.amount > 0 then new.amount end;
  days text := to_char(new.start_date, '" ("DD.MM') || to_char(new.end_date, '" – "DD.MM")"');
begin
  if lent is not null then
    -- Only here: a mistyped loan is put right by entering it anew, also after he has left.
    if exists (select from profiles where user_id = new.user_id and archived_at is not null) then
      raise exception 'Xodim arxivda: so''rovi bo''yicha qarz berib bo''lmaydi';
    end if;
    insert into employee_loans (id, pharmacy_id, user_id, branch_id, miqdor, sabab, created_by)
    values (new.id, new.pharmacy_id, new.user_id, new.branch_id, lent, 'So''rov tasdiqlandi: ' || new.title, new.decided_by);
  end if;
  if lent is not null or new.status = 'rejected' then
    perform write_audit(
      case new.status when 'approved' then 'REQUEST_APPROVED' else 'REQUEST_REJECTED' end, 'requests', new.id::text, null,
      details => jsonb_strip_nulls(jsonb_build_object(
        'employee_name', name_of(new.user_id), 'title', new.title, 'reviewer_name', new.reviewed_by_name, 'reviewer_role', new.reviewed_by_role,
        'amount', lent, 'reason', new.rejection_reason
      ))
    );
  end if;
  perform notify(
    new.user_id, 'request', case new.status when 'approved' then 'So''rov tasdiqlandi ✅' else 'So''rov rad etildi ❌' end, concat(
      format('"%s"%s so''rovingiz %s %s tomonidan ', new.title, days, initcap(new.reviewed_by_role), new.reviewed_by_name),
      case new.status when 'approved' then 'tasdiqlandi.' else 'rad etildi.' end,
      ' ' || som(lent) || ' berildi.', ' Sabab: ' || new.rejection_reason
    )
  );
  return null;
end $$;
create trigger "4_answer" after update on requests for each row
  when (old.status = 'pending' and new.status <> 'pending') execute function app.carry_out_decision();

-- A request gives its id to the loan that its approval brings.
create function app.file_request() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if exists (select from employee_loans where id = new.id) then
    raise exception 'Bu raqam bilan qarz allaqachon yozilgan';
  end if;
  insert into requests (id, pharmacy_id, user_id, branch_id, request_type, title, note, amount, start_date, end_date)
  values (
    new.id, new.pharmacy_id, new.user_id, my_branch(),
    case new.turi
      when 'pul' then 'money'
      when 'tatil' then 'vacation'
      when 'dam_olish' then 'leave'
      when 'hujjat' then 'document'
      when 'boshqa' then 'other'
      else new.turi
    end,
    new.sarlavha, new.izoh, new.miqdor, new.sana_boshlanish, new.sana_tugash
  );
  return null;
end $$;
create trigger file_request after insert on sorovlar for each row execute function app.file_request();

-- Who moves to another branch is answered, and lent money, by the new one.
create function app.take_requests_along() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  update requests set branch_id = new.branch_id where user_id = new.user_id and status = 'pending';
  return null;
end $$;
create trigger take_requests_along after update on profiles for each row
  when (new.branch_id is distinct from old.branch_id) execute function app.take_requests_along();

-- Days off that were granted here are leave like any other: nobody is missed on them.
create function app.grant_leave() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  insert into leave_requests (
    id, pharmacy_id, user_id, boshlanish_sana, tugash_sana, sabab, status, decided_by, decided_at, updated_at, created_at
  )
  select new.id, new.pharmacy_id, user_id, new.start_date, coalesce(new.end_date, new.start_date), coalesce(new.note, new.title),
    'tasdiqlangan', new.decided_by, new.decided_at, new.decided_at, new.created_at
  from profiles where user_id = new.user_id and new.start_date is not null;
  return null;
end $$;
create trigger grant_leave after update on requests for each row
  when (old.status = 'pending' and new.status = 'approved' and new.request_type in ('vacation', 'leave')) execute function app.grant_leave();

-- employment_contracts ---------------------------------------------------------------------------------------------------
-- Everybody but a director has one to fill in, sign and send; a director signs it or sends it back.

create policy read on employment_contracts for select using ((select is_director()) or employee_user_id = (select auth.uid()));
create policy decide on employment_contracts for update using ((select is_director()));
create policy fill_in on employment_contracts for update using (employee_user_id = (select auth.uid()) and status in ('draft', 'rejected'))
  with check (employee_user_id = (select auth.uid()) and status in ('draft', 'submitted'));
create policy remove on employment_contracts for delete using (status <> 'approved' and (select is_director()));
grant
  update (
    position, work_days, rest_days, work_start, work_end, fixed_salary, bonus_amount, kpi_total, responsibilities, bonus_rules, kpi_rows,
    agreed_to_terms, employee_signature_url, employee_signed_at, submitted_at, last_resubmitted_at, submission_count, status,
    rejection_reason, director_signature_url, stamp_url, pdf_url, jpg_url, decided_by, decided_at
  ),
  delete
on employment_contracts to authenticated;

-- The director signs what he has read: each submission gets the next number, whatever the phone counts, and his part is his alone.
create function app.check_filling_in() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform check_right(
    (new.director_signature_url, new.stamp_url, new.pdf_url, new.jpg_url, new.decided_by, new.decided_at)
      is not distinct from (old.director_signature_url, old.stamp_url, old.pdf_url, old.jpg_url, old.decided_by, old.decided_at)
  );
  new.submission_count := old.submission_count + case when new.status = 'submitted' then 1 else 0 end;
  return new;
end $$;
create trigger "1_check" before update on employment_contracts for each row
  when (old.employee_user_id = auth.uid() and not app.is_director()) execute function app.check_filling_in();

-- For whoever works here and has neither one to fill in nor one that counts.
create function app.draft_contract(person profiles) returns void language plpgsql set search_path = public, app as $$
begin
  perform from profiles where id = person.id for no key update; -- or two who ask at once would each make one
  if person.status = 'approved' and person.role <> 'direktor' and person.employee_status in ('active', 'frozen') and not exists (
    select from employment_contracts where employee_user_id = person.user_id and status not in ('cancelled', 'archived')
  ) then
    insert into employment_contracts (pharmacy_id, employee_user_id, branch_id, employee_name)
    values (person.pharmacy_id, person.user_id, person.branch_id, person.ism);
  end if;
end $$;

create function app.keep_contract() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform draft_contract(new);
  if new.employee_status in ('archived', 'deleted') then -- he fills in nothing any more
    update employment_contracts set status = 'archived' where employee_user_id = new.user_id and status in ('draft', 'rejected');
  else -- nobody can correct these two in the form
    update employment_contracts set employee_name = new.ism, branch_id = new.branch_id
    where employee_user_id = new.user_id and status in ('draft', 'rejected') and (employee_name, branch_id) is distinct from (new.ism, new.branch_id);
  end if;
  return null;
end $$;
create trigger keep_contract after insert or update of status, role, user_id, ism, branch_id, employee_status, archived_at on profiles for each row
  when (new.user_id is not null) execute function app.keep_contract();

create function app.tell_rejection() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform notify(new.employee_user_id, 'contract', 'Shartnoma rad etildi', new.rejection_reason, '/contracts');
  return null;
end $$;
create trigger "4_tell" after update on employment_contracts for each row
  when (new.status = 'rejected' and old.status <> 'rejected') execute function app.tell_rejection();

create function cancel_contract(_contract_id uuid, _reason text) returns void
language plpgsql security definer set search_path = public, app as $$
declare
  employee uuid;
begin
  perform check_right(is_director());
  update employment_contracts set status = 'cancelled', rejection_reason = _reason
  where id = _contract_id and pharmacy_id = my_pharmacy() and status not in ('cancelled', 'archived')
  returning employee_user_id into employee;
  if employee is null then
    raise exception 'Shartnoma o''zgargan, qaytadan oching';
  end if;
  perform notify(employee, 'contract', 'Shartnoma bekor qilindi', _reason, '/contracts');
  perform draft_contract(p) from profiles p where user_id = employee;
end $$;

-- Answers how many people were told.
create function send_contract_reminders() returns int language plpgsql security definer set search_path = public, app as $$
declare
  told int;
begin
  perform check_right(is_director());
  select count(notify(user_id, 'contract', 'Ish shartnomasi', 'Iltimos, ish shartnomangizni to''ldirib yuboring.', '/contracts')) into told
  from profiles p
  where pharmacy_id = my_pharmacy() and status = 'approved' and employee_status = 'active' and (
    select c.status from employment_contracts c where employee_user_id = p.user_id order by created_at desc limit 1
  ) in ('draft', 'rejected');
  return told;
end $$;

-- Everybody without a contract that counts gets one to fill in, and who has not sent his is reminded. Answers how many people were told.
create function resend_contracts() returns int language plpgsql security definer set search_path = public, app as $$
begin
  perform check_right(is_director());
  perform draft_contract(p) from profiles p where pharmacy_id = my_pharmacy() and user_id is not null order by id;
  return send_contract_reminders();
end $$;

grant execute on function cancel_contract, send_contract_reminders, resend_contracts to authenticated;

-- Bucket contracts: <account id>/<contract id>_<ms>.pdf, and the company stamp, which stands on everybody's receipts ------------

create policy contracts_read on storage.objects for select using (
  bucket = 'contracts' and (
    split_part(path, '/', 1) = (select auth.uid())::text or path = (select value ->> 'path' from app_settings where key = 'company_stamp')
  )
);
create policy contracts_of_director on storage.objects using (bucket = 'contracts' and (select is_director()));
