-- What somebody earns from a day on, the first salary from ever, and the days that somebody said were paid outside the books. By them
-- salaries and marks find their cycles again when another hire day makes others.
create table app.salaries (
  user_id uuid,
  since date,
  amount numeric not null,
  primary key (user_id, since)
);
create table app.wage_marks (
  user_id uuid not null,
  days datemultirange not null,
  marked_by uuid,
  marked_at timestamptz,
  note text
);
create index on app.wage_marks (user_id);

insert into app.wage_marks
select user_id, range_agg(daterange(cycle_start, cycle_end, '[]')), marked_by, marked_at, note from salary_cycles
where marked_paid and not is_deleted group by user_id, marked_by, marked_at, note;

insert into app.salaries
select user_id, case when before is null then '-infinity' else since end, amount from (
  select user_id, since, amount, lag(amount) over (partition by user_id order by since) as before from (
    select user_id, cycle_start as since, base_salary as amount from salary_cycles c
    where not is_deleted and cycle_end - cycle_start >= 27 -- shorter ones have a part of the salary
      and (kind = 'cycle30' or base_salary > 0)
      and not exists (select from app.absences a where a.user_id = c.user_id and left_on < cycle_start and back_on > cycle_end)
    union all
    select user_id, max(cycle_end) + 1, greatest(baza_maosh, 0) from salary_cycles join profiles using (user_id)
    where not is_deleted group by user_id, baza_maosh -- a raise after the running cycle was paid
  ) told
) changed
where amount is distinct from before;
