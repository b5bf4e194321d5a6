-- Credit whose sum was corrected stands in the sale of its first day already. What no later sale holds yet goes there.
update cash_ledger l set sana = (
  select min(sana) from cash_ledger where (branch_id, category, known_since, sent_for) = (l.branch_id, l.category, l.known_since, l.sent_for)
)
where category = 'client_debt_issued' and reversed_at is null and reversal_of_id is null
  and sana > (select max(sana) from sales where branch_id = l.branch_id and not is_deleted);
