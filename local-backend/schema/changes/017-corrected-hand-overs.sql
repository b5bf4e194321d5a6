-- What was signed for of a day, and how much less the day has brought since then: only the rest (`amount`) can have been handed over. What
-- still lies there of the day may go without touching it.
alter table cash_collection_days add column signed numeric, add column missing numeric not null default 0;
update cash_collection_days set signed = amount;
update cash_collection_days d set missing = -least(room, lies_there - room_of_newer)
from cash_collections c join (
  select branch_id, payment_type, sana, room, sum(brought - paid - handed) over all_days as lies_there,
    sum(room) over (all_days order by sana desc) - room as room_of_newer
  from app.money_days cross join lateral (select greatest(brought - handed, 0) as room) its_room
  window all_days as (partition by branch_id, payment_type)
) laid using (branch_id, payment_type)
where c.id = d.collection_id and laid.sana = d.sana and room > 0 and lies_there > room_of_newer;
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
