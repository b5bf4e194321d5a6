-- What customers have brought back since a branch last counted its goods lies in its reserve, too. What is older is part of the count.
alter table customer_returns add column reserve_row uuid not null default gen_random_uuid();

with counts as (
  select distinct on (branch_id) l.* from branch_asset_logs l join branch_assets using (branch_id)
  where (is_count or type = 'init') and not is_deleted and initial_amount > 0 order by branch_id, sana desc, created_at desc, id desc
), entries as (
  select id, branch_id, sana, created_at, delta from branch_asset_logs
  where not is_deleted and coalesce(transfer_status, 'approved') = 'approved'
  union all select reserve_row, branch_id, coalesce(sent_day, sana), created_at, summa from customer_returns where not is_deleted
), balances as (
  select e.*, c.balance_after + sum(e.delta) over (partition by branch_id order by e.sana, e.created_at, e.id) as balance
  from entries e join counts c using (branch_id) where (e.sana, e.created_at, e.id) > (c.sana, c.created_at, c.id)
), returned as (
  insert into branch_asset_logs (
    id, pharmacy_id, branch_id, type, amount, delta, balance_before, balance_after, sana, note, created_by, created_at
  )
  select b.id, pharmacy_id, r.branch_id, 'adjust', summa, summa, balance - summa, balance,
    b.sana, 'Qaytarib olingan tovar (avto)', created_by, r.created_at
  from balances b join customer_returns r on reserve_row = b.id
), moved as (
  update branch_asset_logs l set balance_before = balance_before + balance - balance_after, balance_after = balance
  from balances b where b.id = l.id and balance_after <> balance
)
update branch_assets a set current_balance = balance
from (select distinct on (branch_id) * from balances order by branch_id, sana desc, created_at desc, id desc) newest
where newest.branch_id = a.branch_id;
