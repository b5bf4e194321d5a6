-- What old-period closes found to be gone: they leave the balances as they are. `till` is what lies there.
alter table cash_ledger_balances
  add column closed_balance numeric not null default 0,
  add column closed_surplus numeric not null default 0,
  add column till numeric not null generated always as (current_balance - closed_balance) stored;
update cash_ledger_balances b
set closed_balance = closed.total, closed_surplus = closed.surplus
from (
  select branch_id, sum(amount) as total, coalesce(sum(amount) filter (where payment_type = 'ortiqcha_summa'), 0) as surplus
  from cash_collections
  where is_legacy_close and not is_deleted and payment_type in ('uyga_pul', 'ortiqcha_summa')
  group by branch_id
) closed
where b.branch_id = closed.branch_id;
