create policy read on leave_requests for select using (
  (select is_director()) or user_id = (select auth.uid())
    or user_id in (select my_team())
);
create policy read_own on sorovlar for select using (user_id = (select auth.uid()));
create policy read on requests for select using (
  (select is_director()) or user_id = (select auth.uid()) or branch_id = (select managed_branch())
);
create policy read on employment_contracts for select using ((select is_director()) or employee_user_id = (select auth.uid()));
