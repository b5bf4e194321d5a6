-- expenses ---------------------------------------------------------------------------------------------------------------

create function app.is_doctor_bonus(turi text) returns boolean language sql immutable as $$
  select coalesce(turi in ('Doctor Bonus', 'Doktor Bonus', 'doktor_bonus'), false)
$$;

-- Loans to employees have a ledger entry of their own; such an expense is only a note of them.
create function app.is_loan_expense(turi text) returns boolean language sql immutable as $$
  select coalesce(turi ilike 'Xodim qarz%' or turi in ('Xodimga pul berildi', 'Qarz', 'Loan', 'employee_loan'), false)
$$;

-- What somebody earns or borrows is not for his colleagues. The wages are those of `src/finance/financeCategories.ts`.
create function app.is_pay(turi text) returns boolean language sql immutable as $$
  select coalesce(trim(turi) in ('Oylik', 'Xodim oyligi', 'Maosh', 'salary', 'Bonus'), false) or app.is_loan_expense(turi)
$$;
grant execute on function app.is_pay, app.is_loan_expense to authenticated;

create policy read on expenses for select using (
  (select is_director()) or branch_id = (select managed_branch())
    or branch_id = (select my_branch()) and (created_by = (select auth.uid()) or not app.is_pay(turi))
    or created_by = (select auth.uid()) and was_at(branch_id, sent_day)
);
-- "supplier_expense" is the server's: such an expense moves no money and keeps its day, also a closed one. One below 0 brings money into
-- the cash, where it would hide a shortage: only the director corrects like that.
create policy insert_own on expenses for insert with check (
  turi is distinct from 'supplier_expense' and (
    (select is_director()) or (
      (branch_id = (select my_branch()) or was_at(branch_id, sent_day)) and created_by = (select auth.uid()) and miqdor >= 0
        and (source = 'branch' or (select my_role()) = 'menejer')
    )
  )
);
-- A doctor's bonus is an expense and then a payment that refers to it. When the payment is refused, the phone takes the expense back.
create policy undo_doctor_bonus on expenses for delete using (
  created_by = (select auth.uid()) and (select my_role()) in ('direktor', 'menejer') and app.is_doctor_bonus(turi)
);
grant insert (id, branch_id, miqdor, turi, sabab, sana, source, created_by, client_event_id), delete on expenses to authenticated;
grant execute on function app.is_doctor_bonus to authenticated;

insert into app.audited_tables (table_name, deletable) values ('expenses', true);

-- The goods arrivals that a distributor's change of type turns into expenses keep their day and move no money.
create function app.book_expense() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  new.source := coalesce(new.source, 'branch');
  if new.turi is distinct from 'supplier_expense' then
    new.sent_day := new.sana;
    new.sana := book_day(new.branch_id, new.sana);
  end if;
  return new;
end $$;
create trigger "1_book" before insert on expenses for each row execute function app.book_expense();

create function app.big_expense_is_told() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if my_role() = 'xodim' then
    perform notify(
      director, 'warning', 'Katta xarajat kiritildi', format(
        '%s %s filialida %s (%s) xarajat kiritdi', name_of(new.created_by), (select nom from branches where id = new.branch_id), som(new.miqdor), new.turi
      ), '/expenses'
    )
    from directors_of(new.pharmacy_id) director;
  end if;
  return null;
end $$;
create trigger "4_tell" after insert on expenses for each row
  when (new.miqdor > 1000000 and current_user = 'authenticated') execute function app.big_expense_is_told();

create function app.expense_moves_cash() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if tg_op = 'UPDATE' and (old.miqdor, old.sana, old.branch_id, old.source, old.turi, old.is_deleted)
    is not distinct from (new.miqdor, new.sana, new.branch_id, new.source, new.turi, new.is_deleted) then
    return null;
  end if;
  if tg_op <> 'INSERT' then
    perform take_back_cash(old.id, 'expense', 'doctor_bonus');
  end if;
  if tg_op <> 'DELETE' and not new.is_deleted and new.source <> 'director'
    and new.turi is distinct from 'supplier_expense' and not is_loan_expense(new.turi) then
    perform post_cash(
      new.branch_id, case when is_doctor_bonus(new.turi) then 'doctor_bonus' else 'expense' end,
      new.miqdor, new.sana, new.id, case when not is_pay(new.turi) then new.sabab end, new.created_by,
      sent_for => concat_ws(' ', new.sent_day, new.turi, coalesce(
        (select user_id from salary_payments where id = new.client_event_id),
        (select user_id from employee_bonuses bonus where bonus.client_event_id = new.client_event_id)
      )),
      known_since => case when tg_op = 'INSERT' and is_director() then ( -- his own money was the mistake
        select min(known_since) from expenses
        where (branch_id, sent_day, miqdor) = (new.branch_id, new.sent_day, new.miqdor) and sana >= new.sent_day and source = 'director'
        having bool_and(is_deleted)
      ) end
    );
  end if;
  return null;
end $$;
create trigger "2_cash" after insert or update or delete on expenses for each row execute function app.expense_moves_cash();

-- An expense does not lower the value of the goods; the reserve's history only names it.
create function app.expense_enters_reserve() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if tg_op = 'INSERT' then
    if new.source <> 'director' and new.turi is distinct from 'supplier_expense' and not coalesce(new.turi ilike 'Xodim qarz%', false) then
      perform post_reserve(
        new.branch_id, 'expense', new.miqdor, 0, new.sana, 'Xarajat (avto): ' || coalesce(new.turi, 'Boshqa'), expense => new.id
      );
    end if;
  elsif tg_op = 'DELETE' or (new.is_deleted and not old.is_deleted) then
    perform adjust_reserve(reserve_row(expense => old.id), old.miqdor, 0, 'Xarajat o''chirildi — qaytarildi');
  else
    perform change_reserve(reserve_row(expense => new.id), new.branch_id, new.miqdor, 0, new.sana);
  end if;
  return null;
end $$;
create trigger "3_reserve" after insert or update or delete on expenses for each row execute function app.expense_enters_reserve();

-- Average markup of the goods arrivals, weighted by their amounts.
create function avg_ustama(_from date, _to date, _branch uuid) returns numeric
language sql stable security definer set search_path = public, app as $$
  select coalesce(sum(miqdor * ustama_foiz) / sum(miqdor), 20)
  from supplier_transactions
  where pharmacy_id = my_pharmacy() and tur = 'qarz' and not is_deleted and sana between _from and _to
    and ustama_foiz is not null and (_branch is null or branch_id = _branch)
$$;

-- The same of each branch.
create function branch_ustama(_from date, _to date) returns table (branch_id uuid, ustama numeric)
language sql stable security definer set search_path = public, app as $$
  select id, avg_ustama(_from, _to, id) from branches where pharmacy_id = my_pharmacy()
$$;
grant execute on function avg_ustama, branch_ustama to authenticated;
