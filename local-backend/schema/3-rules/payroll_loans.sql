-- employee_loans ---------------------------------------------------------------------------------------------------------

-- A manager may lend his branch's money to the people of another one, and reads back what he has lent. What his own people borrowed
-- elsewhere has come with them.
create policy read on employee_loans for select using (
  (select is_director()) or user_id = (select auth.uid()) or created_by = (select auth.uid())
    or (select managed_branch()) in (branch_id, funding_branch_id) or user_id in (select my_team())
);
create policy lend on employee_loans for insert with check (
  created_by = (select auth.uid()) and (
    (select is_director())
      or (user_id = (select auth.uid()) and branch_id = (select my_branch()) and funding_branch_id = (select my_branch()))
      or ((select my_role()) = 'menejer' and (source = 'director' or funding_branch_id = (select my_branch())))
  )
);
-- An opening debt follows the person's profile and is not deleted by itself. What is deleted stays so.
create policy soft_delete on employee_loans for update using (
  not is_deleted and debt_source is distinct from 'initial'
    and ((select is_director()) or (branch_id = (select managed_branch()) and user_id <> (select auth.uid())))
) with check (true);
grant
  insert (id, user_id, branch_id, miqdor, qoldiq, status, sabab, note, source, funding_branch_id, created_by, created_at),
  update (is_deleted, deleted_at, deleted_by, delete_reason)
on employee_loans to authenticated;

create function app.sign_deletion() returns trigger language plpgsql as $$
begin
  new.deleted_by := auth.uid();
  new.deleted_at := app.app_now();
  return new;
end $$;
create trigger "0_sign" before update on employee_loans for each row
  when (new.is_deleted and not old.is_deleted and current_user = 'authenticated') execute function app.sign_deletion();

-- Managers delete loans too, also of the director's money.
create function app.deleted_loan_is_told() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform write_audit('SOFT_DELETE', 'employee_loans', new.id::text, new.delete_reason, old_data => to_jsonb(old));
  perform notify(
    director, 'loan', 'Xodim qarzi o''chirildi',
    format('%s: %s, %s. Sabab: %s', name_of(auth.uid()), name_of(new.user_id), som(new.miqdor), coalesce(new.delete_reason, '—')), '/employee-debts'
  )
  from directors_of(new.pharmacy_id) director
  where director <> auth.uid() and director is distinct from new.created_by; -- who has lent it is told below
  return null;
end $$;
create trigger "4_tell_directors" after update on employee_loans for each row
  when (new.is_deleted and not old.is_deleted and current_user = 'authenticated') execute function app.deleted_loan_is_told();

-- His till has the money again.
create function app.lender_is_told() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform tell_author('employee_loans', to_jsonb(new), null, new.delete_reason, name_of(new.user_id));
  return null;
end $$;
create trigger "4_tell" after update on employee_loans for each row
  when (new.is_deleted and not old.is_deleted and new.debt_source is null and new.created_by <> new.user_id)
  execute function app.lender_is_told();

-- Who takes a loan himself has asked nobody. What others have lent him he reads at once, or in the answer to his request.
create function app.loan_is_told() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  owed numeric := owed_by(new.user_id);
begin
  if new.created_by = new.user_id then
    perform notify(
      leader, 'loan', 'Xodim o''zi qarz oldi',
      concat_ws('. ', format('%s: %s', name_of(new.user_id), som(new.miqdor)), 'Izoh: ' || nullif(new.sabab, '')), '/employee-debts'
    )
    from leaders_of(new.pharmacy_id, new.branch_id) leader where leader <> new.user_id;
  elsif not exists (select from requests where id = new.id) then
    perform notify(
      new.user_id, 'loan', 'Yangi qarz 📋',
      format('Sizga %s qarz berildi.', som(new.miqdor)) || case when owed > new.miqdor then format(' Jami qoldiq: %s.', som(owed)) else '' end
    );
  end if;
  return null;
end $$;
create trigger "4_tell_loan" after insert on employee_loans for each row when (new.debt_source is null) execute function app.loan_is_told();

-- A loan with the id of a request is what was approved there, lent by who approved it: by this id his approval finds it stored.
create function app.book_loan() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if exists (
    select from requests where id = new.id and (status, user_id, amount, decided_by) is distinct from ('approved', new.user_id, new.miqdor, new.created_by)
  ) then
    raise exception 'Qarz tasdiqlangan so''rovga mos emas';
  end if;
  new.source := coalesce(new.source, 'branch');
  new.funding_branch_id := coalesce(new.funding_branch_id, new.branch_id);
  if new.funding_branch_id is null and new.source = 'branch' and new.debt_source is null then
    raise exception 'Filial topilmadi';
  end if;
  new.qoldiq := new.miqdor;
  new.status := 'active';
  new.smena_sana := book_day(new.funding_branch_id, (new.created_at at time zone 'Asia/Tashkent')::date);
  return new;
end $$;
create trigger "1_book" before insert on employee_loans for each row execute function app.book_loan();

-- Opening debts and shortages that an employee owes are loans for which nobody was handed any money. Everybody of a branch reads its ledger: it
-- names nobody who has lent himself money.
create function app.loan_moves_cash() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform take_back_cash(new.id, 'employee_loan_issued');
  if not new.is_deleted then
    perform post_cash(
      new.funding_branch_id, 'employee_loan_issued', new.miqdor, new.smena_sana, new.id, author => nullif(new.created_by, new.user_id),
      sent_for => concat_ws(' ', (new.created_at at time zone 'Asia/Tashkent')::date, new.user_id),
      known_since => case when tg_op = 'INSERT' and is_director() then ( -- his own money was the mistake
        select min(known_since) from employee_loans
        where (user_id, miqdor) = (new.user_id, new.miqdor) and source = 'director'
          and (created_at at time zone 'Asia/Tashkent')::date = (new.created_at at time zone 'Asia/Tashkent')::date
        having bool_and(is_deleted)
      ) end
    );
  end if;
  if tg_op = 'INSERT' then
    perform post_reserve(new.funding_branch_id, 'loan', new.miqdor, 0, new.smena_sana, 'Xodim qarzi (avto)', loan => new.id);
  elsif new.is_deleted then
    perform adjust_reserve(reserve_row(loan => new.id), new.miqdor, 0, 'Xodim qarzi o''chirildi — qaytarildi');
  else
    perform change_reserve(reserve_row(loan => new.id), new.funding_branch_id, new.miqdor, 0, new.smena_sana);
  end if;
  return null;
end $$;
create trigger "2_cash" after insert on employee_loans for each row
  when (new.source = 'branch' and new.debt_source is null) execute function app.loan_moves_cash();
create trigger "2_correct_cash" after update on employee_loans for each row
  when (new.source = 'branch' and new.debt_source is null and (old.smena_sana, old.is_deleted) <> (new.smena_sana, new.is_deleted))
  execute function app.loan_moves_cash();

-- What wages or a bonus have paid back was the employee's money: with the loan it would be lost to him, unless his other loans take it.
create function app.keep_withheld() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  rest numeric := case when new.is_deleted then 0 else new.miqdor end;
  withheld record;
begin
  select coalesce(sum(amount) filter (where salary_payment_id is not null), 0) as of_wages,
    coalesce(sum(amount) filter (where motivation_payout_id is not null), 0) as of_bonuses
  into withheld from employee_debt_payments where loan_id = new.id;
  if new.is_deleted and new.debt_source is null and new.miqdor - new.qoldiq <= (
    select sum(qoldiq) from employee_loans
    where user_id = new.user_id and id <> new.id and not is_deleted and debt_source is distinct from 'kamomad'
  ) then
    return new;
  elsif withheld.of_wages > rest then
    raise exception 'Bu qarz uchun oylikdan % ushlab qolingan. Avval direktor "To''lovlar tarixi"da o''sha oylik to''lovini tuzatadi',
      som(withheld.of_wages);
  elsif withheld.of_bonuses > rest then
    raise exception 'Bu qarzning % qismi bonusdan yopilgan. Avval o''sha bonus to''lovi o''chiriladi', som(withheld.of_bonuses);
  end if;
  return new;
end $$;
create trigger "1_keep" before update on employee_loans for each row
  when ((new.is_deleted and not old.is_deleted) or new.miqdor < old.miqdor) execute function app.keep_withheld();

create function app.owed_by(person uuid) returns numeric language sql stable set search_path = public, app as $$
  select coalesce(sum(qoldiq), 0) from employee_loans where user_id = person and not is_deleted
$$;

-- What remains of a loan follows from its repayments.
create function app.settle_loan(loan uuid) returns void language plpgsql set search_path = public, app as $$
declare
  rest numeric;
begin
  if exists (select from kamomad_actions join employee_loans using (id) where id = loan and debt_source = 'kamomad') then
    perform size_shortage_debt(loan);
  end if;
  select greatest(miqdor - (select coalesce(sum(amount), 0) from employee_debt_payments where loan_id = loan), 0) into rest
  from employee_loans where id = loan;
  update employee_loans set qoldiq = rest, status = case when rest > 0 then 'active' else 'paid' end where id = loan and qoldiq <> rest;
end $$;

-- He repays all his loans at once: what fell on one that was entered by mistake pays the others, those of the same money first. No shortage: the
-- deletion itself may settle that. What the others do not take stays where it is. Answers how much was taken.
create function app.pass_on_repayments(gone employee_loans) returns numeric language plpgsql set search_path = public, app as $$
declare
  repayment employee_debt_payments;
  other employee_loans;
  part numeric;
  moved numeric := 0;
  new_part uuid;
begin
  for repayment in select * from employee_debt_payments where loan_id = gone.id order by created_at, id loop
    for other in
      select * from employee_loans
      where user_id = gone.user_id and qoldiq > 0 and not is_deleted and debt_source is distinct from 'kamomad'
      order by coalesce(source, 'branch') <> coalesce(gone.source, 'branch'), created_at, id
    loop
      part := least(repayment.amount, other.qoldiq);
      moved := moved + part;
      if part = repayment.amount then
        update employee_debt_payments set loan_id = other.id where id = repayment.id;
        exit;
      end if;
      repayment.amount := repayment.amount - part;
      update employee_debt_payments set amount = repayment.amount where id = repayment.id;
      insert into employee_debt_payments (
        pharmacy_id, loan_id, user_id, branch_id, amount, note, payment_date, source, salary_payment_id, motivation_payout_id,
        created_by, created_at
      ) values (
        repayment.pharmacy_id, other.id, repayment.user_id, repayment.branch_id, part, repayment.note, repayment.payment_date,
        repayment.source, repayment.salary_payment_id, repayment.motivation_payout_id, repayment.created_by, repayment.created_at
      )
      returning id into new_part;
      perform know_as_long(new_part, repayment.id);
      -- The cash stays where he brought it.
      if repayment.salary_payment_id is null and repayment.source is null and coalesce(other.source, 'branch') <> coalesce(gone.source, 'branch') then
        perform take_back_cash(new_part, 'employee_debt_payment');
        if gone.source is distinct from 'director' then
          perform post_cash(
            repayment.branch_id, 'employee_debt_payment', part, repayment.payment_date, new_part, repayment.note, repayment.created_by
          );
        end if;
      end if;
    end loop;
  end loop;
  perform settle_loan(gone.id);
  return moved;
end $$;

create function app.loan_leaves_repayments() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  moved numeric := pass_on_repayments(new);
begin
  perform notify(
    new.user_id, 'loan', 'Qarz o''chirildi',
    format('%s qarz o''chirildi. Sabab: %s', som(new.miqdor), coalesce(new.delete_reason, '—'))
      || case when moved > 0 then format('. Unga to''langan %s boshqa qarzlaringizga o''tdi', som(moved)) else '' end
  );
  return null;
end $$;
create trigger "5_leave_repayments" after update on employee_loans for each row
  when (new.is_deleted and not old.is_deleted and new.debt_source is null) execute function app.loan_leaves_repayments();

-- The right loan may be entered after the mistake was deleted, but on the same day: what is left for longer was settled in another way.
create function app.loan_takes_repayments() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  moved numeric := (
    select sum(pass_on_repayments(gone)) from employee_loans gone
    where user_id = new.user_id and is_deleted and debt_source is null
      and (deleted_at at time zone 'Asia/Tashkent')::date = app_today() and exists (select from employee_debt_payments where loan_id = gone.id)
  );
begin
  if moved > 0 then
    perform notify(new.user_id, 'loan', 'Qarz tuzatildi', format('O''chirilgan qarzga to''langan %s yangi qarzingizga o''tdi', som(moved)));
  end if;
  return null;
end $$;
create trigger "5_take_repayments" after insert on employee_loans for each row
  when (new.debt_source is null) execute function app.loan_takes_repayments();

-- The debt that a person brought along is a loan of its own, which follows his profile. He hears of it: only he knows what he really owed.
create function app.keep_opening_debt() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  debt numeric := greatest(new.initial_debt, 0);
  loan employee_loans := (select l from employee_loans l where user_id = new.user_id and debt_source = 'initial');
  before numeric := case when loan.is_deleted is false then loan.miqdor else 0 end;
begin
  if debt = before then
    return null;
  elsif loan.id is null then
    insert into employee_loans (pharmacy_id, user_id, branch_id, miqdor, debt_source, created_by)
    values (new.pharmacy_id, new.user_id, new.branch_id, debt, 'initial', auth.uid());
  else
    update employee_loans set miqdor = case when debt > 0 then debt else miqdor end, is_deleted = debt = 0 where id = loan.id;
    perform settle_loan(loan.id);
  end if;
  perform notify(new.user_id, 'loan', 'Boshlang''ich qarz', format('Boshlang''ich qarzingiz: %s → %s.', som(before), som(debt)), '/my-debts');
  return null;
end $$;
create trigger keep_opening_debt after insert or update of initial_debt, status, role, user_id on profiles for each row
  when (app.is_staff(new)) execute function app.keep_opening_debt();

-- employee_debt_payments -------------------------------------------------------------------------------------------------

create policy read_with_loan on employee_debt_payments for select using (loan_id in (select id from employee_loans));
-- A manager takes back what his people owe, also to an earlier branch, and what others have borrowed from his.
create policy repay on employee_debt_payments for insert with check (
  created_by = (select auth.uid()) and (
    (select is_director()) or (
      branch_id = (select managed_branch()) and user_id <> (select auth.uid())
        and (user_id in (select my_team()) or loan_id in (select id from employee_loans))
    )
  )
);
grant insert (id, loan_id, user_id, branch_id, amount, note, payment_date, created_by) on employee_debt_payments to authenticated;

-- What is withheld from a salary belongs to its payment, whose id the first row of a request carries. The others name it only in their
-- note: theirs is the newest payment whose deduction is not yet covered. A payment that the director has meanwhile deleted or corrected
-- withholds nothing more, nor does one for which no money was spent, and nobody brings that money into the till.
create function app.book_repayment() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  select user_id, coalesce(new.branch_id, funding_branch_id) into new.user_id, new.branch_id
  from employee_loans where id = new.loan_id;
  if new.salary_payment_id is null and new.note like '%oylikdan ushlab qolindi' then
    select id into new.salary_payment_id from salary_payments s
    where user_id = new.user_id and not is_deleted and expense_id is not null
      and loan_deduction >= new.amount + (select coalesce(sum(amount), 0) from employee_debt_payments where salary_payment_id = s.id)
    order by id = new.id desc, paid_by is not distinct from new.created_by desc, created_at desc limit 1
    for update;
    if new.salary_payment_id is distinct from new.id and exists (select from salary_payments where id = new.id)
      and not exists (select from employee_debt_payments where id = new.id) then -- a repeated request
      raise exception 'Bu oylik to''lovi o''zgartirilgan yoki o''chirilgan';
    end if;
  end if;
  return new;
end $$;
create trigger "1_book" before insert on employee_debt_payments for each row execute function app.book_repayment();

create function app.repayment_settles_loan() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  loan employee_loans;
begin
  select * into loan from employee_loans where id = case tg_op when 'DELETE' then old.loan_id else new.loan_id end for update;
  if tg_op = 'INSERT' and loan.is_deleted then
    raise exception 'Bu qarz o''chirilgan';
  elsif (tg_op = 'INSERT' or (tg_op = 'UPDATE' and new.amount > old.amount))
    and (select sum(amount) from employee_debt_payments where loan_id = loan.id) > loan.miqdor then
    raise exception 'To''lov qarz qoldig''idan katta';
  end if;
  perform settle_loan(loan.id);
  return null;
end $$;
create trigger "1_settle" after insert or update or delete on employee_debt_payments for each row
  execute function app.repayment_settles_loan();

-- Cash that an employee brings goes into the branch's till. Of wages, the whole amount leaves a till as an expense; what was withheld of
-- it comes back into that same till.
create function app.book_repaid_cash(repayment employee_debt_payments) returns void language plpgsql set search_path = public, app as $$
declare
  wages expenses := (
    select e from salary_payments s join expenses e on e.id = s.expense_id where s.id = repayment.salary_payment_id
  );
begin
  perform take_back_cash(repayment.id, 'employee_debt_payment');
  if repayment.salary_payment_id is not null then
    if wages.source = 'branch' and not wages.is_deleted then
      perform post_cash(
        wages.branch_id, 'employee_debt_payment', repayment.amount, wages.sana, repayment.id, repayment.note, repayment.created_by
      );
    end if;
  elsif repayment.source is null and exists (select from employee_loans where id = repayment.loan_id and source is distinct from 'director') then
    perform post_cash(
      repayment.branch_id, 'employee_debt_payment', repayment.amount, repayment.payment_date, repayment.id, repayment.note,
      repayment.created_by, sent_for => repayment.user_id::text
    );
  end if;
end $$;

create function app.repayment_moves_cash() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if tg_op = 'DELETE' then
    perform take_back_cash(old.id, 'employee_debt_payment');
  elsif tg_op = 'INSERT' or old.amount <> new.amount then
    perform book_repaid_cash(new);
  end if;
  return null;
end $$;
create trigger "2_cash" after insert or update or delete on employee_debt_payments for each row execute function app.repayment_moves_cash();

-- Takes back a repayment that was entered by mistake, with its parts on other loans: all of them are of one moment. What wages or a bonus
-- have paid goes with these.
create function delete_employee_repayment(_payment_id uuid, _reason text) returns void
language plpgsql security definer set search_path = public, app as $$
declare
  payment employee_debt_payments;
  owed numeric;
begin
  perform check_correction(_reason);
  select * into payment from employee_debt_payments
  where id = _payment_id and pharmacy_id = my_pharmacy() and salary_payment_id is null and source is null;
  if payment.id is null then
    raise exception 'Yozuv topilmadi';
  end if;
  owed := owed_by(payment.user_id);
  with parts as (
    delete from employee_debt_payments
    where (user_id, created_at) = (payment.user_id, payment.created_at) and salary_payment_id is null and source is null
    returning amount
  )
  select sum(amount) into payment.amount from parts;
  perform write_audit('SOFT_DELETE', 'employee_debt_payments', _payment_id::text, _reason, old_data => to_jsonb(payment));
  perform tell_author('employee_debt_payments', to_jsonb(payment), null, _reason, name_of(payment.user_id));
  perform notify(
    payment.user_id, 'loan', 'Qarz to''lovi o''chirildi',
    format(
      '%s kungi %s to''lov o''chirildi. Qarzingiz: %s → %s. Sabab: %s', to_char(payment.payment_date, 'DD.MM.YYYY'), som(payment.amount), som(owed),
      som(owed_by(payment.user_id)), btrim(_reason)
    ),
    '/my-debts'
  );
end $$;
grant execute on function delete_employee_repayment to authenticated;

-- The expense may be named after what was withheld has come.
create function app.book_withheld_cash() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform book_repaid_cash(p) from employee_debt_payments p where salary_payment_id = new.id;
  return null;
end $$;
create trigger "2_cash" after update on salary_payments for each row
  when (old.expense_id is distinct from new.expense_id) execute function app.book_withheld_cash();
