create policy read_own on user_permissions for select using ((select is_director()) or user_id = (select auth.uid()));
create policy read_by_director on permission_audit_log for select using ((select is_director()));
