create policy read on doctors for select using ((select is_director()) or branch_id = (select managed_branch()));
-- Also the products of other branches' doctors: their names are suggested when a product is entered.
create policy read on doctor_products for select using ((select my_role()) in ('direktor', 'menejer'));
create policy read on doctor_bonus_commitments for select using ((select is_director()) or branch_id = (select managed_branch()));
create policy read on doctor_bonus_payments for select using ((select is_director()) or branch_id = (select managed_branch()));
insert into app.audited_tables (table_name, deletable, editable) values
  ('doctor_bonus_payments', true, '{}'), ('doctor_bonus_commitments', false, '{amount,transaction_date,izoh}');

-- A deleted payment takes its expense along, and so its money comes back into the second cash.
create function app.delete_payment_expense() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  update expenses set is_deleted = true where id = new.expense_id;
  return null;
end $$;
create trigger delete_expense after update on doctor_bonus_payments for each row
  when (new.is_deleted and not old.is_deleted) execute function app.delete_payment_expense();

create policy read on doctor_sales for select using ((select is_director()) or branch_id = (select managed_branch()));

-- Staff see the campaigns of every branch: they may have sold in another one before.
create policy read on motivation_campaigns for select using (true);

create function app.follow_campaign_archive() returns trigger language plpgsql as $$
begin
  new.status := case when new.archived_at is not null then 'archived' when new.remaining_quantity > 0 then 'active' else 'sold_out' end;
  return new;
end $$;
create trigger follow_archive before update on motivation_campaigns for each row
  when (old.archived_at is distinct from new.archived_at) execute function app.follow_campaign_archive();

create policy read on motivation_serials for select using (true);
create policy read on motivation_serial_events for select using (true);
create policy read on motivation_sales for select using (true);
create policy read on motivation_returns for select using (true);
create policy read on motivation_fraud_attempts for select using ((select my_role()) in ('direktor', 'menejer'));
create policy read on motivation_payouts for select using (
  (select my_role()) in ('direktor', 'menejer') or employee_id = (select auth.uid())
);
create policy read on srog_campaigns for select using (true);
create policy read on srog_sales for select using (true);
create policy read on campaign_transfers for select using ((select my_role()) in ('direktor', 'menejer'));
