-- Everybody of a branch reads its ledger: it names nobody who has lent himself money.
update cash_ledger set created_by = null
where category = 'employee_loan_issued' and (ref_id, created_by) in (select id, user_id from employee_loans);
