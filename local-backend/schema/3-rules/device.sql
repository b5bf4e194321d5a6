create policy read_own on device_tokens for select using (user_id = (select auth.uid()));
create policy read on printer_devices for select using (
  (select is_director()) or user_id = (select auth.uid()) or branch_id = (select managed_branch())
);
create policy read on telegram_backups for select using ((select is_director()));
create policy read on module_guides for select using (true);
