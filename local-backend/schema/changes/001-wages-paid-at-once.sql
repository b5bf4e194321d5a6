-- What the payer saw as paid of the cycle; null from an application that does not tell it.
alter table salary_payments add column paid_before numeric, add check (least(bonus, jarima) >= 0);
