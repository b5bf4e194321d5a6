-- The key by which a client of a branch is known: the end of his phone, or his name without its apostrophes when he has none. The device
-- makes the same one.
create function app.client_key(name text, phone text) returns text language sql immutable as $$
  select case
    when length(digits) >= 9 then 'p:998' || right(digits, 9)
    else 'n:' || lower(btrim(app.without_signs(coalesce(name, '')), E' \t\n\x0B\f\r\u00A0\u2002\u2003\u2007\u2009\u202F\u3000\uFEFF'))
  end
  from (select regexp_replace(coalesce(phone, ''), '[^0-9]', '', 'g')) d (digits)
$$;
-- Installed applications may still send a key with apostrophes.
create function app.client_key(key text) returns text language sql immutable as $$
  select case when key like 'n:%' then app.client_key(substr(key, 3), null) else key end
$$;
grant execute on function app.client_key(text, text), app.client_key(text) to authenticated; -- for indexes and triggers
create index on client_debts (branch_id, app.client_key(client_name, phone));
create index on client_debts (app.client_key(client_name, phone));

-- client_debts -----------------------------------------------------------------------------------------------------------

create policy read on client_debts for select using (
  (select is_director()) or branch_id = (select my_branch()) or employee_id = (select auth.uid())
);
-- Staff answer themselves for what they give on credit.
create policy lend on client_debts for insert with check (
  (select is_director())
    or (branch_id = (select my_branch()) and employee_id = (select auth.uid()) and created_by_employee_id = (select auth.uid()))
);
grant insert (
  id, branch_id, client_name, phone, address, notes, amount, remaining_amount, debt_date, due_date, source_type, employee_id,
  created_by_employee_id, photo_url, voice_url, client_event_id
) on client_debts to authenticated;

-- Somebody may have handed a debt over for collection; it stays there until it is paid.
create function app.debt_status(debt client_debts) returns text language sql stable set search_path = public, app as $$
  select case
    when debt.remaining_amount <= 0 then 'closed'
    when debt.status = 'collection' then 'collection'
    when debt.due_date < app_today() then 'overdue'
    when debt.due_date = app_today() then 'due_today'
    else 'active'
  end
$$;

create function app.book_debt() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  new.remaining_amount := new.amount - new.paid_amount;
  new.status := debt_status(new);
  return new;
end $$;
create trigger "1_book" before insert or update on client_debts for each row execute function app.book_debt();

-- Screens read the status as it is stored, so every new day has to change it.
create function app.keep_debt_statuses() returns void language plpgsql security definer set search_path = public, app as $$
begin
  perform take_turn(id) from pharmacies
  where id in (select pharmacy_id from client_debts d where remaining_amount > 0 and status <> debt_status(d)) order by id;
  update client_debts d set status = debt_status(d) where remaining_amount > 0 and status <> debt_status(d);
end $$;
insert into gateway.jobs (procedure, every_seconds) values ('app.keep_debt_statuses', 60);

-- Goods that are sold on credit after the day's sale are part of the next one, like all money records.
create function app.debt_moves_cash() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if tg_op = 'DELETE' then
    perform take_back_cash(old.id, 'client_debt_issued');
  elsif new.source_type = 'new' then
    perform post_cash(
      new.branch_id, 'client_debt_issued', new.amount, book_day(new.branch_id, new.debt_date), new.id, new.notes, new.created_by_employee_id,
      sent_for => client_key(new.client_name, new.phone) -- its form has no day
    );
  end if;
  return null;
end $$;
create trigger "2_cash" after insert or delete on client_debts for each row execute function app.debt_moves_cash();

create function app.note_debt_change() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if old.due_date is distinct from new.due_date then
    insert into client_debt_events (pharmacy_id, debt_id, event_type, payload)
    values (new.pharmacy_id, new.id, 'due_changed', jsonb_build_object('to', new.due_date));
  end if;
  if old.employee_id is distinct from new.employee_id then
    insert into client_debt_events (pharmacy_id, debt_id, event_type) values (new.pharmacy_id, new.id, 'responsible_changed');
  end if;
  return null;
end $$;
create trigger "4_note" after update of due_date, employee_id on client_debts for each row execute function app.note_debt_change();

-- Each message to a client belongs to one of his debts, but a repayment is told once for all that it has reduced.
create function app.tell_client(debt client_debts, template text, remaining numeric, paid numeric default null) returns void
language plpgsql set search_path = public, app as $$
begin
  perform queue_sms(debt.pharmacy_id, template, 'client_debt', debt.id, debt.phone, debt.client_name, jsonb_strip_nulls(jsonb_build_object(
    'client_name', debt.client_name, 'amount', sms_amount(debt.amount), 'payment_amount', sms_amount(paid),
    'remaining_amount', sms_amount(remaining), 'due_date', to_char(debt.due_date, 'DD.MM.YYYY'),
    'date', to_char(app_today(), 'DD.MM.YYYY'), 'branch_name', (select nom from branches where id = debt.branch_id)
  )));
end $$;

create function app.debt_is_told() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform tell_client(new, 'client_debt_created', new.remaining_amount);
  return null;
end $$;
-- Who is typed in from an older book has borrowed on another day than the message would say.
create trigger "4_tell" after insert on client_debts for each row when (new.source_type = 'new') execute function app.debt_is_told();

-- client_debt_payments, client_debt_events: written by the procedures below ------------------------------------------------

create policy read_with_debt on client_debt_payments for select using (
  paid_by = (select auth.uid()) or debt_id in (select id from client_debts)
);
create policy read_with_debt on client_debt_events for select using (debt_id in (select id from client_debts));

create function app.payment_settles_debt() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  payment client_debt_payments := case tg_op when 'DELETE' then old else new end;
begin
  update client_debts d set (paid_amount, last_payment_at) = (
    select coalesce(sum(p.amount), 0), max(p.created_at) from client_debt_payments p where p.debt_id = d.id
  ) where id = payment.debt_id;
  if tg_op = 'DELETE' then
    perform take_back_cash(payment.id, 'client_debt_payment');
  elsif payment.payment_method = 'naxt' then -- only cash enters the till
    perform post_cash(
      payment.branch_id, 'client_debt_payment', payment.amount, payment.payment_date, payment.id, payment.note, payment.paid_by,
      sent_for => (select client_key(client_name, phone) from client_debts where id = payment.debt_id)
    );
  end if;
  return null;
end $$;
create trigger "2_settle" after insert or delete on client_debt_payments for each row execute function app.payment_settles_debt();

-- client_credit_limits ---------------------------------------------------------------------------------------------------

create policy read on client_credit_limits for select using ((select is_director()) or branch_id = (select my_branch()));
create policy insert_by_director on client_credit_limits for insert with check ((select is_director()));
create policy update_by_director on client_credit_limits for update using ((select is_director()));
grant
  insert (branch_id, client_key, client_name, limit_amount, is_blocked, blocked_at, blocked_by, created_by),
  update (is_blocked, blocked_at, blocked_by)
on client_credit_limits to authenticated;

-- Whoever stops a client under a key with apostrophes has not found his limit by it.
create function app.limit_has_clients_key() returns trigger language plpgsql set search_path = public, app as $$
declare
  key text := client_key(new.client_key);
begin
  if key <> new.client_key then
    update client_credit_limits set is_blocked = new.is_blocked, blocked_at = new.blocked_at, blocked_by = new.blocked_by
    where branch_id = new.branch_id and client_key = key;
    if found then
      return null;
    end if;
    new.client_key := key;
  end if;
  return new;
end $$;
create trigger "0_key" before insert on client_credit_limits for each row execute function app.limit_has_clients_key();

-- Procedures of the credit book ------------------------------------------------------------------------------------------

-- The clients with this phone in every branch: who owes elsewhere should be known before he is given more. By name only those whose
-- debts the caller may read. One without a phone who has exactly this name comes first, for he is the client that a new debt would join.
create function find_client(_phone text, _name text) returns jsonb
language plpgsql stable security definer set search_path = public, app as $$
declare
  by_phone boolean := client_key(null, _phone) like 'p:%';
  wanted text := case when by_phone then client_key(null, _phone) else client_key(_name, null) end;
  letters text := search_text(_name);
  -- By this key installed applications look for his block and his limit: they know no other.
  spelled text := case when not by_phone then 'n:' || lower(btrim(_name)) end;
  -- Asked once and not for every debt.
  pharmacy uuid := my_pharmacy();
  own_branch uuid := my_branch();
  sees_all boolean := by_phone or is_director();
  matches jsonb;
begin
  perform check_right(may_write());
  if not by_phone and coalesce(letters, '') = '' then
    return '{"matches": []}';
  end if;

  with found as (
    select distinct branch_id, client_key(client_name, phone) as key from client_debts
    where pharmacy_id = pharmacy and client_key(client_name, phone) = wanted
    union
    select branch_id, client_key(client_name, phone) from (
      select branch_id, client_name, phone from client_debts
      where not by_phone and pharmacy_id = pharmacy and position(letters in search_text(client_name)) > 0
        and (sees_all or branch_id = own_branch or employee_id = auth.uid())
      order by client_key(client_name, null) <> wanted, branch_id is distinct from own_branch, client_name limit 100
    ) best
  ), clients as (
    select d.branch_id, f.key, count(*) as cnt, sum(remaining_amount) as remaining,
      max(case status when 'overdue' then 4 when 'due_today' then 3 when 'active' then 2 end) filter (where remaining_amount > 0) as worst,
      (array_agg(client_name order by created_at desc, id))[1] as client_name,
      (array_agg(phone order by created_at desc, id))[1] as phone,
      (array_agg(address order by created_at desc, id) filter (where address <> ''))[1] as address
    from found f join client_debts d on d.branch_id = f.branch_id and client_key(d.client_name, d.phone) = f.key
    where sees_all or d.branch_id = own_branch or d.employee_id = auth.uid()
    group by d.branch_id, f.key
  ), told as (
    select coalesce(c.branch_id = own_branch, false) as own, c.*, b.nom as branch_nom,
      coalesce(nullif(l.limit_amount, 0), 5000000) as limit_amount, coalesce(l.is_blocked, false) as is_blocked
    from clients c join branches b on b.id = c.branch_id
    left join client_credit_limits l on l.branch_id = c.branch_id and l.client_key = c.key
    order by c.key = wanted desc, client_key(c.client_name, null) = wanted desc, own desc, c.client_name, c.branch_id
    limit case when not by_phone then 10 end
  )
  select jsonb_agg(to_jsonb(told) || jsonb_build_object('key', k)) into matches
  from told, unnest(case when key = wanted and spelled <> wanted then array[key, spelled] else array[key] end) k;
  return jsonb_build_object('matches', coalesce(matches, '[]'));
end $$;

-- Locks all debts of a client and answers what he owes, so that nobody else takes or changes anything meanwhile.
create function app.lock_client(branch uuid, key text) returns numeric language plpgsql set search_path = public, app as $$
declare
  owed numeric;
begin
  perform take_turn();
  select sum(remaining_amount) into owed from (
    select remaining_amount from client_debts
    where branch_id = branch and client_key(client_name, phone) = key order by id for update
  ) debts;
  if owed is null then
    raise exception 'Mijoz topilmadi';
  end if;
  return owed;
end $$;

-- Spreads a payment over the client's open debts, the oldest first, and answers the last one. What they do not take is not booked.
create function app.spread_client_payment(payment client_debt_payments, key text) returns client_debts
language plpgsql set search_path = public, app as $$
declare
  rest numeric := payment.amount;
  first_part uuid := payment.id;
  debt client_debts;
begin
  for debt in
    select * from client_debts
    where branch_id = payment.branch_id and client_key(client_name, phone) = key and remaining_amount > 0
    order by debt_date, created_at, id
  loop
    payment.debt_id := debt.id;
    payment.amount := least(rest, debt.remaining_amount);
    insert into client_debt_payments select payment.*;
    perform know_as_long(payment.id, first_part);
    rest := rest - payment.amount;
    exit when rest = 0;
    -- The first part stands for the whole.
    payment.id := gen_random_uuid();
    payment.client_event_id := null;
  end loop;
  return debt;
end $$;

create function apply_client_payment(
  _branch_id uuid, _client_key text, _amount numeric, _method text, _note text, p_client_event_id uuid default null
) returns jsonb language plpgsql security definer set search_path = public, app as $$
declare
  owed numeric;
  payment client_debt_payments;
begin
  perform check_right(is_own_branch(_branch_id) and (is_director() or _branch_id = my_branch()));
  _client_key := client_key(_client_key);
  owed := lock_client(_branch_id, _client_key);
  if exists (select from client_debt_payments where client_event_id = p_client_event_id and paid_by = auth.uid()) then
    return jsonb_build_object('fully_closed', owed = 0);
  end if;
  if coalesce(_amount, 0) <= 0 or _amount > owed then
    raise exception 'To''lov summasi qoldiqdan oshib ketdi';
  end if;

  payment.id := gen_random_uuid();
  payment.pharmacy_id := my_pharmacy();
  payment.branch_id := _branch_id;
  payment.amount := _amount;
  payment.payment_method := coalesce(_method, 'naxt');
  payment.paid_by := auth.uid();
  payment.received_by_employee_id := auth.uid();
  payment.payment_date := app_today();
  payment.note := nullif(btrim(_note), '');
  payment.client_event_id := p_client_event_id;
  payment.created_at := app_now();
  perform tell_client(
    spread_client_payment(payment, _client_key),
    case when _amount = owed then 'client_debt_paid_full' else 'client_debt_payment_received' end, owed - _amount, _amount
  );
  return jsonb_build_object('fully_closed', _amount = owed);
end $$;

-- Corrects a client on all his debts. A phone or name that belongs to another client of the branch makes the two one, if that is wanted.
-- `_seen` is the name and the address that the form has shown.
create function update_client_info(
  _branch_id uuid, _client_key text, _name text, _phone text, _address text, _merge boolean, _seen jsonb default null
) returns void language plpgsql security definer set search_path = public, app as $$
declare
  digits text := right(regexp_replace(coalesce(_phone, ''), '[^0-9]', '', 'g'), 9);
  new_name text := btrim(_name);
  new_address text := nullif(btrim(_address), '');
  new_phone text := case
    when length(digits) = 9 then regexp_replace(digits, '^(..)(...)(..)(..)$', '+998 \1 \2 \3 \4')
  end;
  stored jsonb;
  new_key text;
  other text;
  old_limit client_credit_limits;
begin
  perform check_right(is_own_branch(_branch_id) and is_director());
  if coalesce(new_name, '') = '' then
    raise exception 'Mijoz ismi bo''sh bo''lmasin';
  end if;
  _client_key := client_key(_client_key);
  perform lock_client(_branch_id, _client_key);
  select jsonb_build_object(
    'name', (array_agg(client_name order by created_at desc, id))[1],
    'address', coalesce((array_agg(address order by created_at desc, id) filter (where address <> ''))[1], '')
  ) into stored
  from client_debts where branch_id = _branch_id and client_key(client_name, phone) = _client_key;
  stored := merge_changes(stored, _seen, jsonb_build_object('name', new_name, 'address', coalesce(new_address, '')));
  new_name := stored ->> 'name';
  new_address := nullif(stored ->> 'address', '');
  new_key := client_key(new_name, new_phone);

  if new_key <> _client_key then
    select client_name into other from client_debts
    where branch_id = _branch_id and client_key(client_name, phone) = new_key order by created_at desc, id limit 1;
    if found and _merge is not true then
      raise exception 'MERGE_NEEDED:%', other;
    end if;
  end if;

  -- A client with whom he becomes one takes his name too, and his address if he has one.
  update client_debts set client_name = new_name, phone = new_phone, address = coalesce(new_address, address)
  where branch_id = _branch_id and new_key <> _client_key and client_key(client_name, phone) = new_key;
  update client_debts set client_name = new_name, phone = new_phone, address = new_address
  where branch_id = _branch_id and client_key(client_name, phone) = _client_key;

  delete from client_credit_limits where branch_id = _branch_id and client_key = _client_key returning * into old_limit;
  if old_limit.id is not null then
    old_limit.client_key := new_key;
    old_limit.client_name := new_name;
    insert into client_credit_limits as l select old_limit.*
    on conflict (branch_id, client_key) do update set
      is_blocked = l.is_blocked or excluded.is_blocked, blocked_at = coalesce(l.blocked_at, excluded.blocked_at),
      blocked_by = coalesce(l.blocked_by, excluded.blocked_by);
  end if;
end $$;

-- The photos and voice notes of a debt lie in a bucket, from which the device removes them after the debt.
create function app.debt_files(debt client_debts) returns text[] language sql immutable as $$
  select array_remove(array[nullif(debt.photo_url, ''), nullif(debt.voice_url, '')], null)
$$;

create function delete_client_customer(_branch_id uuid, _client_key text, _reason text) returns jsonb
language plpgsql security definer set search_path = public, app as $$
declare
  gone client_debts[];
  asked text := _client_key;
begin
  perform check_right(is_own_branch(_branch_id) and is_director());
  _client_key := client_key(_client_key);
  perform lock_client(_branch_id, _client_key);
  with deleted as (
    delete from client_debts
    where branch_id = _branch_id and client_key(client_name, phone) = _client_key
      -- An installed application that still tells names by their apostrophes means the one that it shows.
      and asked in (_client_key, 'n:' || lower(btrim(client_name)))
    returning *
  )
  select array_agg(d order by created_at desc) into gone from deleted d;
  if gone is null then
    raise exception 'Mijoz topilmadi';
  end if;
  delete from notification_outbox where related_type like 'client_debt%' and related_id in (select id from unnest(gone));
  delete from client_credit_limits l where branch_id = _branch_id and l.client_key = _client_key
    and not exists (select from client_debts d where d.branch_id = _branch_id and client_key(client_name, phone) = _client_key);
  perform write_audit('DELETE', 'client_debts', _client_key, _reason, old_data => jsonb_build_object(
    'client_name', gone[1].client_name, 'phone', gone[1].phone, 'branch_id', _branch_id, 'debts', to_jsonb(gone)
  ));
  perform tell_author('client_debts', jsonb_build_object('employee_id', employee_id, 'amount', sum(amount)), null, _reason, gone[1].client_name)
  from unnest(gone) group by employee_id;
  return jsonb_build_object('files', array(select unnest(debt_files(d)) from unnest(gone) d));
end $$;

-- The screen knows this refusal by its words.
create function app.check_may_delete() returns void language plpgsql as $$
begin
  if not app.is_director() then
    raise exception 'PERMISSION_DENIED' using errcode = '42501';
  end if;
end $$;

-- A client pays for all his debts at once: what fell on this one pays the others, and only what they do not take is cancelled.
create function delete_client_debt(_debt_id uuid) returns jsonb
language plpgsql security definer set search_path = public, app as $$
declare
  debt client_debts;
  payments client_debt_payments[];
begin
  perform check_may_delete();
  perform take_turn();
  payments := array(select p from client_debt_payments p where debt_id = _debt_id order by created_at, id);
  delete from client_debts where id = _debt_id and pharmacy_id = my_pharmacy() returning * into debt;
  if debt.id is null then
    raise exception 'Yozuv topilmadi';
  end if;
  perform spread_client_payment(p, client_key(debt.client_name, debt.phone)) from unnest(payments) p;
  perform tell_author('client_debts', to_jsonb(debt), null, null, debt.client_name);
  return jsonb_build_object('files', debt_files(debt));
end $$;

create function delete_client_debt_payment(_payment_id uuid) returns jsonb
language plpgsql security definer set search_path = public, app as $$
declare
  payment client_debt_payments;
begin
  perform check_may_delete();
  delete from client_debt_payments where id = _payment_id and pharmacy_id = my_pharmacy() returning * into payment;
  if payment.id is null then
    raise exception 'Yozuv topilmadi';
  end if;
  insert into client_debt_events (debt_id, event_type, payload)
  values (payment.debt_id, 'payment_deleted', jsonb_build_object('amount', payment.amount));
  perform tell_author('client_debt_payments', to_jsonb(payment), null, null, (select client_name from client_debts where id = payment.debt_id));
  return '{"files": []}';
end $$;

grant execute on function
  find_client, apply_client_payment, update_client_info, delete_client_customer, delete_client_debt, delete_client_debt_payment
to authenticated;

-- Reminders --------------------------------------------------------------------------------------------------------------

-- Before the day, on it, and after 3, 7 and 15 days; each once for a debt. Answers how many of each are new.
create function app.remind_clients(pharmacy uuid, entered_until timestamptz default 'infinity') returns jsonb language plpgsql set search_path = public, app as $$
declare
  counts jsonb := '{"before": 0, "due": 0, "overdue_3": 0, "overdue_7": 0, "overdue_15": 0}';
  kind record;
  debt client_debts;
begin
  perform take_turn(pharmacy);
  for kind in
    select * from (values
      (-1, 'before', 'client_debt_reminder_before'), (0, 'due', 'client_debt_reminder_due'), (3, 'overdue_3', 'client_debt_reminder_3'),
      (7, 'overdue_7', 'client_debt_reminder_7'), (15, 'overdue_15', 'client_debt_reminder_15')
    ) kinds (days_late, name, template)
  loop
    for debt in
      select * from client_debts d
      where pharmacy_id = pharmacy and remaining_amount > 0 and due_date = app_today() - kind.days_late and sms_phone(phone) is not null
        and created_at <= entered_until
        and not exists (select from notification_outbox where related_id = d.id and template_key = kind.template)
      order by id for update
    loop
      perform tell_client(debt, kind.template, debt.remaining_amount);
      counts := jsonb_set(counts, array[kind.name], to_jsonb((counts ->> kind.name)::int + 1));
    end loop;
  end loop;
  return counts;
end $$;

create function app.remind_my_clients() returns jsonb language plpgsql security definer set search_path = public, app as $$
begin
  perform check_right(is_director());
  return remind_clients(my_pharmacy());
end $$;
grant execute on function app.remind_my_clients to authenticated;

-- Every morning at nine without anybody's doing; until ten, for a server that was down at nine. Who buys on credit meanwhile is not meant.
create function app.remind_at_nine() returns void language plpgsql security definer set search_path = public, app as $$
begin
  if to_char(app_now() at time zone 'Asia/Tashkent', 'HH24') = '09' then
    perform remind_clients(id, app_today() + time '09:00') from pharmacies order by id; -- as above, or the two jobs would wait for each other
  end if;
end $$;
insert into gateway.jobs (procedure, every_seconds) values ('app.remind_at_nine', 30);

create policy read_with_debt on notification_outbox for select using (
  related_type like 'client_debt%' and related_id in (select id from client_debts)
);

-- Bucket debt-attachments: <account id>/<ms>-<random>.<ext> -----------------------------------------------------------------

-- Who may read a debt sees its photo and hears its voice note.
create policy debt_attachments_read on storage.objects for select using (
  bucket = 'debt-attachments' and (
    (select is_director()) or split_part(path, '/', 1) = (select auth.uid())::text
      or exists (select from client_debts where path in (photo_url, voice_url))
  )
);
create policy debt_attachments_add on storage.objects for insert with check (
  bucket = 'debt-attachments' and split_part(path, '/', 1) = (select auth.uid())::text
);
create policy debt_attachments_remove on storage.objects for delete using (bucket = 'debt-attachments' and (select is_director()));
