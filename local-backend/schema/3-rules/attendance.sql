create policy read on attendance for select using (
  (select is_director()) or user_id = (select auth.uid()) or branch_id = (select managed_branch())
);
create policy read on attendance_location_logs for select using (
  (select is_director()) or user_id = (select auth.uid())
    or user_id in (select my_team())
);
create policy read on attendance_signal_gaps for select using (
  (select is_director()) or user_id = (select auth.uid())
    or user_id in (select my_team())
);
create policy read on attendance_gps_consents for select using (user_id = (select auth.uid()));
