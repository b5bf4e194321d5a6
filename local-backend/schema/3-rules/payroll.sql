create policy read on salary_cycles for select using (
  (select is_director()) or user_id = (select auth.uid())
    or user_id in (select my_team())
);
create policy read on salary_payments for select using (
  (select is_director()) or user_id = (select auth.uid()) or branch_id = (select managed_branch())
);
create policy read on employee_bonuses for select using (
  (select is_director()) or user_id = (select auth.uid()) or branch_id = (select managed_branch())
);
create policy read on employee_loans for select using (
  (select is_director()) or user_id = (select auth.uid()) or branch_id = (select managed_branch())
);
create policy read_with_loan on employee_debt_payments for select using (loan_id in (select id from employee_loans));
