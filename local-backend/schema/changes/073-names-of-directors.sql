-- Papers bear the name of a director whose name was corrected since, or who has left.
update pharmacies f set director_name = d.ism
from (
  select distinct on (pharmacy_id) pharmacy_id, ism from profiles
  where role = 'direktor' and status in ('approved', 'blocked') and archived_at is null
  order by pharmacy_id, created_at, id
) d
where d.pharmacy_id = f.id and not exists (
  select from profiles where pharmacy_id = f.id and role = 'direktor' and archived_at is null and ism = director_name
);
