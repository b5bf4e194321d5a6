-- suppliers: the distributors ----------------------------------------------------------------------------------------------

create policy read on suppliers for select using (
  (select is_director()) or coalesce(branch_id, (select managed_branch())) = (select managed_branch())
);
create policy insert_own on suppliers for insert with check ((select is_director()) or branch_id = (select managed_branch()));
create policy update_own on suppliers for update using (
  (select is_director()) or coalesce(branch_id, (select managed_branch())) = (select managed_branch())
);
grant insert (id, nom, telefon, izoh, initial_debt, branch_id, supplier_type), update (nom, telefon, izoh, initial_debt, branch_id)
  on suppliers to authenticated;

-- Only the director gives a distributor to other branches: one that all share stays theirs when a manager corrects its phone.
create function app.keep_supplier_branch() returns trigger language plpgsql as $$
begin
  new.branch_id := old.branch_id;
  return new;
end $$;
create trigger keep_branch before update of branch_id on suppliers for each row
  when (not app.is_director()) execute function app.keep_supplier_branch();

-- supplier_transactions: goods arrivals, payments and returns --------------------------------------------------------------

-- Whoever records a payment reads it back, and a payment from the director's money has no branch. Who enters the day's sale adds up what
-- his branch has paid.
create policy read on supplier_transactions for select using (
  (select is_director()) or branch_id = (select managed_branch()) or branch_id = (select my_branch()) and tur = 'tolov'
    or created_by = (select auth.uid())
    or supplier_id in (select id from suppliers)
);
create policy insert_own on supplier_transactions for insert with check (
  created_by = (select auth.uid())
    and supplier_id in (select id from suppliers) -- whom the caller sees
    and case when tur = 'tolov' then app.may_pay(payment_source, branch_id)
      else (select is_director()) or branch_id = (select managed_branch())
    end
);
comment on column supplier_transactions.tasdiqlash_imzo is 'not told';
grant
  insert (
    id, supplier_id, branch_id, miqdor, sana, tur, sabab, invoice_number, ustama_foiz, payment_source, tasdiqlash_imzo, device_info, created_by,
    client_event_id
  )
on supplier_transactions to authenticated;

insert into app.audited_tables (table_name, deletable, editable, marks_edits) values ('supplier_transactions', true, '{miqdor,sabab}', true);

create function app.supplier_debt(supplier uuid) returns numeric language sql stable set search_path = public, app as $$
  select s.initial_debt + coalesce((
    select sum(case t.tur when 'qarz' then t.miqdor else -t.miqdor end)
    from supplier_transactions t where t.supplier_id = s.id and not t.is_deleted
  ), 0)
  from suppliers s where s.id = supplier
$$;

-- What the branch took in by Click and has neither paid out nor handed over.
create function app.click_money(branch uuid) returns numeric language sql stable set search_path = public, app as $$
  select coalesce((select sum(click) from sales where branch_id = branch and not is_deleted), 0)
    - coalesce((
      select sum(miqdor) from supplier_transactions
      where branch_id = branch and tur = 'tolov' and payment_source = 'click' and not is_deleted
    ), 0)
    - coalesce((select sum(amount) from cash_collections where branch_id = branch and payment_type = 'click' and not is_deleted), 0)
$$;

-- The goods of an arrival as they lie in the branch: at their sale price. Old arrivals have no markup.
create function app.sale_price(arrival supplier_transactions, cost numeric) returns numeric language sql immutable as $$
  select round(cost * (1 + coalesce(arrival.ustama_foiz, 20) / 100))
$$;

-- The phone finds its message by the word in capitals.
create function app.refuse_supplier_entry(reason text, code text default 'P0001') returns void language plpgsql as $$
begin
  raise exception using message = reason, errcode = code;
end $$;

create function app.check_supplier_payment(payment supplier_transactions) returns void language plpgsql set search_path = public, app as $$
declare
  available numeric;
begin
  if payment.payment_source is null or payment.payment_source not in ('branch', 'click', 'director', 'uyga') then
    perform refuse_supplier_entry('INVALID_SOURCE');
  elsif payment.payment_source <> 'director' and payment.branch_id is null then
    perform refuse_supplier_entry('BRANCH_REQUIRED');
  elsif not may_pay(payment.payment_source, payment.branch_id) then
    perform refuse_supplier_entry('PERMISSION_DENIED', '42501');
  elsif payment.payment_source = 'click' then
    perform lock_branch(payment.branch_id);
    available := click_money(payment.branch_id);
    if payment.miqdor > available then
      perform refuse_supplier_entry('INSUFFICIENT_FUNDS: Click qoldig''i yetarli emas, mavjud: ' || trim_scale(available));
    end if;
  end if;
end $$;

-- `more` is what a return adds to those that stand.
create function app.check_supplier_return(supplier suppliers, more numeric) returns void language plpgsql set search_path = public, app as $$
begin
  if supplier.supplier_type is distinct from 'debt_only' and more > supplier_debt(supplier.id) then
    perform refuse_supplier_entry('RETURN_EXCEEDS_DEBT: Summa mavjud qarzdan oshmasligi kerak');
  end if;
end $$;

create function app.book_supplier_entry() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  supplier suppliers;
begin
  -- Locked, so that two returns cannot both find the same debt.
  select * into supplier from suppliers where id = new.supplier_id and pharmacy_id = new.pharmacy_id for update;
  if supplier.archived_at is not null or supplier.is_deleted then
    perform refuse_supplier_entry(format('"%s" arxivga olingan, unga yangi yozuv kiritib bo''lmaydi', supplier.nom));
  end if;
  new.supplier_type_at_time := supplier.supplier_type;
  if new.tur = 'tolov' then
    perform check_supplier_payment(new);
    if new.payment_source <> 'director' then
      new.sent_day := new.sana;
      new.sana := book_day(new.branch_id, new.sana);
    end if;
    if is_director() then -- other money was the mistake
      new.known_since := coalesce((
        select min(known_since) from supplier_transactions
        where (supplier_id, coalesce(sent_day, sana), miqdor) = (new.supplier_id, new.sent_day, new.miqdor) and tur = 'tolov'
          and payment_source <> new.payment_source
        having bool_and(is_deleted)
      ), new.known_since);
    end if;
  elsif new.tur = 'qarz' then
    if new.ustama_foiz not between 0 and 300 then
      perform refuse_supplier_entry('USTAMA_RANGE');
    elsif supplier.supplier_type = 'debt_only' and btrim(coalesce(new.invoice_number, '')) = '' then
      perform refuse_supplier_entry('INVOICE_REQUIRED');
    end if;
  else
    perform check_supplier_return(supplier, new.miqdor);
  end if;
  return new;
end $$;
create trigger "1_book" before insert on supplier_transactions for each row execute function app.book_supplier_entry();

create function app.check_raised_return() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  supplier suppliers;
begin
  select * into supplier from suppliers where id = new.supplier_id for update;
  perform check_supplier_return(supplier, new.miqdor - old.miqdor);
  return new;
end $$;
create trigger "1_check_raise" before update of miqdor on supplier_transactions for each row
  when (new.tur = 'qaytarish' and new.miqdor > old.miqdor and not new.is_deleted) execute function app.check_raised_return();

-- Only payments from the till are money of the second cash. It may go below 0.
create function app.supplier_payment_moves_cash() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if tg_op = 'UPDATE' then
    if (old.miqdor, old.sana, old.is_deleted) = (new.miqdor, new.sana, new.is_deleted) then
      return null;
    end if;
    perform take_back_cash(new.id, 'supplier_payment');
  end if;
  if not new.is_deleted then
    perform post_cash(
      new.branch_id, 'supplier_payment', new.miqdor, new.sana, new.id, new.sabab, new.created_by, sent_for => concat_ws(' ', new.sent_day, new.supplier_id),
      known_since => case tg_op when 'INSERT' then new.known_since end
    );
  end if;
  return null;
end $$;
create trigger "2_cash" after insert or update on supplier_transactions for each row
  when (new.tur = 'tolov' and new.payment_source in ('branch', 'uyga')) execute function app.supplier_payment_moves_cash();

-- The screens know these rows by their notes.
create function app.supplier_entry_enters_reserve() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  value numeric := case new.tur when 'qarz' then sale_price(new, new.miqdor) else new.miqdor end;
begin
  case new.tur
    when 'qarz' then
      perform post_reserve(new.branch_id, 'supplier_in', value, value, new.sana, 'Distribyutordan tovar keldi (avto)', supplier_tx => new.id);
    when 'tolov' then
      if new.payment_source <> 'director' then
        perform post_reserve(new.branch_id, 'adjust', value, 0, new.sana, 'Distribyutorga tolov (avto)', supplier_tx => new.id);
      end if;
    else
      perform post_reserve(new.branch_id, 'adjust', value, -value, new.sana, 'Distribyutorga qaytarish (avto)', supplier_tx => new.id);
  end case;
  return null;
end $$;
create trigger "3_reserve" after insert on supplier_transactions for each row execute function app.supplier_entry_enters_reserve();

create function app.supplier_entry_corrects_reserve() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  row_id uuid := reserve_row(supplier_tx => new.id);
  value numeric := case new.tur when 'qarz' then sale_price(new, new.miqdor) else new.miqdor end;
  change numeric := value - case new.tur when 'qarz' then sale_price(old, old.miqdor) else old.miqdor end;
begin
  if new.is_deleted then
    case new.tur
      when 'qarz' then perform adjust_reserve(row_id, value, -value, 'Distribyutor tovar kelishi o''chirildi — qaytarildi');
      when 'tolov' then perform drop_reserve(row_id);
      else perform adjust_reserve(row_id, value, value, 'Distribyutorga qaytarish bekor qilindi');
    end case;
  elsif new.tur = 'tolov' then
    perform change_reserve(row_id, new.branch_id, value, 0, new.sana);
  elsif change <> 0 then
    case new.tur
      when 'qarz' then perform adjust_reserve(row_id, change, change, 'Distribyutor tovar kelishi tahrirlandi (avto)');
      else perform adjust_reserve(row_id, change, -change, 'Distribyutorga qaytarish tahrirlandi (avto)');
    end case;
  end if;
  return null;
end $$;
create trigger "3_correct_reserve" after update on supplier_transactions for each row
  when ((old.miqdor, old.sana, old.is_deleted) <> (new.miqdor, new.sana, new.is_deleted))
  execute function app.supplier_entry_corrects_reserve();

create function app.supplier_entry_is_told() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  template text := case new.tur when 'qarz' then 'supplier_delivery' when 'tolov' then 'supplier_payment' else 'supplier_return' end;
  supplier suppliers := (select s from suppliers s where s.id = new.supplier_id);
begin
  perform queue_sms(new.pharmacy_id, template, template, new.id, supplier.telefon, supplier.nom, jsonb_build_object(
    'supplier_name', supplier.nom, 'amount', sms_amount(new.miqdor), 'date', to_char(new.sana, 'DD.MM.YYYY'),
    'branch_name', (select nom from branches where id = new.branch_id), 'reason', new.sabab,
    'remaining_debt', sms_amount(case when supplier.supplier_type = 'debt_only' then 0 else supplier_debt(supplier.id) end)
  ));
  return null;
end $$;
create trigger "4_tell" after insert on supplier_transactions for each row execute function app.supplier_entry_is_told();

create policy read_supplier_returns on notification_outbox for select using (
  related_type = 'supplier_return' and related_id in (
    select id from supplier_transactions where branch_id = (select my_branch()) or created_by = (select auth.uid())
  )
);

create function supplier_tx_totals() returns table (supplier_id uuid, miqdor numeric, tur text) language sql stable as $$
  select t.supplier_id, sum(t.miqdor), t.tur from supplier_transactions t where not t.is_deleted group by t.supplier_id, t.tur
$$;
grant execute on function supplier_tx_totals to authenticated;

-- For those who may pay from this money.
create function get_supplier_payment_balances(_branch_id uuid) returns jsonb
language plpgsql stable security definer set search_path = public, app as $$
declare
  cash numeric := coalesce((select till from cash_ledger_balances where branch_id = _branch_id), 0);
begin
  perform check_right(is_own_branch(_branch_id) and (may_pay('branch', _branch_id) or may_pay('click', _branch_id)));
  return jsonb_build_object('branch', cash, 'click', click_money(_branch_id), 'uyga', cash);
end $$;
grant execute on function get_supplier_payment_balances to authenticated;

-- The two types of settlement ----------------------------------------------------------------------------------------------

-- Applied to the past, a change of type also gives the earlier arrivals their expenses, or takes these away.
-- A manager may set the type of a distributor that all branches share, but the past of the other branches is not his.
create function change_supplier_type(_supplier_id uuid, _new_type text, _apply_to_past boolean) returns jsonb
language plpgsql security definer set search_path = public, app as $$
declare
  added int := 0;
  removed int := 0;
begin
  perform check_right(_new_type is not null and exists (
    select from suppliers where id = _supplier_id and pharmacy_id = my_pharmacy()
      and (is_director() or coalesce(branch_id, managed_branch()) = managed_branch())
  ));
  update suppliers set supplier_type = _new_type where id = _supplier_id;
  if _apply_to_past and _new_type = 'expense_based' then
    insert into expenses (branch_id, miqdor, turi, sabab, sana, source, created_by, supplier_id, supplier_tx_id)
    select t.branch_id, t.miqdor, 'supplier_expense', t.sabab, t.sana, 'branch', auth.uid(), t.supplier_id, t.id
    from supplier_transactions t
    where t.supplier_id = _supplier_id and t.tur = 'qarz' and t.branch_id is not null and not t.is_deleted
      and (is_director() or t.branch_id = managed_branch())
      and not exists (select from expenses e where e.supplier_tx_id = t.id and not e.is_deleted);
    get diagnostics added = row_count;
  elsif _apply_to_past then
    update expenses set is_deleted = true
    where supplier_id = _supplier_id and turi = 'supplier_expense' and not is_deleted and (is_director() or branch_id = managed_branch());
    get diagnostics removed = row_count;
  end if;
  return jsonb_build_object('apply_to_past', coalesce(_apply_to_past, false), 'added_expenses', added, 'removed_expenses', removed);
end $$;
grant execute on function change_supplier_type to authenticated;

create function app.expense_follows_arrival() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  update expenses set miqdor = new.miqdor, sabab = new.sabab, is_deleted = new.is_deleted where supplier_tx_id = new.id and not is_deleted;
  return null;
end $$;
create trigger "4_follow" after update on supplier_transactions for each row
  when (new.tur = 'qarz') execute function app.expense_follows_arrival();

-- receipts: the stored copies of what was printed ----------------------------------------------------------------------------

create policy read on receipts for select using (
  (select my_role()) in ('direktor', 'menejer') and exists (select from supplier_transactions t where t.id = transaction_id)
);
-- Whoever scans one is told that this money was paid.
create policy insert_own on receipts for insert with check (
  created_by = (select auth.uid())
    and exists (
      select from supplier_transactions t
      where (t.id, t.supplier_id, t.miqdor, t.tur) = (transaction_id, receipts.supplier_id, amount, receipt_type)
    )
);
grant
  insert (
    id, supplier_id, transaction_id, branch_id, receipt_html, receipt_type, amount, remaining_balance, created_by, signature_data, stamp_url
  )
on receipts to authenticated;

-- And what is still owed: by the ledger, whatever the phone says.
create function app.tell_rest() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  new.remaining_balance := (
    select case when supplier_type = 'debt_only' then 0 else supplier_debt(id) end from suppliers where id = new.supplier_id
  );
  return new;
end $$;
create trigger "1_rest" before insert on receipts for each row execute function app.tell_rest();

-- inventory: the hand-kept list of received goods ----------------------------------------------------------------------------

create policy read on inventory for select using (
  (select is_director()) or coalesce(branch_id, (select managed_branch())) = (select managed_branch())
);
create policy insert_own on inventory for insert with check (
  created_by = (select auth.uid())
    and ((select is_director()) or coalesce(branch_id, (select managed_branch())) = (select managed_branch()))
);
create policy update_by_director on inventory for update using ((select is_director()));
grant
  insert (id, product_name, quantity, price, total, branch_id, created_by),
  update (product_name, quantity, price, total, is_deleted, updated_at)
on inventory to authenticated;
