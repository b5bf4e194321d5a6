-- A day in the middle of the cycle for which somebody was paid. By it the payment finds its cycle again when another hire day makes others.
alter table salary_payments add column paid_for date;
update salary_payments s
set paid_for = coalesce((select cycle_start + (cycle_end - cycle_start) / 2 from salary_cycles where id = s.cycle_id), payment_date);
