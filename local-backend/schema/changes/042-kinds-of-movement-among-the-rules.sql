-- `cash_ledger_kinds_check` among the rules takes its place: two colleagues who each add a kind no longer replace each other's list.
alter table cash_ledger drop constraint cash_ledger_category_check;
