-- What was signed for of a day, and how much less its sale shows since: only the rest (`amount`) can have been handed over. What a day has
-- open may still go without touching it.
alter table cash_collection_days add column signed numeric, add column missing numeric not null default 0;
update cash_collection_days d set signed = d.amount, missing = -greatest(m.brought - m.handed, 0)
from cash_collections c left join app.money_days m using (branch_id, payment_type)
where c.id = d.collection_id and m.sana = d.sana;
update cash_collection_days set signed = amount where signed is null;
alter table cash_collection_days drop column amount;
alter table cash_collection_days
  alter column signed set not null,
  add column amount numeric not null generated always as (greatest(least(signed, signed - missing), 0)) stored;

-- By how much a debtor's own entries have lowered his shortage: he owes that until the director decides.
alter table app.decided_shortages add column kept numeric not null default 0;

-- What fills a shortage out of the reserve has the id of its resolution there.
update branch_asset_logs l set id = fill.id
from (
  select id, branch_id, sana, amount, row_number() over (partition by branch_id, sana, amount order by created_at, id) as number
  from kamomad_actions where status = 'approved' and source in ('direktor', 'filial')
) fill join (
  select id, branch_id, sana, amount, row_number() over (partition by branch_id, sana, amount order by created_at, id) as number
  from branch_asset_logs where type = 'adjust' and note = 'Kamomad to''ldirildi' and not is_deleted
) taken using (branch_id, sana, amount, number)
where l.id = taken.id;
