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
