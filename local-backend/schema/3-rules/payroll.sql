-- salary_cycles ----------------------------------------------------------------------------------------------------------

create policy read on salary_cycles for select using (
  (select is_director()) or user_id = (select auth.uid())
    or user_id in (select my_team())
);

create function app.hire_day(person profiles) returns date language sql stable as $$
  select (person.hired_at at time zone 'Asia/Tashkent')::date
$$;

-- Who left and came back: nothing is owed for the cycles in between.
create table app.absences (
  user_id uuid not null,
  left_on date not null,
  back_on date not null
);
create index on app.absences (user_id);

create function app.is_away(cycle salary_cycles) returns boolean language plpgsql stable set search_path = public, app as $$
begin
  return exists (select from absences where user_id = cycle.user_id and left_on < cycle.cycle_start and back_on > cycle.cycle_end);
end $$;

-- Adds the cycles that are missing up to today: thirty days each from the hire day on, calendar months without one. Who is to come later
-- has his first one already. Two boards may add the same ones at once.
create function app.add_cycles(person profiles) returns void language plpgsql set search_path = public, app as $$
declare
  hired date := hire_day(person);
begin
  insert into salary_cycles (pharmacy_id, user_id, kind, cycle_no, cycle_start, cycle_end, base_salary)
  select person.pharmacy_id, person.user_id, due.*, greatest(person.baza_maosh, 0)
  from (
    select 'cycle30', n, hired + 30 * (n - 1), hired + 30 * n - 1
    from generate_series(1, greatest(app_today() - hired, 0) / 30 + 1) n
    where hired is not null
    union all
    select 'month', row_number() over (order by month), month::date, (month + interval '1 month')::date - 1
    from generate_series(date_trunc('month', person.created_at at time zone 'Asia/Tashkent'), app_today()::timestamp, '1 month') month
    where hired is null
  ) due
  on conflict (user_id, cycle_start) where not is_deleted do nothing;
  update salary_cycles c set base_salary = 0 where user_id = person.user_id and not is_deleted and base_salary > 0 and is_away(c);
end $$;

create function app.note_return() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  insert into absences values (new.user_id, (old.archived_at at time zone 'Asia/Tashkent')::date, app_today());
  if new.status = 'approved' and new.role <> 'direktor' then
    perform add_cycles(new);
  end if;
  return null;
end $$;
create trigger note_return after update on profiles for each row
  when (new.user_id is not null and old.archived_at is not null and new.archived_at is null) execute function app.note_return();

-- Whose running cycle is there has all earlier ones. The lock lets a change of the hire day finish first.
create function app.add_missing_cycles(pharmacy uuid, account uuid default null) returns void
language plpgsql set search_path = public, app as $$
declare
  person profiles;
begin
  for person in
    select * from profiles p
    where pharmacy_id = pharmacy and (account is null or user_id = account)
      and user_id is not null and status = 'approved' and archived_at is null and role <> 'direktor'
      and not exists (
        select from salary_cycles where user_id = p.user_id and not is_deleted and cycle_end >= app_today()
      )
    order by id for no key update
  loop
    perform add_cycles(person);
  end loop;
end $$;

-- The cycle to which a payment of this day belongs: the first one for what was paid before it.
create function app.cycle_on(person uuid, day date) returns salary_cycles language plpgsql stable set search_path = public, app as $$
declare
  found_cycle salary_cycles;
begin
  select * into found_cycle from salary_cycles
  where user_id = person and not is_deleted
  order by cycle_start <= day desc, abs(day - cycle_start) limit 1;
  return found_cycle;
end $$;

-- The cycle that took the place of the one for which somebody was paid. Wages often come after their cycle has ended, so its middle counts
-- and not the day of the payment.
create function app.cycle_instead(payment salary_payments) returns salary_cycles language plpgsql stable set search_path = public, app as $$
begin
  return cycle_on(payment.user_id, coalesce(
    (select cycle_start + (cycle_end - cycle_start) / 2 from salary_cycles where id = payment.cycle_id and user_id = payment.user_id),
    payment.payment_date
  ));
end $$;

-- Another hire day makes other cycles. Each has the salary of the one that lay where its middle lies, or next to it; months without a
-- salary tell nothing. What was paid moves into them, and so do the marks, where most of a cycle's days were marked.
create function app.rebuild_cycles(person profiles) returns void language plpgsql set search_path = public, app as $$
declare
  replaced uuid[] := array(select id from salary_cycles where user_id = person.user_id and not is_deleted);
begin
  update salary_cycles set is_deleted = true where id = any (replaced);
  perform add_cycles(person);

  update salary_cycles c set base_salary = o.base_salary
  from (
    select distinct on (n.id) n.id, o.base_salary
    from salary_cycles n join salary_cycles o on o.id = any (replaced) and not is_away(o) and (o.kind = 'cycle30' or o.base_salary > 0),
      lateral (select n.cycle_start + (n.cycle_end - n.cycle_start) / 2 as day) middle
    where n.user_id = person.user_id and not n.is_deleted and not is_away(n)
    order by n.id, greatest(o.cycle_start - day, day - o.cycle_end, 0)
  ) o
  where c.id = o.id;

  update salary_cycles c set marked_paid = true, marked_by = m.by, marked_at = m.at, note = m.note
  from (
    select id, (array_agg(marked_by order by days desc))[1] as by, (array_agg(marked_at order by days desc))[1] as at,
      (array_agg(note order by days desc))[1] as note
    from (
      select n.id, n.cycle_end - n.cycle_start + 1 as length, o.marked_by, o.marked_at, o.note,
        least(n.cycle_end, o.cycle_end) - greatest(n.cycle_start, o.cycle_start) + 1 as days
      from salary_cycles n join salary_cycles o on o.id = any (replaced) and o.marked_paid
        and o.cycle_start <= n.cycle_end and o.cycle_end >= n.cycle_start
      where n.user_id = person.user_id and not n.is_deleted
    ) shared
    group by id, length having sum(days) * 2 > length
  ) m
  where c.id = m.id;

  update salary_payments s set cycle_id = c.id, oy = extract(month from c.cycle_start), yil = extract(year from c.cycle_start)
  from salary_cycles c
  where s.user_id = person.user_id and not s.is_deleted and c.id = (cycle_instead(s)).id;
end $$;

-- Nothing is missing any more, whatever the salary is now.
create function app.is_settled(cycle salary_cycles) returns boolean language plpgsql stable set search_path = public, app as $$
begin
  return cycle.base_salary > 0 and (cycle.marked_paid or cycle.base_salary <= (
    select coalesce(sum(jami_maosh + jarima), 0) + 0.5 from salary_payments where cycle_id = cycle.id and not is_deleted
  ));
end $$;

-- The account form sends salary and hire day every time; only another day rebuilds. A salary counts from the running cycle on, unless that
-- one is paid already.
create function app.keep_cycles() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  -- A slip of the pen like the year 0206 would make thousands of cycles.
  if hire_day(new) < '1990-01-01' then
    raise exception 'Kelgan kun yilini tekshiring';
  end if;
  -- Cycles that nobody has looked at yet ended under the old salary.
  if tg_op = 'UPDATE' and old.user_id = new.user_id and old.status = 'approved' and old.role <> 'direktor' then
    perform add_cycles(old);
  end if;
  if tg_op = 'UPDATE' and hire_day(new) is distinct from hire_day(old) then
    perform rebuild_cycles(new);
  else
    perform add_cycles(new);
  end if;
  if tg_op = 'UPDATE' and (new.baza_maosh, hire_day(new)) is distinct from (old.baza_maosh, hire_day(old)) then
    update salary_cycles c set base_salary = greatest(new.baza_maosh, 0)
    where user_id = new.user_id and not is_deleted and cycle_end >= app_today() and not is_settled(c);
  end if;
  return null;
end $$;
create trigger keep_cycles after insert or update of baza_maosh, hired_at, status, role, user_id on profiles for each row
  when (new.user_id is not null and new.status = 'approved' and new.role <> 'direktor') execute function app.keep_cycles();

create function ensure_salary_cycles() returns void language plpgsql security definer set search_path = public, app as $$
begin
  perform add_missing_cycles(my_pharmacy(), auth.uid());
end $$;

-- Says that cycles were paid outside the books: no money moves.
create function mark_cycles_paid(_ids uuid[], _paid boolean, _note text) returns void
language plpgsql security definer set search_path = public, app as $$
begin
  perform check_right(is_director() or my_role() = 'menejer' and not exists (
    select from salary_cycles where id = any (_ids) and (user_id in (select my_team())) is not true -- a person without an account is a null
  ));
  -- Another hire day may have replaced what the caller still sees.
  if exists (
    select from unnest(_ids) marked
    where not exists (select from salary_cycles where id = marked and pharmacy_id = my_pharmacy() and not is_deleted)
  ) then
    raise exception 'Yozuv topilmadi';
  end if;
  update salary_cycles set
    marked_paid = _paid, marked_by = case when _paid then auth.uid() end, marked_at = case when _paid then app_now() end,
    note = case when _paid then nullif(btrim(_note), '') end
  where id = any (_ids);
end $$;

create function set_employee_hired_at(_user_id uuid, _date date) returns void
language plpgsql security definer set search_path = public, app as $$
begin
  perform check_right(
    exists (select from profiles where user_id = _user_id and pharmacy_id = my_pharmacy() and role <> 'direktor')
      and (is_director() or _user_id in (select my_team()))
  );
  if _date is null then
    raise exception 'Sanani tanlang';
  elsif _date > app_today() then
    raise exception 'Kelgan kun kelajakda bo''lishi mumkin emas';
  end if;
  update profiles set hired_at = (_date + time '09:00') at time zone 'Asia/Tashkent' where user_id = _user_id;
end $$;

create function salary_board(_branch uuid) returns jsonb language plpgsql security definer set search_path = public, app as $$
declare
  team uuid[];
begin
  perform check_right(my_role() in ('direktor', 'menejer'));
  perform add_missing_cycles(my_pharmacy());
  team := array(
    select user_id from profiles
    where pharmacy_id = my_pharmacy() and user_id is not null and status = 'approved' and archived_at is null and role <> 'direktor'
      and (branch_id = (select managed_branch()) or (select is_director()) and (_branch is null or branch_id = _branch))
  );
  return jsonb_build_object(
    'today', app_today(),
    'employees', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'user_id', p.user_id, 'ism', p.ism, 'branch_id', p.branch_id, 'branch_nom', b.nom, 'baza', p.baza_maosh, 'hired_at', hire_day(p),
        'first_att', (select (min(keldim_vaqt) at time zone 'Asia/Tashkent')::date from attendance where user_id = p.user_id)
      ) order by p.ism, p.id), '[]')
      from profiles p left join branches b on b.id = p.branch_id
      where p.user_id = any (team)
    ),
    'cycles', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', c.id, 'user_id', c.user_id, 'kind', c.kind, 'cycle_no', c.cycle_no, 'start', c.cycle_start, 'end', c.cycle_end,
        'base', c.base_salary, 'jarima', coalesce(paid.jarima, 0), 'gross', coalesce(paid.gross, 0), 'marked_paid', c.marked_paid,
        'worked_days', coalesce(worked.days, '[]'), 'paid_days', coalesce(by_day.days, '[]'), 'ushlanma', coalesce(paid.ushlanma, 0),
        'bonus', coalesce(given.bonus, 0), 'marked_by_name', (select ism from profiles where user_id = c.marked_by),
        'marked_at', c.marked_at, 'note', c.note
      ) order by c.user_id, c.cycle_start), '[]')
      from salary_cycles c
      left join (
        select cycle_id, sum(jami_maosh) as gross, sum(jarima) as jarima, sum(loan_deduction) as ushlanma
        from salary_payments where user_id = any (team) and not is_deleted group by cycle_id
      ) paid on paid.cycle_id = c.id
      left join (
        select cycle_id, jsonb_agg(distinct day order by day) as days
        from salary_payments, unnest(paid_days) day where user_id = any (team) and not is_deleted group by cycle_id
      ) by_day on by_day.cycle_id = c.id
      left join lateral (
        select jsonb_agg(distinct (keldim_vaqt at time zone 'Asia/Tashkent')::date) as days from attendance
        where user_id = c.user_id and keldim_vaqt >= c.cycle_start::timestamp at time zone 'Asia/Tashkent'
          and keldim_vaqt < (c.cycle_end + 1)::timestamp at time zone 'Asia/Tashkent'
      ) worked on true
      left join lateral (
        select sum(amount) as bonus from employee_bonuses
        where user_id = c.user_id and created_at >= c.cycle_start::timestamp at time zone 'Asia/Tashkent'
          and created_at < (c.cycle_end + 1)::timestamp at time zone 'Asia/Tashkent'
      ) given on true
      where c.user_id = any (team) and not c.is_deleted
    ),
    'loans', (
      select coalesce(jsonb_agg(jsonb_build_object('user_id', user_id, 'loan_id', id, 'qoldiq', qoldiq) order by created_at, id), '[]')
      from employee_loans where user_id = any (team) and not is_deleted and qoldiq > 0
    )
  );
end $$;

-- salary_payments --------------------------------------------------------------------------------------------------------

create policy read on salary_payments for select using (
  (select is_director()) or user_id = (select auth.uid()) or branch_id = (select managed_branch()) or user_id in (select my_team())
);
create policy pay on salary_payments for insert with check (
  coalesce(paid_by = (select auth.uid()), true) and (
    (select is_director()) or (branch_id = (select managed_branch()) and user_id in (select my_team()))
  )
);
create policy name_expense on salary_payments for update using (
  paid_by = (select auth.uid()) and ((select is_director()) or branch_id = (select managed_branch()))
) with check (expense_id is not null);
grant
  insert (
    id, user_id, branch_id, oy, yil, cycle_id, payment_type, baza_maosh, jami_maosh, loan_deduction, paid_amount, bonus, jarima, loan_id,
    paid_days, paid_by
  ),
  update (expense_id)
on salary_payments to authenticated;

-- While somebody pays, another hire day may replace the cycle that he sees.
create function app.book_salary() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  cycle salary_cycles;
begin
  perform from profiles where user_id = new.user_id for share;
  if new.cycle_id is not null and not exists (
    select from salary_cycles where id = new.cycle_id and user_id = new.user_id and not is_deleted
  ) then
    cycle := cycle_instead(new);
    new.cycle_id := cycle.id;
    new.oy := coalesce(extract(month from cycle.cycle_start), new.oy);
    new.yil := coalesce(extract(year from cycle.cycle_start), new.yil);
  end if;
  return new;
end $$;
create trigger "1_book" before insert on salary_payments for each row execute function app.book_salary();

-- A payment has the day of its expense, which the shift may have moved. Only the expense that names the payment is its own.
create function app.take_expense_day() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  select sana into new.payment_date from expenses
  where id = new.expense_id and turi = 'Xodim oyligi' and client_event_id = new.id and created_by is not distinct from new.paid_by;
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

create function audit_edit_salary(_payment_id uuid, _changes jsonb, _reason text) returns void
language plpgsql security definer set search_path = public, app as $$
declare
  old_row jsonb := audited_row('salary_payments', _payment_id::text, _reason);
  before salary_payments := jsonb_populate_record(null::salary_payments, old_row);
  payment salary_payments := jsonb_populate_record(before, _changes);
  cycle salary_cycles := (select c from salary_cycles c where id = before.cycle_id);
begin
  perform check_right(_changes <> '{}' and
    array['jami_maosh', 'loan_deduction', 'paid_amount', 'bonus', 'jarima', 'payment_date'] @> array(select jsonb_object_keys(_changes)));

  if _changes ? 'payment_date' then
    payment.created_at := (payment.payment_date + (before.created_at at time zone 'Asia/Tashkent')::time) at time zone 'Asia/Tashkent';
    -- Wages come after their cycle and stay with it, and so does what was paid for certain days. An advance goes with its day.
    if payment.payment_type = 'avans' and coalesce(cardinality(payment.paid_days), 0) = 0
      and before.payment_date between cycle.cycle_start and cycle.cycle_end then
      cycle := cycle_on(payment.user_id, payment.payment_date);
      payment.cycle_id := cycle.id;
      payment.oy := extract(month from cycle.cycle_start);
      payment.yil := extract(year from cycle.cycle_start);
    end if;
  end if;
  update salary_payments set
    jami_maosh = payment.jami_maosh, loan_deduction = payment.loan_deduction, paid_amount = payment.paid_amount, bonus = payment.bonus,
    jarima = payment.jarima, payment_date = payment.payment_date, created_at = payment.created_at, cycle_id = payment.cycle_id,
    oy = payment.oy, yil = payment.yil
  where id = _payment_id;
  perform withhold_anew(payment); -- also what the payer's phone did not manage to book
  if _changes ? 'payment_date' then
    update employee_debt_payments set payment_date = payment.payment_date where salary_payment_id = _payment_id;
    update expenses set sent_day = payment.payment_date where id = payment.expense_id;
  end if;
  update expenses set miqdor = payment.jami_maosh, sana = payment.payment_date where id = payment.expense_id;

  perform write_audit('EDIT_REASON', 'salary_payments', _payment_id::text, _reason, details => jsonb_build_object(
    'old_values', (select jsonb_object_agg(key, old_row -> key) from jsonb_object_keys(_changes) key),
    'new_values', (select jsonb_object_agg(key, to_jsonb(payment) -> key) from jsonb_object_keys(_changes) key)
  ));
end $$;

create function audit_soft_delete_salary(_payment_id uuid, _reason text) returns void
language plpgsql security definer set search_path = public, app as $$
declare
  old_row jsonb := audited_row('salary_payments', _payment_id::text, _reason);
begin
  perform take_back_salary(_payment_id);
  update expenses set is_deleted = true where id = (old_row ->> 'expense_id')::uuid and not is_deleted;
  perform write_audit('SOFT_DELETE', 'salary_payments', _payment_id::text, _reason, old_data => old_row);
end $$;

grant execute on function ensure_salary_cycles, mark_cycles_paid, set_employee_hired_at, salary_board, salary_payment_log,
  audit_edit_salary, audit_soft_delete_salary to authenticated;

-- employee_bonuses -------------------------------------------------------------------------------------------------------

create policy read on employee_bonuses for select using (
  (select is_director()) or user_id = (select auth.uid()) or branch_id = (select managed_branch()) or user_id in (select my_team())
);
create policy give on employee_bonuses for insert with check (
  coalesce(given_by = (select auth.uid()), true) and (
    (select is_director()) or (branch_id = (select managed_branch()) and user_id in (select my_team()))
  )
);
-- A bonus is a row and then its expense. When that one is refused, the phone takes the bonus back.
create policy undo on employee_bonuses for delete using (
  given_by = (select auth.uid()) and ((select is_director()) or branch_id = (select managed_branch()))
    and not exists (select from expenses e where e.client_event_id = employee_bonuses.client_event_id and not e.is_deleted)
);
grant insert (id, user_id, branch_id, amount, note, given_by, client_event_id), delete on employee_bonuses to authenticated;

-- Without its expense nobody has paid it.
create function app.bonus_follows_expense() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  delete from employee_bonuses where client_event_id = new.client_event_id and pharmacy_id = new.pharmacy_id;
  return null;
end $$;
create trigger "5_bonus" after update of is_deleted on expenses for each row
  when (new.turi = 'Bonus' and new.is_deleted) execute function app.bonus_follows_expense();

-- employee_loans ---------------------------------------------------------------------------------------------------------

-- A manager may lend his branch's money to the people of another one, and reads back what he has lent. What his own people borrowed
-- elsewhere has come with them.
create policy read on employee_loans for select using (
  (select is_director()) or user_id = (select auth.uid()) or created_by = (select auth.uid())
    or (select managed_branch()) in (branch_id, funding_branch_id) or user_id in (select my_team())
);
create policy lend on employee_loans for insert with check (
  coalesce(created_by = (select auth.uid()), true) and (
    (select is_director())
      or (user_id = (select auth.uid()) and branch_id = (select my_branch()) and funding_branch_id = (select my_branch()))
      or ((select my_role()) = 'menejer' and (source = 'director' or funding_branch_id = (select my_branch())))
  )
);
-- An opening debt follows the person's profile and is not deleted by itself. What is deleted stays so.
create policy soft_delete on employee_loans for update using (
  not is_deleted and debt_source is distinct from 'initial'
    and ((select is_director()) or (branch_id = (select managed_branch()) and user_id <> (select auth.uid())))
) with check (true);
grant
  insert (id, user_id, branch_id, miqdor, qoldiq, status, sabab, note, source, funding_branch_id, created_by, created_at),
  update (is_deleted, deleted_at, deleted_by, delete_reason)
on employee_loans to authenticated;

-- A loan with the id of a request is what was approved there: by this id the approval finds it stored, whoever has stored it.
create function app.book_loan() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if exists (select from requests where id = new.id and (status, user_id, amount) is distinct from ('approved', new.user_id, new.miqdor)) then
    raise exception 'Qarz tasdiqlangan so''rovga mos emas';
  end if;
  new.source := coalesce(new.source, 'branch');
  new.funding_branch_id := coalesce(new.funding_branch_id, new.branch_id);
  if new.funding_branch_id is null and new.source = 'branch' and new.debt_source is null then
    raise exception 'Filial topilmadi';
  end if;
  new.qoldiq := new.miqdor;
  new.status := 'active';
  new.smena_sana := book_day(new.funding_branch_id, (new.created_at at time zone 'Asia/Tashkent')::date);
  return new;
end $$;
create trigger "1_book" before insert on employee_loans for each row execute function app.book_loan();

-- Opening debts and shortages that an employee owes are loans for which nobody was handed any money.
create function app.loan_moves_cash() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform take_back_cash(new.id, 'employee_loan_issued');
  if not new.is_deleted then
    perform post_cash(
      new.funding_branch_id, 'employee_loan_issued', new.miqdor, new.smena_sana, new.id,
      (select ism from profiles where user_id = new.user_id and pharmacy_id = new.pharmacy_id), new.created_by
    );
  end if;
  if tg_op = 'INSERT' then
    perform post_reserve(new.funding_branch_id, 'loan', new.miqdor, 0, new.smena_sana, 'Xodim qarzi (avto)', loan => new.id);
  elsif new.is_deleted then
    perform adjust_reserve(reserve_row(loan => new.id), new.miqdor, 0, 'Xodim qarzi o''chirildi — qaytarildi');
  else
    perform change_reserve(reserve_row(loan => new.id), new.funding_branch_id, new.miqdor, 0, new.smena_sana);
  end if;
  return null;
end $$;
create trigger "2_cash" after insert on employee_loans for each row
  when (new.source = 'branch' and new.debt_source is null) execute function app.loan_moves_cash();
create trigger "2_correct_cash" after update on employee_loans for each row
  when (new.source = 'branch' and new.debt_source is null and (old.smena_sana, old.is_deleted) <> (new.smena_sana, new.is_deleted))
  execute function app.loan_moves_cash();

-- What wages or a bonus have paid back was the employee's money: with the loan it would be lost to him.
create function app.keep_withheld() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  rest numeric := case when new.is_deleted then 0 else new.miqdor end;
  withheld record;
begin
  select coalesce(sum(amount) filter (where salary_payment_id is not null), 0) as of_wages,
    coalesce(sum(amount) filter (where motivation_payout_id is not null), 0) as of_bonuses
  into withheld from employee_debt_payments where loan_id = new.id;
  if withheld.of_wages > rest then
    raise exception 'Bu qarz uchun oylikdan % ushlab qolingan. Avval direktor "To''lovlar tarixi"da o''sha oylik to''lovini tuzatadi',
      som(withheld.of_wages);
  elsif withheld.of_bonuses > rest then
    raise exception 'Bu qarzning % qismi bonusdan yopilgan. Avval o''sha bonus to''lovi o''chiriladi', som(withheld.of_bonuses);
  end if;
  return new;
end $$;
create trigger "1_keep" before update on employee_loans for each row
  when ((new.is_deleted and not old.is_deleted) or new.miqdor < old.miqdor) execute function app.keep_withheld();

-- What remains of a loan follows from its repayments.
create function app.settle_loan(loan uuid) returns void language plpgsql set search_path = public, app as $$
declare
  rest numeric;
begin
  select greatest(miqdor - (select coalesce(sum(amount), 0) from employee_debt_payments where loan_id = loan), 0) into rest
  from employee_loans where id = loan;
  update employee_loans set qoldiq = rest, status = case when rest > 0 then 'active' else 'paid' end where id = loan and qoldiq <> rest;
end $$;

-- The debt that a person brought along is a loan of its own, which follows his profile.
create function app.keep_opening_debt() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  debt numeric := greatest(new.initial_debt, 0);
  loan employee_loans := (select l from employee_loans l where user_id = new.user_id and debt_source = 'initial');
begin
  if loan.id is null and debt > 0 then
    insert into employee_loans (pharmacy_id, user_id, branch_id, miqdor, debt_source, created_by)
    values (new.pharmacy_id, new.user_id, new.branch_id, debt, 'initial', auth.uid());
  elsif debt <> (case when loan.is_deleted then 0 else loan.miqdor end) then
    update employee_loans set miqdor = case when debt > 0 then debt else miqdor end, is_deleted = debt = 0 where id = loan.id;
    perform settle_loan(loan.id);
  end if;
  return null;
end $$;
create trigger keep_opening_debt after insert or update of initial_debt, status, role, user_id on profiles for each row
  when (new.user_id is not null and new.status = 'approved' and new.role <> 'direktor') execute function app.keep_opening_debt();

-- employee_debt_payments -------------------------------------------------------------------------------------------------

create policy read_with_loan on employee_debt_payments for select using (loan_id in (select id from employee_loans));
-- Wages are also withheld for what one of the manager's people borrowed at an earlier branch, whose loans he does not see.
create policy repay on employee_debt_payments for insert with check (
  coalesce(created_by = (select auth.uid()), true) and (
    (select is_director()) or (
      branch_id = (select managed_branch()) and user_id <> (select auth.uid())
        and (user_id in (select my_team()) or loan_id in (select id from employee_loans))
    )
  )
);
grant insert (id, loan_id, user_id, branch_id, amount, note, payment_date, created_by) on employee_debt_payments to authenticated;

-- What is withheld from a salary belongs to its payment, whose id the first row of a request carries. The others name it only in their
-- note: theirs is the newest payment whose deduction is not yet covered. A payment that the director has meanwhile deleted or corrected
-- withholds nothing more, nor does one for which no money was spent, and nobody brings that money into the till.
create function app.book_repayment() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  select user_id, coalesce(new.branch_id, funding_branch_id) into new.user_id, new.branch_id
  from employee_loans where id = new.loan_id;
  if new.salary_payment_id is null and new.note like '%oylikdan ushlab qolindi' then
    select id into new.salary_payment_id from salary_payments s
    where user_id = new.user_id and not is_deleted and expense_id is not null
      and loan_deduction >= new.amount + (select coalesce(sum(amount), 0) from employee_debt_payments where salary_payment_id = s.id)
    order by id = new.id desc, paid_by is not distinct from new.created_by desc, created_at desc limit 1
    for update;
    if new.salary_payment_id is distinct from new.id and exists (select from salary_payments where id = new.id)
      and not exists (select from employee_debt_payments where id = new.id) then -- a repeated request
      raise exception 'Bu oylik to''lovi o''zgartirilgan yoki o''chirilgan';
    end if;
  end if;
  return new;
end $$;
create trigger "1_book" before insert on employee_debt_payments for each row execute function app.book_repayment();

create function app.repayment_settles_loan() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  loan employee_loans;
begin
  select * into loan from employee_loans where id = case tg_op when 'DELETE' then old.loan_id else new.loan_id end for update;
  if tg_op = 'INSERT' and loan.is_deleted then
    raise exception 'Bu qarz o''chirilgan';
  elsif (tg_op = 'INSERT' or (tg_op = 'UPDATE' and new.amount > old.amount))
    and (select sum(amount) from employee_debt_payments where loan_id = loan.id) > loan.miqdor then
    raise exception 'To''lov qarz qoldig''idan katta';
  end if;
  perform settle_loan(loan.id);
  return null;
end $$;
create trigger "1_settle" after insert or update or delete on employee_debt_payments for each row
  execute function app.repayment_settles_loan();

-- Cash that an employee brings goes into the branch's till. Of wages, the whole amount leaves a till as an expense; what was withheld of
-- it comes back into that same till.
create function app.book_repaid_cash(repayment employee_debt_payments) returns void language plpgsql set search_path = public, app as $$
declare
  wages expenses := (
    select e from salary_payments s join expenses e on e.id = s.expense_id where s.id = repayment.salary_payment_id
  );
begin
  perform take_back_cash(repayment.id, 'employee_debt_payment');
  if repayment.salary_payment_id is not null then
    if wages.source = 'branch' and not wages.is_deleted then
      perform post_cash(
        wages.branch_id, 'employee_debt_payment', repayment.amount, wages.sana, repayment.id, repayment.note, repayment.created_by
      );
    end if;
  elsif repayment.source is null and exists (select from employee_loans where id = repayment.loan_id and source <> 'director') then
    perform post_cash(
      repayment.branch_id, 'employee_debt_payment', repayment.amount, repayment.payment_date, repayment.id, repayment.note,
      repayment.created_by
    );
  end if;
end $$;

create function app.repayment_moves_cash() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if tg_op = 'DELETE' then
    perform take_back_cash(old.id, 'employee_debt_payment');
  elsif tg_op = 'INSERT' or old.amount <> new.amount then
    perform book_repaid_cash(new);
  end if;
  return null;
end $$;
create trigger "2_cash" after insert or update or delete on employee_debt_payments for each row execute function app.repayment_moves_cash();

-- The expense may be named after what was withheld has come.
create function app.book_withheld_cash() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform book_repaid_cash(p) from employee_debt_payments p where salary_payment_id = new.id;
  return null;
end $$;
create trigger "2_cash" after update on salary_payments for each row
  when (old.expense_id is distinct from new.expense_id) execute function app.book_withheld_cash();
