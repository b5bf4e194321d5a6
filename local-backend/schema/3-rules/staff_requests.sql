create policy read on leave_requests for select using (
  (select is_director()) or user_id = (select auth.uid())
    or user_id in (select my_team())
);
create policy read_own on sorovlar for select using (user_id = (select auth.uid()));
create policy read on requests for select using (
  (select is_director()) or user_id = (select auth.uid()) or branch_id = (select managed_branch())
);
create policy read on employment_contracts for select using ((select is_director()) or employee_user_id = (select auth.uid()));

-- Bucket contracts: <account id>/<contract id>_<ms>.pdf, and the company stamp, which stands on everybody's receipts ------------

create policy contracts_read on storage.objects for select using (
  bucket = 'contracts' and (
    split_part(path, '/', 1) = (select auth.uid())::text or path = (select value ->> 'path' from app_settings where key = 'company_stamp')
  )
);
create policy contracts_of_director on storage.objects using (bucket = 'contracts' and (select is_director()));
