-- Wages are records of three tables. The phone sends them one after the other, and may be cut off after each:
--   1. `salary_payments` says what somebody gets for a cycle, before anything is withheld. By itself it moves no money.
--   2. Its expense ("Xodim oyligi") has the payment's id as `client_event_id`. It takes the whole amount out of the till, or costs the
--      director's money. The payment gets its day.
--   3. `employee_debt_payments` is what is withheld for loans: it lowers them, and comes back into the same till.
-- Payment and expense are deleted together, whichever the director deletes, and what was withheld is then owed again. A corrected payment
-- corrects the other two (`audit_edit_salary`).
-- A bonus is likewise a row of `employee_bonuses` and an expense with the same `client_event_id`.

-- salary_payments --------------------------------------------------------------------------------------------------------

create policy read on salary_payments for select using (
  (select is_director()) or user_id = (select auth.uid()) or branch_id = (select managed_branch()) or user_id in (select my_team())
);
create policy pay on salary_payments for insert with check (
  paid_by = (select auth.uid()) and (
    (select is_director()) or (branch_id = (select managed_branch()) and user_id in (select my_team()))
  )
);
create policy name_expense on salary_payments for update using (
  paid_by = (select auth.uid()) and ((select is_director()) or branch_id = (select managed_branch()))
) with check (expense_id is not null);
grant
  insert (
    id, user_id, branch_id, oy, yil, cycle_id, payment_type, baza_maosh, jami_maosh, loan_deduction, paid_amount, bonus, jarima, loan_id,
    paid_days, paid_before, paid_by
  ),
  update (expense_id)
on salary_payments to authenticated;

-- While somebody pays, another hire day may replace the cycle that he sees, and somebody else may pay it: it is not paid twice unseen.
create function app.book_salary() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  cycle salary_cycles;
begin
  perform from profiles where user_id = new.user_id for share;
  new.paid_for := coalesce((
    select middle(cycle_start, cycle_end) from salary_cycles where id = new.cycle_id and user_id = new.user_id
  ), new.payment_date);
  if new.cycle_id is not null and not exists (
    select from salary_cycles where id = new.cycle_id and user_id = new.user_id and not is_deleted
  ) then
    cycle := cycle_on(new.user_id, new.paid_for);
    new.cycle_id := cycle.id;
    new.oy := coalesce(extract(month from cycle.cycle_start), new.oy);
    new.yil := coalesce(extract(year from cycle.cycle_start), new.yil);
  elsif (select marked_paid from salary_cycles where id = new.cycle_id and new.paid_before is not null) or new.paid_before <> (
    select coalesce(sum(jami_maosh), 0) from salary_payments where cycle_id = new.cycle_id and id <> new.id and not is_deleted
  ) then
    raise exception 'Bu davrga hozirgina boshqa to''lov yozildi. Oynani yopib, qaytadan oching';
  end if;
  return new;
end $$;
create trigger "1_book" before insert on salary_payments for each row execute function app.book_salary();

-- A payment has the day of its expense, which the shift may have moved. Only the expense that names the payment is its own.
create function app.take_expense_day() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  select sana into new.payment_date from expenses
  where id = new.expense_id and (
    id = old.expense_id or turi = 'Xodim oyligi' and client_event_id = new.id and created_by is not distinct from new.paid_by
  );
  if not found then
    raise exception 'Xarajat topilmadi';
  end if;
  return new;
end $$;
create trigger "1_day" before update of expense_id on salary_payments for each row
  when (new.expense_id is not null) execute function app.take_expense_day();

-- The expense of wages names its payment. Until it comes, the director may have corrected or deleted that one.
create function app.check_wages() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  payment salary_payments;
begin
  select * into payment from salary_payments where id = new.client_event_id and pharmacy_id = new.pharmacy_id for update;
  if payment.is_deleted then
    raise exception 'Bu oylik to''lovi o''chirilgan';
  end if;
  new.miqdor := coalesce(payment.jami_maosh, new.miqdor);
  return new;
end $$;
create trigger "0_wages" before insert on expenses for each row
  when (new.turi = 'Xodim oyligi' and new.client_event_id is not null) execute function app.check_wages();

-- What was withheld is owed again, and the cycle still to be paid.
create function app.take_back_salary(payment uuid) returns void language plpgsql set search_path = public, app as $$
begin
  delete from employee_debt_payments where salary_payment_id = payment;
  update salary_payments set is_deleted = true where id = payment;
end $$;

-- Whoever pays, the employee hears of it: only he knows whether he has really got the money.
create function app.wages_are_told() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform notify(
    new.user_id, 'salary', 'Oylik tushdi 💰',
    format('%s uchun %s to''landi.', coalesce((select label_of(c) from salary_cycles c where id = new.cycle_id), 'Oylik'), som(new.paid_amount))
      || case when new.loan_deduction > 0 then format(' Qarzdan %s ushlab qolindi.', som(new.loan_deduction)) else '' end,
    '/my-salary'
  );
  return null;
end $$;
create trigger "4_tell_payment" after insert on salary_payments for each row execute function app.wages_are_told();

-- Who was told of his wages reads what became of them, also when they went with their expense.
create function app.wages_correction_is_told() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform tell_receiver(
    new.user_id, 'Oylik to''lovi', old.payment_date, old.paid_amount, case when not new.is_deleted then new.paid_amount end, '/my-salary'
  );
  return null;
end $$;
create trigger "4_tell" after update on salary_payments for each row
  when (not old.is_deleted and (old.is_deleted, old.paid_amount) <> (new.is_deleted, new.paid_amount))
  execute function app.wages_correction_is_told();

create function app.wages_follow_expense() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if new.is_deleted then
    perform take_back_salary(id) from salary_payments where expense_id = new.id and not is_deleted;
    return null;
  end if;
  update salary_payments set expense_id = new.id
  where (expense_id = new.id or id = new.client_event_id) and pharmacy_id = new.pharmacy_id and not is_deleted;
  if tg_op = 'UPDATE' and old.sana <> new.sana then
    perform book_repaid_cash(p) from employee_debt_payments p join salary_payments s on s.id = salary_payment_id where s.expense_id = new.id;
  end if;
  return null;
end $$;
create trigger "5_wages" after insert or update of sana, is_deleted on expenses for each row
  when (new.turi = 'Xodim oyligi') execute function app.wages_follow_expense();

create function salary_payment_log(_user uuid, _branch uuid, _from date, _to date, _limit int, _offset int) returns table (
  id uuid, ism text, pay_date date, created_at timestamptz, payment_type text, days_count int, jami_maosh numeric, paid_amount numeric,
  loan_deduction numeric, bonus numeric, jarima numeric, oy int, yil int, cycle_id uuid, cycle_kind text, cycle_start date, cycle_end date,
  cycle_no int, paid_by_name text, source text, source_branch_nom text
) language sql stable security definer set search_path = public, app as $$
  select s.id, p.ism, s.payment_date, s.created_at, s.payment_type, cardinality(s.paid_days), s.jami_maosh, s.paid_amount,
    s.loan_deduction, s.bonus, s.jarima, s.oy, s.yil, s.cycle_id, c.kind, c.cycle_start, c.cycle_end,
    c.cycle_no, payer.ism, e.source, b.nom
  from salary_payments s
  left join profiles p on p.user_id = s.user_id
  left join profiles payer on payer.user_id = s.paid_by
  left join salary_cycles c on c.id = s.cycle_id
  left join expenses e on e.id = s.expense_id
  left join branches b on b.id = e.branch_id
  where s.pharmacy_id = (select my_pharmacy()) and not s.is_deleted
    and (
      (select is_director()) or s.user_id = (select auth.uid()) or s.branch_id = (select managed_branch())
        or s.user_id in (select my_team())
    )
    and (_user is null or s.user_id = _user) and (_branch is null or s.branch_id = _branch)
    and (_from is null or s.payment_date >= _from) and (_to is null or s.payment_date <= _to)
  order by s.created_at desc, s.id
  limit _limit offset _offset
$$;

-- Brings the repayments in line with what a corrected payment withholds: less gives back from the newest loan on, more is taken from the
-- open loans, the oldest first.
create function app.withhold_anew(payment salary_payments) returns void language plpgsql set search_path = public, app as $$
declare
  rest numeric := payment.loan_deduction
    - (select coalesce(sum(amount), 0) from employee_debt_payments where salary_payment_id = payment.id);
  entry record;
begin
  for entry in
    select p.id, p.amount from employee_debt_payments p join employee_loans l on l.id = p.loan_id
    where p.salary_payment_id = payment.id order by l.created_at desc, l.id desc, p.created_at desc
  loop
    exit when rest >= 0;
    if entry.amount <= -rest then
      delete from employee_debt_payments where id = entry.id;
    else
      update employee_debt_payments set amount = amount + rest where id = entry.id;
    end if;
    rest := least(rest + entry.amount, 0);
  end loop;

  for entry in
    select id, qoldiq from employee_loans
    where user_id = payment.user_id and not is_deleted and qoldiq > 0 order by created_at, id for update
  loop
    exit when rest <= 0;
    insert into employee_debt_payments (loan_id, user_id, branch_id, amount, note, payment_date, salary_payment_id, created_by)
    values (
      entry.id, payment.user_id, payment.branch_id, least(entry.qoldiq, rest),
      to_char(make_date(payment.yil, payment.oy, 1), 'MM.YYYY') || ' oylikdan ushlab qolindi', payment.payment_date, payment.id, auth.uid()
    );
    rest := rest - least(entry.qoldiq, rest);
  end loop;
  if rest > 0 then
    raise exception 'To''lov qarz qoldig''idan katta';
  end if;
end $$;

create function audit_edit_salary(_payment_id uuid, _changes jsonb, _reason text, _seen jsonb default null) returns void
language plpgsql security definer set search_path = public, app as $$
declare
  old_row jsonb := audited_row('salary_payments', _payment_id::text, _reason);
  before salary_payments := jsonb_populate_record(null::salary_payments, old_row);
  payment salary_payments := jsonb_populate_record(before, merge_changes(old_row, _seen, _changes, together => true));
  cycle salary_cycles := (select c from salary_cycles c where id = before.cycle_id);
begin
  perform check_right(_changes <> '{}' and
    array['jami_maosh', 'loan_deduction', 'paid_amount', 'bonus', 'jarima', 'payment_date'] @> array(select jsonb_object_keys(_changes)));

  -- `paymentTypeOf` in `payRules.ts` decides the same when it is paid.
  if _changes ? 'jami_maosh' and cycle.base_salary > 0 then
    payment.payment_type := case when covers_wage((
      select coalesce(sum(jami_maosh + jarima), 0) + payment.jami_maosh + payment.jarima from salary_payments
      where cycle_id = cycle.id and id <> _payment_id and created_at < before.created_at and not is_deleted
    ), cycle.base_salary) then 'oylik' else 'avans' end;
  end if;
  if _changes ? 'payment_date' then
    payment.created_at := (payment.payment_date + (before.created_at at time zone 'Asia/Tashkent')::time) at time zone 'Asia/Tashkent';
    -- Wages come after their cycle and stay with it, and so does what was paid for certain days. An advance goes with its day.
    if payment.payment_type = 'avans' and coalesce(cardinality(payment.paid_days), 0) = 0
      and before.payment_date <= cycle.cycle_end then
      cycle := cycle_on(payment.user_id, payment.payment_date);
      payment.cycle_id := cycle.id;
      payment.paid_for := middle(cycle.cycle_start, cycle.cycle_end);
      payment.oy := extract(month from cycle.cycle_start);
      payment.yil := extract(year from cycle.cycle_start);
    end if;
  end if;
  update salary_payments set
    jami_maosh = payment.jami_maosh, loan_deduction = payment.loan_deduction, paid_amount = payment.paid_amount, bonus = payment.bonus,
    jarima = payment.jarima, payment_date = payment.payment_date, created_at = payment.created_at, cycle_id = payment.cycle_id,
    paid_for = payment.paid_for, payment_type = payment.payment_type,
    oy = payment.oy, yil = payment.yil
  where id = _payment_id;
  perform withhold_anew(payment); -- also what the payer's phone did not manage to book
  if _changes ? 'payment_date' then
    update employee_debt_payments set payment_date = payment.payment_date where salary_payment_id = _payment_id;
    update expenses set sent_day = null where id = payment.expense_id; -- the director has chosen the day, whatever shift it is
  end if;
  update expenses set miqdor = payment.jami_maosh, sana = payment.payment_date where id = payment.expense_id;

  perform write_audit('EDIT_REASON', 'salary_payments', _payment_id::text, _reason, details => jsonb_build_object(
    'old_values', (select jsonb_object_agg(key, old_row -> key) from jsonb_object_keys(_changes) key),
    'new_values', (select jsonb_object_agg(key, to_jsonb(payment) -> key) from jsonb_object_keys(_changes) key)
  ));
  perform tell_author('salary_payments', old_row, payment.paid_amount, _reason, name_of(payment.user_id));
end $$;

create function audit_soft_delete_salary(_payment_id uuid, _reason text) returns void
language plpgsql security definer set search_path = public, app as $$
declare
  old_row jsonb := audited_row('salary_payments', _payment_id::text, _reason);
begin
  perform take_back_salary(_payment_id);
  update expenses set is_deleted = true where id = (old_row ->> 'expense_id')::uuid and not is_deleted;
  perform write_audit('SOFT_DELETE', 'salary_payments', _payment_id::text, _reason, old_data => old_row);
  perform tell_author('salary_payments', old_row, null, _reason, name_of((old_row ->> 'user_id')::uuid));
end $$;

grant execute on function salary_payment_log, audit_edit_salary, audit_soft_delete_salary to authenticated;

-- employee_bonuses -------------------------------------------------------------------------------------------------------

create policy read on employee_bonuses for select using (
  (select is_director()) or user_id = (select auth.uid()) or branch_id = (select managed_branch()) or user_id in (select my_team())
);
create policy give on employee_bonuses for insert with check (
  given_by = (select auth.uid()) and (
    (select is_director()) or (branch_id = (select managed_branch()) and user_id in (select my_team()))
  )
);
-- A bonus is a row and then its expense. When that one is refused, the phone takes the bonus back.
create policy undo on employee_bonuses for delete using (
  given_by = (select auth.uid()) and ((select is_director()) or branch_id = (select managed_branch()))
    and not exists (select from expenses e where e.client_event_id = employee_bonuses.client_event_id and not e.is_deleted)
);
grant insert (id, user_id, branch_id, amount, note, given_by, client_event_id), delete on employee_bonuses to authenticated;

-- Its expense says that it was handed out, and only the employee knows whether he has really got it.
create function app.given_bonus_is_told() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform notify(
    user_id, 'salary', 'Bonus berildi', format('%s. Kim: %s', concat_ws(': ', note, som(amount)), name_of(given_by)), '/my-salary'
  ) from employee_bonuses where client_event_id = new.client_event_id and pharmacy_id = new.pharmacy_id;
  return null;
end $$;
create trigger "5_bonus_given" after insert on expenses for each row when (new.turi = 'Bonus') execute function app.given_bonus_is_told();

-- Without its expense nobody has paid it.
create function app.bonus_follows_expense() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  bonus employee_bonuses;
begin
  delete from employee_bonuses where client_event_id = new.client_event_id and pharmacy_id = new.pharmacy_id returning * into bonus;
  perform notify(
    bonus.user_id, 'salary', 'Bonus o''chirildi', format('%s kungi %s bonus o''chirildi.', to_char(new.sana, 'DD.MM.YYYY'), som(bonus.amount)),
    '/my-salary'
  );
  return null;
end $$;
create trigger "5_bonus" after update of is_deleted on expenses for each row
  when (new.turi = 'Bonus' and new.is_deleted) execute function app.bonus_follows_expense();
