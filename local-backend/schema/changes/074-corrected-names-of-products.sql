-- A payment did not follow the corrected name of its product, and was made again. Where one name begins the other and the bonus is the same,
-- it was for the same product, if that was assigned before and corrected afterwards: a new one may follow one that was paid and deleted.
update doctor_bonus_payments p set izoh = product_name || substr(izoh, 1 + length(paid[1]))
from (select id, regexp_match(izoh, '^(.+?) × (\d+) \([^()]+/dona\)') as paid from doctor_bonus_payments) notes, doctor_products d
where notes.id = p.id and d.doctor_id = p.doctor_id and amount = bonus_per_unit * paid[2]::numeric
  and (starts_with(lower(paid[1]), lower(product_name)) or starts_with(lower(product_name), lower(paid[1])))
  and d.transaction_date <= p.created_at::date and d.updated_at > p.created_at
  and not exists (select from doctor_products where doctor_id = p.doctor_id and lower(product_name) = lower(paid[1]));
