-- Everybody of a branch reads its ledger: who got wages, a bonus or a loan stands in their own records.
update cash_ledger l set note = null
where category = 'employee_loan_issued'
  or category = 'expense' and ref_id in (select id from expenses where turi in ('Xodim oyligi', 'Bonus', 'Oylik'));
