-- doctors ----------------------------------------------------------------------------------------------------------------

create policy read on doctors for select using ((select is_director()) or branch_id = (select managed_branch()));
create policy insert_own on doctors for insert with check (
  created_by = (select auth.uid()) and ((select is_director()) or branch_id = (select managed_branch()))
);
create policy update_own on doctors for update using ((select is_director()) or branch_id = (select managed_branch()));
grant
  insert (id, ism, telefon, ixtisoslik, izoh, branch_id, created_by),
  update (ism, telefon, ixtisoslik, izoh, branch_id, is_active)
on doctors to authenticated;

-- What was promised to him goes with him to another branch, which pays the rest.
create function app.promises_follow_doctor() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  update doctor_bonus_commitments set branch_id = new.branch_id where doctor_id = new.id and branch_id <> new.branch_id;
  return null;
end $$;
create trigger "5_promises" after update of branch_id on doctors for each row
  when (old.branch_id <> new.branch_id) execute function app.promises_follow_doctor();

-- He may be moving at this moment, while somebody's page still shows him in his old branch: its till pays nothing more, and promises nothing.
create function app.check_doctor_branch() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform from doctors where id = new.doctor_id and branch_id = new.branch_id for share;
  if not found then
    raise exception 'Shifokor boshqa filialga o''tgan. Qayta urinib ko''ring';
  end if;
  return new;
end $$;
create trigger "0_branch" before insert on doctor_bonus_commitments for each row execute function app.check_doctor_branch();
create trigger "0_branch" before insert on doctor_bonus_payments for each row execute function app.check_doctor_branch();

-- doctor_products: what a doctor earns a bonus for -------------------------------------------------------------------------

-- Also the products of other branches' doctors: their names are suggested when a product is entered.
create policy read on doctor_products for select using ((select my_role()) in ('direktor', 'menejer'));
create policy insert_own on doctor_products for insert with check (doctor_id in (select id from doctors)); -- whom the caller sees
create policy update_own on doctor_products for update using (doctor_id in (select id from doctors));
create policy delete_own on doctor_products for delete using (doctor_id in (select id from doctors));
grant
  insert (id, doctor_id, product_id, product_name, bonus_per_unit, target_quantity, is_active, transaction_date),
  update (doctor_id, product_id, product_name, bonus_per_unit, target_quantity, is_active, transaction_date),
  delete
on doctor_products to authenticated;

create function app.note_product_change() returns trigger language plpgsql set search_path = public, app as $$
begin
  new.updated_at := app_now();
  return new;
end $$;
create trigger note_change before update on doctor_products for each row execute function app.note_product_change();

-- Names are the same whatever their letters' case and apostrophes.
create function app.product_key(name text) returns text language sql immutable as $$
  select lower(btrim(without_signs(name)))
$$;

-- A doctor has a product once. Two people may be adding it at the same time, so the doctor is locked.
-- Where it stands twice from before, its bonus can still be corrected.
create function app.keep_product_once() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if tg_op = 'UPDATE' and (new.doctor_id, new.product_name) = (old.doctor_id, old.product_name) then
    return new;
  end if;
  perform from doctors where id = new.doctor_id for update;
  if exists (
    select from doctor_products where doctor_id = new.doctor_id and id <> new.id and product_key(product_name) = product_key(new.product_name)
  ) then
    raise exception 'Allaqachon mavjud: %', btrim(new.product_name);
  end if;
  return new;
end $$;
create trigger "1_once" before insert or update of doctor_id, product_name on doctor_products for each row
  execute function app.keep_product_once();

-- A payment belongs to the product that its note names: "Paratsetamol × 3 (12 000 so'm/dona)".
create function app.paid_product(note text, out name text, out units numeric) language sql immutable as $$
  select paid[1], paid[2]::numeric from regexp_match(note, '^(.+?) × (\d+) \([^()]+/dona\)') paid
$$;
grant execute on function app.paid_product to authenticated;

-- What was paid stays paid under a corrected name, also as an extra bonus whose note begins with it.
create function app.payments_follow_name() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  update doctor_bonus_payments set izoh = new.product_name || substr(izoh, 1 + length(coalesce((paid_product(izoh)).name, old.product_name)))
  where doctor_id = new.doctor_id and case
    when paid_product(izoh) is not null then product_key((paid_product(izoh)).name) = product_key(old.product_name)
    else starts_with(lower(izoh), lower(old.product_name)) and not exists ( -- a bonus for Linex Forte is none for Linex
      select from doctor_products
      where doctor_id = new.doctor_id and length(product_name) > length(old.product_name) and starts_with(product_key(izoh), product_key(product_name))
    )
  end;
  return null;
end $$;
create trigger "5_payments" after update of product_name on doctor_products for each row
  when (old.product_name <> new.product_name) execute function app.payments_follow_name();

-- doctor_bonus_commitments: bonuses that are promised and paid later, in parts ------------------------------------------------

-- Who sees a doctor sees all that he was promised and paid, also by the branch from which he came: nobody shall pay it again.
create policy read on doctor_bonus_commitments for select using (
  (select is_director()) or branch_id = (select managed_branch()) or doctor_id in (select id from doctors)
);
create policy insert_own on doctor_bonus_commitments for insert with check (
  created_by = (select auth.uid()) and ((select is_director()) or branch_id = (select managed_branch()))
    and doctor_id in (select id from doctors)
);
create policy update_own on doctor_bonus_commitments for update using ((select is_director()) or branch_id = (select managed_branch()));
grant
  insert (id, doctor_id, branch_id, amount, transaction_date, izoh, status, created_by),
  update (status)
on doctor_bonus_commitments to authenticated;

create function audit_soft_delete_commitment(_commitment_id uuid, _reason text) returns void
language plpgsql security definer set search_path = public, app as $$
declare
  old_row jsonb := audited_row('doctor_bonus_commitments', _commitment_id::text, _reason);
begin
  if exists (select from doctor_bonus_payments where commitment_id = _commitment_id and not is_deleted) then
    raise exception 'Avval to''lovlarni o''chiring';
  end if;
  update doctor_bonus_commitments set is_deleted = true where id = _commitment_id;
  perform write_audit('SOFT_DELETE', 'doctor_bonus_commitments', _commitment_id::text, _reason, old_data => old_row);
  perform tell_author('doctor_bonus_commitments', old_row, null, _reason);
end $$;
grant execute on function audit_soft_delete_commitment to authenticated;

-- Locked by the correction itself, so a payment that is just coming is counted.
create function app.keep_paid_part() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if new.amount < -0.5 + (select sum(amount) from doctor_bonus_payments where commitment_id = new.id and not is_deleted) then
    raise exception 'Summa to''langan qismidan kam bo''la olmaydi';
  end if;
  return new;
end $$;
create trigger "1_paid" before update of amount on doctor_bonus_commitments for each row execute function app.keep_paid_part();

-- doctor_bonus_payments: each has an expense, which moves the money -----------------------------------------------------------

create policy read on doctor_bonus_payments for select using (
  (select is_director()) or branch_id = (select managed_branch()) or doctor_id in (select id from doctors)
);
create policy insert_own on doctor_bonus_payments for insert with check (
  paid_by = (select auth.uid()) and ((select is_director()) or branch_id = (select managed_branch()))
    and doctor_id in (select id from doctors)
);
grant
  insert (id, doctor_id, branch_id, amount, sales_count, type, izoh, commitment_id, expense_id, paid_by, sana, transaction_date)
on doctor_bonus_payments to authenticated;

insert into app.audited_tables (table_name, deletable, editable) values
  ('doctor_bonus_payments', true, '{}'), ('doctor_bonus_commitments', false, '{amount,transaction_date,izoh}');

-- Locked, so that two people cannot both pay the same rest. The payment itself may be here already: then its key refuses the second one.
create function app.check_commitment_payment() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  promised numeric := (
    select amount from doctor_bonus_commitments
    where id = new.commitment_id and (doctor_id, branch_id, pharmacy_id) = (new.doctor_id, new.branch_id, new.pharmacy_id) and not is_deleted
    for update
  );
begin
  if promised is null or new.amount > 0.5 + promised - coalesce((
    select sum(amount) from doctor_bonus_payments where commitment_id = new.commitment_id and id <> new.id and not is_deleted
  ), 0) then
    raise exception 'Summa qoldiqdan oshib ketdi';
  end if;
  return new;
end $$;
create trigger "1_book" before insert on doctor_bonus_payments for each row
  when (new.commitment_id is not null) execute function app.check_commitment_payment();

-- The director may have deleted the expense before its payment came.
create function app.check_payment_expense() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform from expenses where id = new.expense_id and branch_id = new.branch_id and is_doctor_bonus(turi) and not is_deleted for share;
  if not found then
    raise exception 'Xarajat topilmadi';
  end if;
  return new;
end $$;
create trigger "2_expense" before insert on doctor_bonus_payments for each row
  when (new.expense_id is not null) execute function app.check_payment_expense();

-- Somebody's form may still show the name or the bonus that a colleague has just corrected: the units would be paid again, or at a wrong price.
create function app.check_paid_product() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if not exists (
    select from doctor_products, paid_product(new.izoh) paid
    where doctor_id = new.doctor_id and product_key(product_name) = product_key(paid.name) and round(bonus_per_unit * paid.units) = new.amount
  ) then
    raise exception 'Yozuv hozirgina o''zgartirilgan. Oynani yopib, qaytadan oching';
  end if;
  return new;
end $$;
create trigger "1_product" before insert on doctor_bonus_payments for each row
  when (new.type = 'prescription_bonus' and app.paid_product(new.izoh) is not null) execute function app.check_paid_product();

-- Payment and expense are deleted together, whichever the director deletes: the money comes back into the second cash, and the doctor
-- has not got it.
create function app.delete_payment_expense() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  update expenses set is_deleted = true where id = new.expense_id and is_doctor_bonus(turi) and not is_deleted;
  return null;
end $$;
create trigger delete_expense after update on doctor_bonus_payments for each row
  when (new.is_deleted and not old.is_deleted) execute function app.delete_payment_expense();

create function app.delete_expense_payment() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  update doctor_bonus_payments set is_deleted = true where expense_id = new.id and not is_deleted;
  return null;
end $$;
create trigger "5_doctor" after update of is_deleted on expenses for each row
  when (new.is_deleted and not old.is_deleted) execute function app.delete_expense_payment();

-- doctor_sales: what doctors have got, and what is still owed of each promise. The list and the analysis of doctors live on it. ----------

drop view if exists doctor_sales;
create view doctor_sales with (security_invoker) as
  select
    id, pharmacy_id, doctor_id, branch_id, product.name as product_name, coalesce(product.units, 1) as quantity, amount as bonus_amount, sana,
    'paid' as payment_status
  from doctor_bonus_payments, app.paid_product(izoh) product
  where not is_deleted
  union all
  select id, pharmacy_id, doctor_id, branch_id, null, 1, amount - coalesce(paid, 0), transaction_date, 'pending'
  from doctor_bonus_commitments left join (
    select commitment_id as id, sum(amount) as paid from doctor_bonus_payments where commitment_id is not null and not is_deleted group by 1
  ) payments using (id)
  where not is_deleted and amount - coalesce(paid, 0) > 0.5;
