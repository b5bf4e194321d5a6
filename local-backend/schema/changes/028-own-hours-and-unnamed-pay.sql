-- Accounts began with these hours whatever their branch had, so nobody has chosen them where it opens later.
update profiles p set work_start_time = b.work_start, work_end_time = case
  when work_end_time <> '18:00' then work_end_time when b.work_end > b.work_start then b.work_end else '23:59' end
from branches b
where b.id = branch_id and work_start_time = '09:00' and b.work_start > '09:00' and (work_end_time = '18:00' or work_end_time > b.work_start);

-- What somebody earns or owes stands in his own records.
update cash_ledger set note = null
where category like 'employee\_%' or category = 'expense' and ref_id in (select id from expenses where trim(turi) in ('Oylik', 'Xodim oyligi', 'Maosh', 'salary', 'Bonus'));
