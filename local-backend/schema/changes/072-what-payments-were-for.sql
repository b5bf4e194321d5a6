-- A payment that is entered anew is known by what it was for, and not by its day alone.
update cash_ledger l set sent_for = concat_ws(' ', l.sent_for, purpose)
from (
  select id, concat_ws(' ', turi, coalesce(
    (select user_id from salary_payments where id = e.client_event_id), (select user_id from employee_bonuses b where b.client_event_id = e.client_event_id)
  )) from expenses e
  union all select id, supplier_id::text from supplier_transactions
  union all select id, user_id::text from employee_loans
) sent (id, purpose)
where l.ref_id = sent.id and length(l.sent_for) = 10;
update cash_ledger l set sent_for = p.user_id from employee_debt_payments p where p.id = l.ref_id and sent_for is not null;
