create policy read on client_debts for select using (
  (select is_director()) or branch_id = (select my_branch()) or employee_id = (select auth.uid())
);
create policy read_with_debt on client_debt_payments for select using (
  paid_by = (select auth.uid()) or debt_id in (select id from client_debts)
);
create policy read_with_debt on client_debt_events for select using (debt_id in (select id from client_debts));
create policy read on client_credit_limits for select using ((select is_director()) or branch_id = (select my_branch()));

create policy read_with_debt on notification_outbox for select using (
  related_type like 'client_debt%' and related_id in (select id from client_debts)
);
