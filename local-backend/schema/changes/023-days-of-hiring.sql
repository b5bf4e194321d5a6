-- The hire day of the time that ended when somebody left; null when he was paid by months.
alter table app.absences add column hired_on date;
update app.absences a set hired_on = (
  select cycle_start - 30 * (cycle_no - 1) from salary_cycles c
  where c.user_id = a.user_id and kind = 'cycle30' and cycle_start <= left_on and not is_deleted order by cycle_start desc limit 1
);
