-- Credit whose sum was corrected stands in the sale of the mistake's day already. What no later sale holds yet goes there.
update cash_ledger l set sana = mistake.sana
from cash_ledger mistake
where l.category = 'client_debt_issued' and l.reversed_at is null and l.reversal_of_id is null
  and (mistake.branch_id, mistake.category, mistake.known_since, mistake.sent_for) = (l.branch_id, l.category, l.known_since, l.sent_for)
  and mistake.ref_id <> l.ref_id and mistake.sana < l.sana
  and l.sana > (select max(sana) from sales where branch_id = l.branch_id and not is_deleted);
