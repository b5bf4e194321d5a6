-- Payouts ------------------------------------------------------------------------------------------------------------------
-- What a manager pays in cash comes out of his branch's till. The director pays with his own money, and what settles a debt is handed to
-- nobody.

create function app.refuse_bonus(available numeric) returns void language plpgsql as $$
begin
  raise exception 'Mavjud bonus: % so''m', to_char(floor(available), 'FM999,999,999,999,990');
end $$;

create function app.pay_bonus(
  payout uuid, method text, employee uuid, branch uuid, amount numeric, campaign uuid, note text
) returns uuid language plpgsql set search_path = public, app as $$
declare
  paid_campaign motivation_campaigns := lock_managed_campaign(campaign);
  available numeric := greatest(unpaid_bonus(campaign, employee), 0);
  paying_branch uuid := coalesce(paid_campaign.branch_id, branch);
begin
  perform check_right(is_director() or employee <> auth.uid());
  if exists (select from motivation_payouts where id = payout and paid_by = auth.uid()) then
    return payout;
  elsif (amount > 0) is not true then
    raise exception 'Miqdorni kiriting';
  elsif amount > available then
    perform refuse_bonus(available);
  end if;
  insert into motivation_payouts (id, campaign_id, employee_id, branch_id, amount, note, payout_method, smena_sana, paid_by)
  values (
    coalesce(payout, gen_random_uuid()), campaign, employee, paying_branch, amount, nullif(btrim(note), ''), method,
    case when method = 'cash' and not is_director() then book_day(paying_branch, app_today()) end, auth.uid()
  )
  returning id into payout;
  if method = 'debt' then
    perform settle_debts(payout);
  end if;
  perform refresh_campaigns(array[campaign]);
  return payout;
end $$;

create function app.payout_moves_cash() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform take_back_cash(new.id, 'employee_bonus');
  if not new.is_deleted then
    perform post_cash(new.branch_id, 'employee_bonus', new.amount, new.smena_sana, new.id, new.note, new.paid_by);
  end if;
  return null;
end $$;
create trigger "2_cash" after insert on motivation_payouts for each row
  when (new.smena_sana is not null) execute function app.payout_moves_cash();
create trigger "2_correct_cash" after update on motivation_payouts for each row
  when (new.smena_sana is not null and (old.amount, old.smena_sana, old.is_deleted) <> (new.amount, new.smena_sana, new.is_deleted))
  execute function app.payout_moves_cash();

-- Only the employee knows whether he has really got it.
create function app.payout_is_told() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform notify(
    new.employee_id, 'salary', 'Motiv bonusi to''landi', format(
      '%s: %s %s. Kim: %s', (select medicine_name from motivation_campaigns where id = new.campaign_id), som(new.amount),
      case new.payout_method when 'debt' then 'qarzingizga o''tkazildi' else 'naqd berildi' end, name_of(new.paid_by)
    ), '/motivation/employee'
  );
  return null;
end $$;
create trigger "4_tell_payout" after insert on motivation_payouts for each row execute function app.payout_is_told();

create function app.payout_correction_is_told() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform tell_receiver(
    new.employee_id, 'Bonus to''lovi', old.sana, old.amount, case when not new.is_deleted then new.amount end, '/motivation/employee'
  );
  return null;
end $$;
create trigger "4_tell" after update on motivation_payouts for each row
  when ((old.amount, old.is_deleted) <> (new.amount, new.is_deleted)) execute function app.payout_correction_is_told();

-- Repays the open loans with a bonus, the oldest first.
create function app.settle_debts(payout_id uuid) returns void language plpgsql set search_path = public, app as $$
declare
  payout motivation_payouts := (select p from motivation_payouts p where id = payout_id);
  rest numeric := payout.amount;
  loan employee_loans;
begin
  for loan in
    select * from employee_loans
    where user_id = payout.employee_id and not is_deleted and qoldiq > 0 order by created_at, id for update
  loop
    exit when rest <= 0;
    insert into employee_debt_payments (loan_id, user_id, branch_id, amount, note, source, motivation_payout_id, created_by)
    values (loan.id, loan.user_id, payout.branch_id, least(loan.qoldiq, rest), payout.note, 'bonus', payout.id, payout.paid_by);
    rest := rest - loan.qoldiq;
  end loop;
  if rest > 0 then
    raise exception 'Xodimning ochiq qarzi yetarli emas';
  end if;
end $$;

create function pay_motivation_bonus(
  _employee_id uuid, _branch_id uuid, _amount numeric, _campaign_id uuid, _note text, p_client_event_id uuid default null
) returns uuid language plpgsql security definer set search_path = public, app as $$
begin
  return pay_bonus(p_client_event_id, 'cash', _employee_id, _branch_id, _amount, _campaign_id, _note);
end $$;

create function pay_motivation_bonus_to_debt(
  _employee_id uuid, _branch_id uuid, _amount numeric, _campaign_id uuid, _note text, p_client_event_id uuid default null
) returns uuid language plpgsql security definer set search_path = public, app as $$
begin
  return pay_bonus(p_client_event_id, 'debt', _employee_id, _branch_id, _amount, _campaign_id, _note);
end $$;

-- Old payouts without a campaign are the director's.
create function app.lock_managed_payout(payout uuid) returns motivation_payouts language plpgsql set search_path = public, app as $$
declare
  campaign uuid := (select campaign_id from motivation_payouts where id = payout and pharmacy_id = my_pharmacy());
  locked motivation_payouts;
begin
  if campaign is null then
    perform check_right(is_director());
  else
    perform lock_managed_campaign(campaign);
  end if;
  select * into locked from motivation_payouts where id = payout and pharmacy_id = my_pharmacy() and not is_deleted for update;
  if locked.id is null then
    raise exception 'Yozuv topilmadi';
  end if;
  perform check_right(is_director() or locked.employee_id <> auth.uid());
  return locked;
end $$;

create function edit_motivation_payout(_payout_id uuid, _amount numeric, _note text, _reason text, _seen jsonb default null) returns void
language plpgsql security definer set search_path = public, app as $$
declare
  payout motivation_payouts := lock_managed_payout(_payout_id);
  most numeric := payout.amount + greatest(unpaid_bonus(payout.campaign_id, payout.employee_id), 0);
  changed motivation_payouts := jsonb_populate_record(payout, merge_changes(to_jsonb(payout), _seen, jsonb_build_object(
    'amount', _amount, 'note', nullif(btrim(_note), '')
  )));
begin
  if payout.payout_method = 'debt' then
    raise exception 'Qarzga o''tkazilgan to''lovni tahrirlab bo''lmaydi';
  elsif (changed.amount > 0) is not true then
    raise exception 'Miqdor noto''g''ri';
  elsif payout.campaign_id is not null and changed.amount > most then
    perform refuse_bonus(most);
  end if;
  update motivation_payouts set amount = changed.amount, note = changed.note where id = _payout_id;
  perform write_audit('UPDATE', 'motivation_payouts', _payout_id::text, _reason, old_data => to_jsonb(payout));
  perform tell_author('motivation_payouts', to_jsonb(payout), changed.amount, _reason, name_of(payout.employee_id));
  perform refresh_campaigns(array[payout.campaign_id]);
end $$;

create function delete_motivation_payout(_payout_id uuid, _reason text) returns void
language plpgsql security definer set search_path = public, app as $$
declare
  payout motivation_payouts := lock_managed_payout(_payout_id);
begin
  delete from employee_debt_payments where motivation_payout_id = _payout_id; -- the loans rise again
  update motivation_payouts set is_deleted = true where id = _payout_id;
  perform write_audit('SOFT_DELETE', 'motivation_payouts', _payout_id::text, _reason, old_data => to_jsonb(payout));
  perform tell_author('motivation_payouts', to_jsonb(payout), null, _reason, name_of(payout.employee_id));
  perform refresh_campaigns(array[payout.campaign_id]);
end $$;
