-- What the areas' files share. Such a file says of its tables, one after another (sales.sql and finance.sql are the models):
--   1. Who reads a row and who writes one: policies about roles and branches. The fence around the pharmacy comes from 4-close.sql.
--      A value that only the server may write into a granted column is refused here, too.
--   2. What may be written: `grant insert (columns)`, `update (columns)`, `delete`, for exactly what the screens send. A merging upsert
--      needs the first two for every column that it sends, keys too.
--   3. What a record moves: short triggers that call the functions below. Triggers run by name, so the name says when: 0_… for what must
--      be right before anything is booked, 1_book (before the insert), 2_cash, 3_reserve, 4_tell, 5_… for other records that follow this
--      one, 6_… for what needs all of these, and 9_note for the director's board. One on another area's table stands in the file of the
--      area that wants it.
-- `<area>.rights.ts` beside it tells 1 and 2 to the test that tries them on every table, `<area>.test.ts` tries the rest.
--
-- A record that the device may send twice needs nothing more: its `client_event_id` is unique, and the second insert is left out.
-- A procedure with `p_client_event_id` gives that id to the row it writes, and stops when the row is already there.

-- The files load by name, and their functions may call those of a later one. 4-close.sql checks them all.
set check_function_bodies = off;

-- Rights ---------------------------------------------------------------------------------------------------------------

-- Procedures run with the owner's rights and check their caller first: perform check_right(is_director());
create function app.check_right(allowed boolean) returns void language plpgsql as $$
begin
  if allowed is not true then
    raise exception 'Bu amal uchun ruxsat yo‘q' using errcode = '42501';
  end if;
end $$;

create function app.is_own_branch(branch uuid) returns boolean language plpgsql stable security definer set search_path = public, app as $$
begin
  return exists (select from branches where id = branch and pharmacy_id = my_pharmacy());
end $$;

-- Whether the caller belonged to a branch on a day. Who has covered there sends what he entered without a network when he is back in his own:
-- within a month. His "Keldim" proves nothing, since anybody may send one for any branch.
create function app.was_at(branch uuid, day date) returns boolean language plpgsql stable security definer set search_path = public, app as $$
begin
  return exists (
    select from (
      select former.*, lag(until, 1, '-infinity') over () as since
      from profiles, jsonb_to_recordset(former_hours) former (until date, branch_id uuid)
      where user_id = auth.uid() and status = 'approved' and employee_status = 'active'
    ) places
    where branch_id = branch and day between since and until and until > app_today() - 31
  );
end $$;

-- The people of the branch that the caller manages, without himself: nobody decides about his own money. In policies:
-- user_id in (select my_team())
create function app.my_team() returns setof uuid language plpgsql stable security definer set search_path = public, app as $$
begin
  return query select user_id from profiles where branch_id = managed_branch() and user_id <> auth.uid();
end $$;

-- A person with all that is hidden from colleagues, for himself and for those who lead him.
create function app.whole_profile(profile uuid) returns profiles language sql stable security definer set search_path = public, app as $$
  select p from profiles p
  where id = profile and (user_id = auth.uid() or pharmacy_id = my_pharmacy() and (is_director() or branch_id = managed_branch()))
$$;
grant execute on function app.was_at, app.my_team, app.whole_profile to authenticated;

-- Columns that no request answers, whoever may read the row.
create procedure app.hide(rows regclass, variadic hidden text[]) language plpgsql as $$
begin
  execute format('revoke select on %s from authenticated', rows);
  execute format('grant select (%s) on %s to authenticated', (
    select string_agg(quote_ident(attname), ', ') from pg_attribute
    where attrelid = rows and attnum > 0 and not attisdropped and attname <> all (hidden)
  ), rows);
end $$;

-- Shift day --------------------------------------------------------------------------------------------------------------

-- The day's sale closes the shift: later records belong to the one that was open when they were `entered`, not to a day on which the branch was
-- shut.
create function app.shift_day(branch uuid, day date, entered timestamptz default 'infinity') returns date
language plpgsql stable set search_path = public, app as $$
begin
  while exists (select from sales where branch_id = branch and sana = day and not is_deleted)
    and (select min(created_at) from sales where branch_id = branch and sana = day) < entered loop -- a mistake has closed it, too
    day := 1 + greatest(day, (
      select max(sana) from sales where branch_id = branch and sana <= least(entered::date, app_today()) and created_at < entered and not is_deleted
    ));
  end loop;
  return day;
end $$;

-- Makes the money records of one branch wait for each other, so that no record slips into a day that a sale is just closing.
create function app.lock_branch(branch uuid) returns void language plpgsql as $$
begin
  perform app.take_turn();
  perform from public.cash_ledger_balances where branch_id = branch for update;
end $$;

-- The shift day under which a record is stored.
create function app.book_day(branch uuid, day date) returns date language plpgsql set search_path = public, app as $$
begin
  perform lock_branch(branch);
  return shift_day(branch, day);
end $$;

-- When a sale leaves its day, that shift is open again: what was sent for it or an earlier one, and had to go on behind it, comes back, until the
-- sale is entered anew. Second cash and reserve follow by the triggers of each table.
create function app.settle_shifts(branch uuid, day date) returns void language plpgsql set search_path = public, app as $$
begin
  perform set_config('app.settles_shifts', 'on', true);
  update expenses set sana = shift_day(branch, sent_day, created_at)
  where branch_id = branch and sent_day <= day and sana >= day and not is_deleted and sana <> shift_day(branch, sent_day, created_at);
  update customer_returns set sana = shift_day(branch, sent_day, created_at)
  where branch_id = branch and sent_day <= day and sana >= day and not is_deleted and sana <> shift_day(branch, sent_day, created_at)
    and sale_id is null;
  update supplier_transactions set sana = shift_day(branch, sent_day, created_at)
  where branch_id = branch and sent_day <= day and sana >= day and not is_deleted and sana <> shift_day(branch, sent_day, created_at);
  update motivation_payouts set smena_sana = shift_day(branch, sana, created_at)
  where branch_id = branch and sana <= day and smena_sana >= day and not is_deleted and smena_sana <> shift_day(branch, sana, created_at);
  update employee_loans l set smena_sana = c.shift
  from (
    select ref_id, shift_day(branch, left(min(sent_for), 10)::date, min(occurred_at)) as shift from cash_ledger
    where branch_id = branch and category = 'employee_loan_issued' and left(sent_for, 10) <= day::text group by ref_id having max(sana) >= day
  ) c
  where l.id = c.ref_id and smena_sana >= day and not is_deleted and smena_sana <> shift;
  perform take_back_cash(d.id, 'client_debt_issued'), post_cash(
      branch, 'client_debt_issued', d.amount, shift, d.id, d.notes, d.created_by_employee_id, sent_for => c.sent_for
    )
  from client_debts d join cash_ledger c on c.ref_id = d.id cross join lateral (
    select shift_day(branch, d.debt_date, min(occurred_at)) as shift from cash_ledger -- a corrected one is as old as the mistake
    where (branch_id, category, known_since) = (c.branch_id, c.category, c.known_since)
  ) its_first
  where d.branch_id = branch and d.debt_date <= day and c.sana >= day and c.category = 'client_debt_issued' and counts(c) and c.sana <> shift;
  perform set_config('app.settles_shifts', 'off', true);
end $$;

-- Sales for days to come would close the shifts of a branch for months. So only the director writes for later than tomorrow, which a
-- phone's clock may already show. It is the day that was sent which counts: the shift may move a record behind it.
create function app.refuse_later_day() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if my_role() in ('menejer', 'xodim') then
    raise exception 'Sana ertangi kundan keyin bo''lishi mumkin emas';
  end if;
  return new;
end $$;
create trigger "0_day" before insert on sales for each row
  when (new.sana > app.app_today() + 1) execute function app.refuse_later_day();
create trigger "0_day" before insert on customer_returns for each row
  when (new.sana > app.app_today() + 1) execute function app.refuse_later_day();
create trigger "0_day" before insert on expenses for each row
  when (new.sana > app.app_today() + 1 and new.turi is distinct from 'supplier_expense') execute function app.refuse_later_day();
create trigger "0_day" before insert on supplier_transactions for each row
  when (new.sana > app.app_today() + 1 and new.tur = 'tolov') execute function app.refuse_later_day();
create trigger "0_day" before insert on client_debts for each row
  when (new.debt_date > app.app_today() + 1) execute function app.refuse_later_day();
create trigger "0_day" before insert on employee_loans for each row
  when ((new.created_at at time zone 'Asia/Tashkent')::date > app.app_today() + 1) execute function app.refuse_later_day();

-- Second cash ------------------------------------------------------------------------------------------------------------

-- Since when all is known that this transaction tells. By the real clock, whatever day is played: it orders records and signatures.
create function app.this_moment() returns timestamptz language plpgsql as $$
begin
  if coalesce(current_setting('app.moment', true), '') = '' then
    perform set_config('app.moment', clock_timestamp()::text, true);
  end if;
  return current_setting('app.moment')::timestamptz;
end $$;

-- Of an entry that is taken back neither itself nor the one that takes it back counts.
create function app.counts(cash_ledger) returns boolean language sql immutable as $$ select $1.reversed_at is null and $1.reversal_of_id is null $$;

-- All kinds of movement. `post_cash` says which of them bring money in.
alter table cash_ledger add constraint cash_ledger_kinds_check check (
  category in (
    'sale_second_cash', 'surplus', 'client_debt_payment', 'employee_debt_payment', 'other_in', 'shortage_fill',
    'expense', 'qora_kassa_out', 'supplier_payment', 'doctor_bonus', 'employee_bonus', 'client_debt_issued',
    'employee_loan_issued', 'customer_return', 'collection_out', 'surplus_collection_out', 'other_out'
  )
);

create function app.write_cash(
  branch uuid, category text, direction text, amount numeric, day date, ref uuid, note text, author uuid, doc_no text, taken_back uuid,
  known_since timestamptz, sent_for text
) returns void language plpgsql set search_path = public, app as $$
declare
  change numeric := case direction when 'in' then amount else -amount end;
  surplus_change numeric := case when category in ('surplus', 'surplus_collection_out') then change else 0 end;
  balance record;
begin
  update cash_ledger_balances b
  set current_balance = b.current_balance + change, surplus_balance = b.surplus_balance + surplus_change
  where b.branch_id = branch
  returning * into strict balance;

  insert into cash_ledger (
    pharmacy_id, branch_id, category, direction, amount, sana, sent_for, ref_id, note, created_by, doc_no, reversal_of_id, known_since,
    balance_before, balance_after, occurred_at
  ) values (
    balance.pharmacy_id, branch, category, direction, amount, day, sent_for, ref, note, author, doc_no, taken_back,
    coalesce(known_since, this_moment()), balance.current_balance - change, balance.current_balance,
    -- Not the beginning of the transaction: who waited for the branch comes after whom he waited for.
    coalesce(nullif(current_setting('app.now', true), '')::timestamptz, clock_timestamp())
  );
end $$;

-- Books what a record moves. `ref` is the record. An amount of 0 moves nothing; one below 0 (a corrected expense) moves the other way. What
-- corrects a record is known as long as the entry that took its mistake back. The whole branch reads the ledger: what somebody earns or owes is
-- told by his own records alone (`about` in `sales.sql`).
create function app.post_cash(
  branch uuid, category text, amount numeric, day date, ref uuid,
  note text default null, author uuid default auth.uid(), doc_no text default null, sent_for text default null, known_since timestamptz default null
) returns void language plpgsql set search_path = public, app as $$
declare
  comes_in boolean := category in (
    'sale_second_cash', 'surplus', 'client_debt_payment', 'employee_debt_payment', 'shortage_fill', 'other_in'
  );
begin
  if amount <> 0 then
    perform write_cash(
      branch, category, case when comes_in = (amount > 0) then 'in' else 'out' end, abs(amount), day, ref,
      case when category not like 'employee\_%' then note end, author, doc_no, null,
      coalesce(known_since, (
        select l.known_since from cash_ledger l where ref_id = ref and l.category = post_cash.category order by id desc limit 1
      )), sent_for
    );
  end if;
end $$;

-- Takes back what a record has moved so far, under the same day: no month keeps a mistake that a later one makes good. A changed record is
-- taken back and posted anew. Name the categories under which its table posts: phones choose ids, and a record with the id of another one
-- must not touch that one's money. Only the director corrects what others have counted on: anybody else's correction is known from now on. A
-- record that only goes to another shift is not corrected.
create function app.take_back_cash(ref uuid, variadic categories text[]) returns void language plpgsql set search_path = public, app as $$
declare
  entry record;
begin
  for entry in
    update cash_ledger set reversed_at = app_now()
    where ref_id = ref and category = any (categories) and counts(cash_ledger)
    returning *
  loop
    perform write_cash(
      entry.branch_id, entry.category, case entry.direction when 'in' then 'out' else 'in' end, entry.amount, entry.sana,
      ref, entry.note, auth.uid(), entry.doc_no, entry.id,
      case when is_director() or current_setting('app.settles_shifts', true) = 'on' then entry.known_since end, entry.sent_for
    );
  end loop;
end $$;

-- A part of a payment that goes over to another debt.
create function app.know_as_long(part uuid, first_part uuid) returns void language sql set search_path = public, app as $$
  update cash_ledger set known_since = first.known_since
  from (select known_since from cash_ledger where ref_id = first_part order by id limit 1) first where ref_id = part
$$;

-- Branch reserve ---------------------------------------------------------------------------------------------------------
-- A row of `branch_asset_logs` changes the balance by its `delta`. It counts unless it is deleted or a transfer that was not approved.

-- What lay there before a row of that moment.
create function app.reserve_balance(
  branch uuid, day date, moment timestamptz, row_id uuid default 'ffffffff-ffff-ffff-ffff-ffffffffffff'
) returns numeric
language plpgsql stable set search_path = public, app as $$
begin
  return coalesce((
    select balance_after from branch_asset_logs
    where branch_id = branch and not is_deleted and coalesce(transfer_status, 'approved') = 'approved' and (sana, created_at, id) < (day, moment, row_id)
    order by sana desc, created_at desc, id desc limit 1
  ), 0);
end $$;

-- For a row that is written at the same moment and stands before this one.
create function app.id_before(id uuid) returns uuid language sql immutable as $$
  select overlay(id::text placing '00000000' from 1)::uuid
$$;

-- Brings all balances from a day on into line with the rows. Only rows whose figures change are written, and the phones hear of the record alone
-- that began it: they read again.
create function app.recompute_reserve(branch uuid, since date) returns void language plpgsql set search_path = public, app as $$
declare
  opening numeric;
  total numeric;
begin
  perform lock_branch(branch);
  opening := reserve_balance(branch, since - 1, 'infinity');
  perform set_config('app.follows', 'on', true);
  with entries as (
    -- Each count begins a part of its own.
    select *, count(*) filter (where is_count) over (order by sana, created_at, id) as part
    from branch_asset_logs
    where branch_id = branch and sana >= since and not is_deleted and coalesce(transfer_status, 'approved') = 'approved'
  ), balances as (
    select *, case part when 0 then opening else 0 end
      + sum(case when is_count then balance_after else delta end) over (partition by part order by sana, created_at, id) as balance
    from entries
  ), steps as (
    select id, balance, balance - lag(balance, 1, opening) over (order by sana, created_at, id) as change from balances
  )
  update branch_asset_logs l
  set balance_after = balance, balance_before = case when l.balance_before is not null then balance - change end,
    delta = change, amount = case when is_count then abs(change) else amount end
  from steps s
  where l.id = s.id and (l.balance_after is distinct from balance or l.balance_before <> balance - change);
  perform set_config('app.follows', 'off', true);

  -- The reserve began with what lay there. Something older that was entered late is part of it.
  insert into branch_asset_logs (id, pharmacy_id, branch_id, type, amount, is_count, balance_before, balance_after, sana, created_at, created_by)
  select id_before(id), pharmacy_id, branch_id, 'adjust', 0, true, 0, 0, sana, created_at, created_by from branch_asset_logs
  where branch_id = branch and type = 'init' and balance_before <> 0 and sana >= since and not is_deleted
  on conflict do nothing;
  if found then
    perform recompute_reserve(branch, since);
    return;
  end if;

  total := reserve_balance(branch, 'infinity', 'infinity');
  -- Until the reserve is set up it shows 0, whatever its old rows add up to.
  update branch_assets a set current_balance = new.balance
  from (select case when initial_amount > 0 then total else 0 end as balance from branch_assets where branch_id = branch) new
  where a.branch_id = branch and a.current_balance <> new.balance;
end $$;

create function app.write_reserve(
  branch uuid, type text, amount numeric, delta numeric, day date, note text,
  sale uuid default null, expense uuid default null, loan uuid default null, supplier_tx uuid default null, id uuid default uuidv7(),
  is_count boolean default false, moment timestamptz default app_now()
) returns void language plpgsql set search_path = public, app as $$
declare
  balance numeric := reserve_balance(branch, day, moment, id);
begin
  insert into branch_asset_logs (
    id, pharmacy_id, branch_id, type, amount, delta, sana, note, sale_id, expense_id, loan_id, supplier_tx_id, created_by,
    balance_before, balance_after, is_count, created_at
  ) values (
    id, (select b.pharmacy_id from branches b where b.id = branch), branch, type, abs(amount), delta, day, note,
    sale, expense, loan, supplier_tx, auth.uid(), balance, balance + delta, is_count, moment
  );
  if delta <> 0 then
    perform recompute_reserve(branch, day);
  end if;
end $$;

create function app.has_reserve(branch uuid) returns boolean language plpgsql stable set search_path = public, app as $$
begin
  return exists (select from branch_assets where branch_id = branch and initial_amount > 0);
end $$;

-- Books what a record does to the reserve, once the reserve is set up. Name the record: post_reserve(…, expense => new.id). One that comes
-- from another branch, or is entered anew, brings the `moment` at which it was first entered: what was counted since holds it already.
create function app.post_reserve(
  branch uuid, type text, amount numeric, delta numeric, day date, note text,
  sale uuid default null, expense uuid default null, loan uuid default null, supplier_tx uuid default null, id uuid default uuidv7(),
  moment timestamptz default app_now()
) returns void language plpgsql set search_path = public, app as $$
begin
  if has_reserve(branch) then
    perform write_reserve(branch, type, amount, delta, day, note, sale, expense, loan, supplier_tx, id, moment => moment);
  end if;
end $$;

-- Whether the reserve was counted or set up after this row, up to the end of a day. What the row did is then part of the count.
create function app.is_counted_since(entry branch_asset_logs, day date default 'infinity') returns boolean
language plpgsql stable set search_path = public, app as $$
begin
  return exists (
    select from branch_asset_logs
    where branch_id = entry.branch_id and (is_count or type = 'init') and sana <= day
      and (sana, created_at, id) > (entry.sana, entry.created_at, entry.id)
  );
end $$;

-- The first row of a record: reserve_row(expense => new.id). There is none when the record is older than the reserve.
create function app.reserve_row(
  sale uuid default null, expense uuid default null, loan uuid default null, supplier_tx uuid default null
) returns uuid language plpgsql stable set search_path = public, app as $$
begin
  return (
    select id from branch_asset_logs
    where coalesce(supplier_tx_id, expense_id, sale_id, loan_id) = coalesce(supplier_tx, expense, sale, loan)
      and (sale_id = sale or expense_id = expense or loan_id = loan or supplier_tx_id = supplier_tx) and not is_deleted
    order by created_at, id limit 1
  );
end $$;

-- An edited sale, expense or loan changes its row in place, and takes it along to another branch.
create function app.change_reserve(row_id uuid, branch uuid, amount numeric, delta numeric, day date) returns void
language plpgsql set search_path = public, app as $$
declare
  old record;
begin
  select * into old from branch_asset_logs where id = row_id and not is_deleted for update;
  if found then
    update branch_asset_logs l
    set branch_id = branch, amount = abs(change_reserve.amount), delta = change_reserve.delta, sana = day
    where id = row_id;
    perform recompute_reserve(old.branch_id, least(old.sana, day));
    if old.branch_id <> branch then
      perform recompute_reserve(branch, day);
    end if;
  end if;
end $$;

create function app.drop_reserve(row_id uuid) returns void language plpgsql set search_path = public, app as $$
declare
  dropped record;
begin
  update branch_asset_logs set is_deleted = true where id = row_id returning * into dropped;
  if found then
    perform recompute_reserve(dropped.branch_id, dropped.sana);
  end if;
end $$;

-- Edits and deletions of other records leave their row and add an `adjust` row to it.
create function app.adjust_reserve(row_id uuid, amount numeric, delta numeric, note text) returns void
language plpgsql set search_path = public, app as $$
declare
  first branch_asset_logs;
begin
  select * into first from branch_asset_logs where id = row_id;
  if found then
    -- The new row stands at the end of that day. After a count of the same day it only tells of the correction.
    perform post_reserve(
      first.branch_id, 'adjust', amount, case when is_counted_since(first, first.sana) then 0 else delta end, first.sana, note,
      sale => first.sale_id, expense => first.expense_id, loan => first.loan_id, supplier_tx => first.supplier_tx_id
    );
  end if;
end $$;

-- Messages ---------------------------------------------------------------------------------------------------------------

-- One that is too long to be stored would refuse the record of which it tells.
create function app.notify(recipient uuid, type text, title text, message text, link text default null, data jsonb default null) returns void
language plpgsql set search_path = public, app as $$
begin
  insert into notifications (pharmacy_id, user_id, type, title, message, link, data)
  select p.pharmacy_id, recipient, notify.type, notify.title, left(notify.message, 10000), notify.link, notify.data
  from profiles p where p.user_id = recipient;
end $$;

create function app.name_of(person uuid) returns text language plpgsql stable set search_path = public, app as $$
begin
  return (select ism from profiles where user_id = person);
end $$;

create function app.directors_of(pharmacy uuid) returns setof uuid language plpgsql stable set search_path = public, app as $$
begin
  return query select user_id from profiles
    where pharmacy_id = pharmacy and role = 'direktor' and status = 'approved' and employee_status = 'active' and user_id is not null;
end $$;

-- The directors and the managers of a branch.
create function app.leaders_of(pharmacy uuid, branch uuid) returns setof uuid language plpgsql stable set search_path = public, app as $$
begin
  return query select user_id from profiles
    where pharmacy_id = pharmacy and (role = 'direktor' or role = 'menejer' and branch_id = branch)
      and status = 'approved' and employee_status = 'active' and user_id is not null;
end $$;

-- The phone as the operator wants it, 998 and nine digits; null when it is not usable.
create function app.sms_phone(phone text) returns text language sql immutable as $$
  select '998' || substring(regexp_replace(phone, '\D', '', 'g') from '^(?:998)?(\d{9})$')
$$;

-- Puts an SMS into the queue. The text is made from the template when it is sent. A phone of fewer than 9 digits gets no row; with
-- another unusable one, a message to a distributor stays as failed, because the screen that caused it reports that.
create function app.queue_sms(
  pharmacy uuid, template text, related_type text, related_id uuid, phone text, recipient text, variables jsonb
) returns void language plpgsql set search_path = public, app as $$
declare
  usable boolean := sms_phone(phone) is not null;
begin
  if usable or (related_type like 'supplier%' and length(regexp_replace(phone, '\D', '', 'g')) >= 9) then
    insert into notification_outbox (
      pharmacy_id, channel, template_key, related_type, related_id, recipient_phone, recipient_name, variables, status, last_error
    ) values (
      pharmacy, 'sms', template, related_type, related_id, coalesce(sms_phone(phone), phone), recipient, variables,
      case when usable then 'queued' else 'failed' end, case when not usable then 'invalid phone' end
    );
  end if;
end $$;

-- "1 234 567" for an SMS, whose template adds the currency.
create function app.sms_amount(amount numeric) returns text language sql immutable as $$
  select replace(to_char(round(amount), 'FM999,999,999,999,990'), ',', ' ')
$$;

-- "1 234 567 so'm"
create function app.som(amount numeric) returns text language sql immutable as $$
  select replace(app.sms_amount(amount), ' ', U&'\00A0') || ' so''m'
$$;

-- Audited corrections ----------------------------------------------------------------------------------------------------

create function app.check_correction(reason text) returns void language plpgsql set search_path = public, app as $$
begin
  perform check_right(is_director());
  if length(btrim(coalesce(reason, ''))) < 5 then
    raise exception 'Sabab kamida 5 belgi bo''lishi kerak';
  end if;
  perform take_turn();
end $$;

-- Every audited procedure begins here: checks right and reason, locks the row and answers it as it is before the change.
create function app.audited_row(table_name text, record_id text, reason text) returns jsonb
language plpgsql set search_path = public, app as $$
declare
  found_row jsonb;
begin
  perform check_correction(reason);
  execute format('select to_jsonb(t) from %I t where id = $1::uuid and pharmacy_id = my_pharmacy() and not is_deleted for update', table_name)
    into found_row using record_id;
  if found_row is null then
    raise exception 'Yozuv topilmadi';
  end if;
  return found_row;
end $$;

-- What a correction makes of a record. `seen` is what its form has shown; null from an application that does not tell it. What the user has
-- left as he saw it stays as it is stored by now. What he changes after a colleague he has to see first, unless it is his own attempt that
-- got no answer. Sums that follow from each other stay `together`: he has to see the new ones before he changes any.
create function app.merge_changes(stored jsonb, seen jsonb, wanted jsonb, together boolean default false) returns jsonb language plpgsql immutable as $$
declare
  field text;
begin
  for field in select jsonb_object_keys(seen) loop
    if wanted -> field = seen -> field and not together then
      wanted := wanted || jsonb_build_object(field, stored -> field);
    elsif stored -> field not in (seen -> field, wanted -> field) then
      raise exception 'Yozuv hozirgina o''zgartirilgan. Oynani yopib, qaytadan oching';
    end if;
  end loop;
  return wanted;
end $$;

create function app.write_audit(
  action text, table_name text, record_id text, reason text, old_data jsonb default null, details jsonb default null
) returns void language plpgsql set search_path = public, app as $$
begin
  insert into audit_log (user_id, action, table_name, entity_type, record_id, reason, old_data, details)
  values (auth.uid(), action, table_name, table_name, record_id, btrim(reason), old_data, details);
end $$;

-- What managers enter, for the director's board of them.
create function app.note_deed() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if my_role() = 'menejer' then
    perform write_audit('INSERT', coalesce(tg_argv[0], tg_table_name), new.id::text, null);
  end if;
  return null;
end $$;
do $$
declare entered text;
begin
  foreach entered in array array['sales', 'expenses', 'expired_products', 'motivation_campaigns', 'motivation_payouts', 'requests', 'client_debts',
    'doctor_bonus_payments'] loop
    execute format('create trigger "9_note" after insert on %I for each row when (auth.uid() is not null) execute function app.note_deed()', entered);
  end loop;
end $$;
-- The reserve also follows other records, which are noted themselves.
create trigger "9_note" after insert on branch_asset_logs for each row
  when (auth.uid() is not null and pg_trigger_depth() = 0 and new.transfer_group_id is null) execute function app.note_deed();
create trigger "9_note_transfer" after insert on branch_asset_logs for each row
  when (auth.uid() is not null and new.type = 'transfer_out') execute function app.note_deed('transfers');
