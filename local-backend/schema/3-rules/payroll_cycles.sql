-- salary_cycles ----------------------------------------------------------------------------------------------------------

create policy read on salary_cycles for select using (
  (select is_director()) or user_id = (select auth.uid())
    or user_id in (select my_team())
);

create function app.hire_day(person profiles) returns date language sql stable as $$
  select (person.hired_at at time zone 'Asia/Tashkent')::date
$$;

create function app.is_staff(person profiles) returns boolean language sql immutable as $$
  select person.user_id is not null and person.role <> 'direktor' and person.status not in ('pending', 'rejected')
$$;

-- Only the archive ends wages: who is blocked or switched off, for a lost phone say, is still owed what he earns.
create function app.is_on_payroll(person profiles) returns boolean language sql immutable as $$
  select is_staff(person) and person.archived_at is null
$$;

-- Who was back at work before somebody took him out of the archive has earned since his new hire day.
create function app.is_away(cycle salary_cycles, hired date) returns boolean language plpgsql stable set search_path = public, app as $$
begin
  return exists (
    select from absences where user_id = cycle.user_id and left_on < cycle.cycle_start and back_on > cycle.cycle_end
      and (hired > left_on and hired <= cycle.cycle_start) is not true
  );
end $$;

create function app.middle(first_day date, last_day date) returns date language sql immutable as $$
  select first_day + (last_day - first_day) / 2
$$;

create function app.salary_on(person uuid, day date) returns numeric language plpgsql stable set search_path = public, app as $$
begin
  return (select amount from salaries where user_id = person and since <= day order by since desc limit 1);
end $$;

-- Adds the cycles that are missing up to today: thirty days each from the hire day on, calendar months without one. Who is to come later
-- has his first one already.
create function app.add_cycles(person profiles) returns void language plpgsql set search_path = public, app as $$
declare
  hired date := hire_day(person);
begin
  insert into salary_cycles (pharmacy_id, user_id, kind, cycle_no, cycle_start, cycle_end, base_salary)
  select person.pharmacy_id, person.user_id, due.*,
    coalesce(salary_on(person.user_id, middle(first_day, last_day)), greatest(person.baza_maosh, 0))
  from (
    select 'cycle30', n, hired + 30 * (n - 1), hired + 30 * n - 1
    from generate_series(1, greatest(app_today() - hired, 0) / 30 + 1) n
    where hired is not null
    union all
    select 'month', row_number() over (order by month), month::date, (month + interval '1 month')::date - 1
    from generate_series(date_trunc('month', person.created_at at time zone 'Asia/Tashkent'), app_today()::timestamp, '1 month') month
    where hired is null
  ) due (kind, number, first_day, last_day)
  on conflict (user_id, cycle_start) where not is_deleted do nothing;
  update salary_cycles c set base_salary = 0 where user_id = person.user_id and not is_deleted and base_salary > 0 and is_away(c, hired);
end $$;

create function app.note_return() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  last_day date := (old.archived_at at time zone 'Asia/Tashkent')::date;
begin
  -- The director may take him out of the archive long after he is back: his new hire day tells since when.
  insert into absences (user_id, left_on, back_on, hired_on)
  values (new.user_id, last_day, case when hire_day(new) > last_day then hire_day(new) else app_today() end, (
    select cycle_start - 30 * (cycle_no - 1) from salary_cycles
    where user_id = new.user_id and kind = 'cycle30' and cycle_start <= last_day and not is_deleted order by cycle_start desc limit 1
  ));
  if is_on_payroll(new) then
    perform add_cycles(new);
  end if;
  return null;
end $$;
create trigger note_return after update on profiles for each row
  when (new.user_id is not null and old.archived_at is not null and new.archived_at is null) execute function app.note_return();

-- `day` is since when somebody is back whom the director takes out of the archive; null from an application that does not tell it. From it on
-- he is paid. If it is the day on which he left, he was archived by mistake: he leaves only now, so that no time away lies behind him.
create function app.take_day_back(person profiles, day date) returns void language plpgsql set search_path = public, app as $$
declare
  left_on date := (person.archived_at at time zone 'Asia/Tashkent')::date;
begin
  if day <= left_on then
    update profiles set archived_at = app_now() where id = person.id;
  elsif day > left_on and person.user_id is not null and person.role <> 'direktor' then
    perform set_employee_hired_at(person.user_id, day);
  end if;
end $$;

-- Whose running cycle is there has all earlier ones. A change of the hire day finishes first.
create function app.add_missing_cycles(pharmacy uuid, account uuid default null) returns void
language plpgsql set search_path = public, app as $$
declare
  person profiles;
begin
  if not exists (
    select from profiles p
    where pharmacy_id = pharmacy and (account is null or user_id = account) and is_on_payroll(p)
      and not exists (
        select from salary_cycles where user_id = p.user_id and not is_deleted and cycle_end >= app_today()
      )
  ) then
    return; -- a mere look waits for nobody
  end if;
  perform take_turn(pharmacy);
  for person in
    select * from profiles p
    where pharmacy_id = pharmacy and (account is null or user_id = account) and is_on_payroll(p)
      and not exists (
        select from salary_cycles where user_id = p.user_id and not is_deleted and cycle_end >= app_today()
      )
    order by id for no key update
  loop
    perform add_cycles(person);
  end loop;
end $$;

-- `cycleLabel` in `salaryBoard.ts` is its twin.
create function app.label_of(cycle salary_cycles) returns text language sql stable as $$
  select case
    when cycle.kind <> 'month' then cycle.cycle_no || to_char(cycle.cycle_start, '"-davr · "DD.MM') || to_char(cycle.cycle_end, '"–"DD.MM.YYYY')
    else ('{Yanvar,Fevral,Mart,Aprel,May,Iyun,Iyul,Avgust,Sentabr,Oktabr,Noyabr,Dekabr}'::text[])[extract(month from cycle.cycle_start)]
      || to_char(cycle.cycle_start, ' YYYY')
  end
$$;

-- The cycle to which a payment for this day belongs: the first one for what was paid before it.
create function app.cycle_on(person uuid, day date) returns salary_cycles language plpgsql stable set search_path = public, app as $$
declare
  found_cycle salary_cycles;
begin
  select * into found_cycle from salary_cycles
  where user_id = person and not is_deleted
  order by cycle_start <= day desc, abs(day - cycle_start) limit 1;
  return found_cycle;
end $$;

create function app.days_of(cycle salary_cycles) returns datemultirange language sql immutable as $$
  select datemultirange(daterange(cycle.cycle_start, cycle.cycle_end, '[]'))
$$;

create function app.cycle_after(person uuid, start date) returns salary_cycles language plpgsql stable set search_path = public, app as $$
declare
  found_cycle salary_cycles;
begin
  select * into found_cycle from salary_cycles
  where user_id = person and not is_deleted and cycle_start > start order by cycle_start limit 1;
  return found_cycle;
end $$;

-- Half a so'm is a matter of rounding. `coversWage` in `src/payroll/salaryBoard.ts` is its twin.
create function app.covers_wage(paid numeric, wage numeric) returns boolean language sql immutable as $$
  select coalesce(paid, 0) + 0.5 >= wage
$$;

-- Months are longer than thirty days, and a hire day that was too early had other cycles. So that the wages of several cycles in a row leave none
-- of the new ones unpaid, they neither skip one nor share one that others of them have paid in full. What was paid for the time that ended with
-- `last_day` stays there.
create function app.spread_wages(person uuid, last_day date) returns void language plpgsql set search_path = public, app as $$
declare
  middles date[] := array(select middle(cycle_start, cycle_end) from salary_cycles where user_id = person);
  paid record;
  day_before date;
  cycle_before date;
  cycle salary_cycles;
  next_cycle salary_cycles;
begin
  for paid in
    select paid_for as day, array_agg(id) as ids from salary_payments
    where user_id = person and not is_deleted and paid_for = any (middles) and paid_for > last_day
    group by paid_for order by paid_for
  loop
    cycle := cycle_on(person, paid.day);
    if paid.day - day_before <= 31 then
      next_cycle := cycle_after(person, cycle_before);
      if next_cycle.cycle_start < cycle.cycle_start then
        cycle := next_cycle;
      end if;
    end if;
    while cycle.base_salary > 0 and covers_wage((
      select sum(jami_maosh + jarima) from salary_payments
      where cycle_id = cycle.id and paid_for < paid.day and paid_for = any (middles) and not is_deleted
    ), cycle.base_salary) loop
      next_cycle := cycle_after(person, cycle.cycle_start);
      exit when coalesce(next_cycle.base_salary, 0) = 0; -- there is none yet, or he was away
      cycle := next_cycle;
    end loop;
    update salary_payments
    set cycle_id = cycle.id, oy = extract(month from cycle.cycle_start), yil = extract(year from cycle.cycle_start)
    where id = any (paid.ids);
    day_before := paid.day;
    cycle_before := cycle.cycle_start;
  end loop;
end $$;

-- Another hire day makes other cycles. Salaries, marks and payments have days of their own, by which they find their cycle: so the right
-- hire day brings back what a slip of the pen has moved. Who left and was hired anew keeps the cycles of his first time. What was paid in full
-- before the hire day stays where it is, or it would count as the first wages after it. `before` is the hire day that gives way.
create function app.rebuild_cycles(person profiles, before date) returns void language plpgsql set search_path = public, app as $$
declare
  first_time profiles := person;
  absence absences;
  last_day date := greatest(
    '-infinity',
    (select max(left_on) from absences where user_id = person.user_id and left_on < back_on and left_on < hire_day(person)),
    case when person.archived_at < person.hired_at then (person.archived_at at time zone 'Asia/Tashkent')::date end
  );
  replaced uuid[];
begin
  -- A mistyped hire day before he left has replaced the cycles of his first time. They come back before he is hired anew.
  select * into absence from absences where user_id = person.user_id and left_on = last_day order by back_on desc limit 1;
  if absence.hired_on is distinct from before and coalesce(before, '-infinity') <= absence.left_on then
    first_time.hired_at := absence.hired_on;
    perform rebuild_cycles(first_time, before);
  end if;
  replaced := array(
    select id from salary_cycles c
    where user_id = person.user_id and not is_deleted and cycle_start > last_day
      and (cycle_end < hire_day(person) and is_settled(c) and not exists (
        -- Paid when most of the first cycle after the hire day was over, it was that one's.
        select from salary_payments where cycle_id = c.id and not is_deleted and payment_date >= hire_day(person) + 15
      )) is not true
  );
  perform cut_cycle(person.user_id, last_day, least(hire_day(person), absence.back_on));
  update salary_cycles set is_deleted = true where id = any (replaced);
  perform add_cycles(person);
  perform mark_cycles_again(person.user_id);
  update salary_payments s set cycle_id = c.id, oy = extract(month from c.cycle_start), yil = extract(year from c.cycle_start)
  from salary_cycles c
  where s.user_id = person.user_id and not s.is_deleted and c.id = (cycle_on(s.user_id, s.paid_for)).id
    and not exists (select from salary_cycles where id = s.cycle_id and cycle_start <= last_day and not is_deleted);
  perform spread_wages(person.user_id, last_day);
end $$;

-- The cycle in which somebody left ends on that day, and its salary is lowered to the days until then.
create function app.cut_cycle(person uuid, left_on date, back_on date) returns void language plpgsql set search_path = public, app as $$
declare
  cut uuid;
begin
  select id into cut from salary_cycles
  where user_id = person and not is_deleted and cycle_start <= left_on and cycle_end > left_on;
  -- Its wages stay in it. Wages and marks for the days since he is back lie there only because of a wrong hire day, and do not settle it.
  update salary_payments s set paid_for = middle(cycle_start, left_on)
  from salary_cycles c
  where c.id = cut and s.cycle_id = cut and paid_for between cycle_start and cycle_end
    and least(paid_for, payment_date) < back_on;
  update salary_payments set cycle_id = null where cycle_id = cut and paid_for > left_on;
  update salary_cycles set marked_paid = false, marked_by = null, marked_at = null, note = null
  where id = cut and not exists (select from wage_marks where user_id = person and days @> left_on);
  update salary_cycles c
  set cycle_end = left_on, base_salary = case when is_settled(c) then base_salary
    else round(coalesce(salary_on(user_id, left_on), base_salary) * (left_on - cycle_start + 1) / (cycle_end - cycle_start + 1)) end
  where id = cut;
end $$;

-- A new cycle is marked as paid when most of its days were.
create function app.mark_cycles_again(person uuid) returns void language plpgsql set search_path = public, app as $$
begin
  update salary_cycles c set marked_paid = true, marked_by = m.by, marked_at = m.at, note = m.note
  from (
    select id, (array_agg(marked_by order by days desc))[1] as by, (array_agg(marked_at order by days desc))[1] as at,
      (array_agg(note order by days desc))[1] as note
    from (
      select n.id, n.cycle_end - n.cycle_start + 1 as length, m.marked_by, m.marked_at, m.note, (
        select sum(upper(part) - lower(part)) from unnest(m.days * days_of(n)) part
      ) as days
      from salary_cycles n join wage_marks m on m.user_id = n.user_id and m.days && days_of(n)
      where n.user_id = person and not n.is_deleted and not n.marked_paid
    ) shared
    group by id, length having sum(days) * 2 > length
  ) m
  where c.id = m.id;
end $$;

-- Nothing is missing any more, whatever the salary is now. What was paid under the right salary does not settle a mistyped lower one.
create function app.is_settled(cycle salary_cycles) returns boolean language plpgsql stable set search_path = public, app as $$
begin
  return cycle.base_salary > 0 and (cycle.marked_paid or (
    select covers_wage(sum(jami_maosh + jarima), greatest(cycle.base_salary, (
      array_agg(baza_maosh order by created_at desc) filter (where paid_for between cycle.cycle_start and cycle.cycle_end)
    )[1]))
    from salary_payments where cycle_id = cycle.id and not is_deleted
  ));
end $$;

-- The first one holds for all time before, too, should an earlier hire day bring it in.
create function app.add_salary(person uuid, start date, salary numeric) returns void language sql set search_path = public, app as $$
  insert into salaries select person, case when exists (select from salaries where user_id = person) then start else '-infinity' end, salary
$$;

-- A salary counts from the running cycle on, unless that one is paid already.
create function app.take_salary(person profiles) returns void language plpgsql set search_path = public, app as $$
declare
  salary numeric := greatest(person.baza_maosh, 0);
  first_day date;
  start date;
begin
  if salary = (select amount from salaries where user_id = person.user_id order by since desc limit 1) then
    return;
  end if;
  select min(cycle_start), coalesce(min(cycle_start) filter (where cycle_end >= app_today() and not is_settled(c)), max(cycle_end) + 1)
  into first_day, start from salary_cycles c where user_id = person.user_id and not is_deleted;
  delete from salaries
  where user_id = person.user_id and (since >= start or amount = 0 and (person.hired_at is null or start = first_day)); -- not entered yet
  perform add_salary(person.user_id, start, salary);
  update salary_cycles set base_salary = salary where user_id = person.user_id and not is_deleted and cycle_start >= start;
end $$;

-- The salary was mistyped, and the director says so: it holds for the periods, too, that ended under it and are not paid.
create function app.correct_salary(person profiles) returns void language plpgsql set search_path = public, app as $$
declare
  salary numeric := greatest(person.baza_maosh, 0);
  first_day date;
  start date;
begin
  select min(cycle_start), min(cycle_start) filter (where not is_settled(c)) into first_day, start from salary_cycles c
  where user_id = person.user_id and not is_deleted and cycle_start >= coalesce(hire_day(person), cycle_start);
  delete from salaries where user_id = person.user_id and (since >= start or start = first_day);
  perform add_salary(person.user_id, start, salary);
  update salary_cycles c set base_salary = salary
  where user_id = person.user_id and not is_deleted and cycle_start >= start and not is_settled(c) and not is_away(c, hire_day(person));
end $$;

-- The account form sends salary and hire day every time; only another day rebuilds.
create function app.keep_cycles() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  -- A slip of the pen like the year 0206 would make thousands of cycles.
  if hire_day(new) < '1990-01-01' then
    raise exception 'Kelgan kun yilini tekshiring';
  end if;
  -- Cycles that nobody has looked at yet ended under the old hire day.
  if tg_op = 'UPDATE' and old.user_id = new.user_id and is_staff(old) then
    perform add_cycles(old);
  end if;
  if tg_op = 'UPDATE' and hire_day(new) is distinct from hire_day(old) then
    if old.hired_at is null then
      delete from salaries where user_id = new.user_id and amount = 0; -- months without a salary tell nothing
    end if;
    perform rebuild_cycles(new, hire_day(old));
    update salary_cycles c set base_salary = greatest(new.baza_maosh, 0)
    where user_id = new.user_id and not is_deleted and cycle_end >= app_today() and not is_settled(c);
  else
    perform add_cycles(new);
  end if;
  perform take_salary(new);
  return null;
end $$;
create trigger keep_cycles after insert or update of baza_maosh, hired_at, status, role, user_id on profiles for each row
  when (app.is_staff(new)) execute function app.keep_cycles();
-- Before change 073 a new hire day did not reach the cycles of who was switched off: they still follow the former one.
select app.rebuild_cycles(p, former) from profiles p cross join lateral (
  select case kind when 'cycle30' then cycle_start - 30 * (cycle_no - 1) end as former from salary_cycles
  where user_id = p.user_id and not is_deleted order by cycle_start desc limit 1
) last_cycle
where status = 'disabled' and app.is_staff(p) and former is distinct from app.hire_day(p);

create function ensure_salary_cycles() returns void language plpgsql security definer set search_path = public, app as $$
begin
  perform add_missing_cycles(my_pharmacy(), auth.uid());
end $$;

-- Says that cycles were paid outside the books: no money moves. Whose they are hears of it: only he knows whether he has really got the money.
create function mark_cycles_paid(_ids uuid[], _paid boolean, _note text) returns void
language plpgsql security definer set search_path = public, app as $$
begin
  perform check_right(is_director() or my_role() = 'menejer' and not exists (
    select from salary_cycles where id = any (_ids) and (user_id in (select my_team())) is not true -- a person without an account is a null
  ));
  perform take_turn();
  -- Another hire day may have replaced what the caller still sees.
  if exists (
    select from unnest(_ids) marked
    where not exists (select from salary_cycles where id = marked and pharmacy_id = my_pharmacy() and not is_deleted)
  ) then
    raise exception 'Yozuv topilmadi';
  end if;
  update wage_marks m set days = m.days - told.days
  from (select user_id, range_agg(days_of(c)) as days from salary_cycles c where id = any (_ids) group by user_id) told
  where m.user_id = told.user_id and m.days && told.days;
  delete from wage_marks where isempty(days);
  if _paid then
    insert into wage_marks
    select user_id, range_agg(days_of(c)), auth.uid(), app_now(), nullif(btrim(_note), '') from salary_cycles c
    where id = any (_ids) group by user_id;
  end if;
  update salary_cycles set
    marked_paid = _paid, marked_by = case when _paid then auth.uid() end, marked_at = case when _paid then app_now() end,
    note = case when _paid then nullif(btrim(_note), '') end
  where id = any (_ids);
  perform notify(
    user_id, 'salary', case when _paid then 'Oylik to''langan deb belgilandi' else 'Oylikdan "to''langan" belgisi olindi' end,
    format(
      '%s ta davr (%s – %s). Kim: %s', count(*), to_char(min(cycle_start), 'DD.MM.YYYY'), to_char(max(cycle_end), 'DD.MM.YYYY'), name_of(auth.uid())
    ), '/my-salary'
  )
  from salary_cycles where id = any (_ids) group by user_id;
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

-- The days on which somebody came to work in a cycle.
create function app.worked_days(cycle salary_cycles) returns jsonb language plpgsql stable set search_path = public, app as $$
begin
  return coalesce((
    select jsonb_agg(distinct (keldim_vaqt at time zone 'Asia/Tashkent')::date) from attendance
    where user_id = cycle.user_id and keldim_vaqt >= cycle.cycle_start::timestamp at time zone 'Asia/Tashkent'
      and keldim_vaqt < (cycle.cycle_end + 1)::timestamp at time zone 'Asia/Tashkent'
  ), '[]');
end $$;

-- The board has all cycles. Who asks for it `_brief` reads the days of those that are paid and began more than a year ago (`is_old`) from
-- `cycle_days`; older applications don't ask, and would take what is left out for no day of work.
create function salary_board(_branch uuid, _brief boolean default false) returns json language plpgsql security definer set search_path = public, app as $$
declare
  team uuid[];
begin
  perform check_right(my_role() in ('direktor', 'menejer'));
  perform add_missing_cycles(my_pharmacy());
  team := array(
    select user_id from profiles p
    where pharmacy_id = my_pharmacy() and is_on_payroll(p)
      and (branch_id = (select managed_branch()) or (select is_director()) and (_branch is null or branch_id = _branch))
  );
  return json_build_object(
    'today', app_today(),
    'employees', (
      select coalesce(json_agg(json_build_object(
        'user_id', p.user_id, 'ism', p.ism, 'branch_id', p.branch_id, 'branch_nom', b.nom, 'baza', p.baza_maosh, 'hired_at', hire_day(p),
        'account_since', (p.created_at at time zone 'Asia/Tashkent')::date,
        'first_att', (select (min(keldim_vaqt) at time zone 'Asia/Tashkent')::date from attendance where user_id = p.user_id)
      ) order by p.ism, p.id), '[]')
      from profiles p left join branches b on b.id = p.branch_id
      where p.user_id = any (team)
    ),
    'cycles', (
      select coalesce(json_agg(listed order by user_id, start), '[]') from (
        select c.id, c.user_id, c.kind, c.cycle_no, c.cycle_start as start, c.cycle_end as end, c.base_salary as base,
          coalesce(paid.jarima, 0) as jarima, coalesce(paid.gross, 0) as gross, c.marked_paid,
          case when is_old then '[]' else worked_days(c) end as worked_days, is_old, coalesce(by_day.days, '[]') as paid_days,
          coalesce(paid.ushlanma, 0) as ushlanma, coalesce(given.bonus, 0) as bonus,
          (select ism from profiles where user_id = c.marked_by) as marked_by_name, c.marked_at, c.note
        from salary_cycles c
        left join (
          select cycle_id, sum(jami_maosh) as gross, sum(jarima) as jarima, sum(loan_deduction) as ushlanma
          from salary_payments where user_id = any (team) and not is_deleted group by cycle_id
        ) paid on paid.cycle_id = c.id
        left join (
          select cycle_id, jsonb_agg(distinct day order by day) as days
          from salary_payments, unnest(paid_days) day where user_id = any (team) and not is_deleted group by cycle_id
        ) by_day on by_day.cycle_id = c.id
        left join (
          select b.id, sum(amount) as bonus
          from employee_bonuses given join salary_cycles b on b.user_id = given.user_id
            and (given.created_at at time zone 'Asia/Tashkent')::date between b.cycle_start and b.cycle_end
          where given.user_id = any (team) and not b.is_deleted group by b.id
        ) given on given.id = c.id
        cross join lateral (
          select _brief and c.cycle_start < app_today() - 365
            and c.base_salary > 0 and (c.marked_paid or covers_wage(paid.gross + paid.jarima, c.base_salary)) as is_old
        ) age
        where c.user_id = any (team) and not c.is_deleted
      ) listed
    ),
    'loans', (
      select coalesce(json_agg(json_build_object('user_id', user_id, 'loan_id', id, 'qoldiq', qoldiq) order by created_at, id), '[]')
      from employee_loans where user_id = any (team) and not is_deleted and qoldiq > 0
    )
  );
end $$;

create function cycle_days(_ids uuid[]) returns table (id uuid, worked_days jsonb)
language sql stable security definer set search_path = public, app as $$
  select c.id, worked_days(c) from salary_cycles c
  where c.id = any (_ids) and c.pharmacy_id = my_pharmacy()
    and (is_director() or c.user_id in (select user_id from profiles where branch_id = managed_branch()))
$$;

grant execute on function ensure_salary_cycles, mark_cycles_paid, set_employee_hired_at, salary_board, cycle_days to authenticated;
