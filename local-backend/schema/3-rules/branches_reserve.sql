-- The reserve ------------------------------------------------------------------------------------------------------------

create policy read on branch_assets for select using ((select is_director()) or branch_id = (select managed_branch()));
create policy read on branch_asset_logs for select using (
  (select is_director()) or (select managed_branch()) in (branch_id, counterparty_branch_id)
);

-- `_seen` is the balance on the screen of who sets it anew; null from an application that does not tell it.
create function asset_action(
  _branch uuid, _action text, _amount numeric, _note text, p_client_event_id uuid default null, _seen numeric default null
) returns void language plpgsql security definer set search_path = public, app as $$
declare
  balance numeric;
  row_id uuid := coalesce(p_client_event_id, uuidv7());
begin
  perform check_right(is_own_branch(_branch) and (is_director() or (_action = 'deposit' and _branch = managed_branch())));
  if _action in ('init', 'deposit') and coalesce(_amount, 0) <= 0 then
    raise exception 'Musbat summa kiriting';
  elsif _action = 'edit' and coalesce(_amount, -1) < 0 then
    raise exception 'To''g''ri summa kiriting';
  end if;

  perform lock_branch(_branch);
  if exists (select from branch_asset_logs where id = p_client_event_id and branch_id = _branch and created_by = auth.uid()) then
    return;
  end if;
  -- Somebody may have closed it meanwhile, and a closed reserve stays at 0.
  if _action in ('deposit', 'edit') and not has_reserve(_branch) then
    raise exception 'Filial qoldig‘i sozlanmagan';
  end if;
  insert into branch_assets (branch_id) values (_branch) on conflict (branch_id) do nothing;
  balance := reserve_balance(_branch, 'infinity', 'infinity');
  if _action in ('init', 'edit') and _seen <> (select current_balance from branch_assets where branch_id = _branch) then
    raise exception 'Balans hozirgina o''zgardi. Summani tekshirib, qayta saqlang';
  end if;

  case _action
    when 'init' then
      -- The screens count the whole amount of this row as income, so a running reserve first goes back to 0.
      if balance <> 0 or has_reserve(_branch) then
        perform write_reserve(_branch, 'adjust', balance, -balance, app_today(), _note, id => id_before(row_id), is_count => true);
      end if;
      update branch_assets set initial_amount = _amount where branch_id = _branch;
      perform write_reserve(_branch, 'init', _amount, _amount, app_today(), _note, id => row_id);
    when 'deposit' then
      perform write_reserve(_branch, 'deposit', _amount, _amount, app_today(), _note, id => row_id);
    when 'edit' then
      -- The history finds these rows by the beginning of the note.
      perform write_reserve(
        _branch, 'adjust', _amount - balance, _amount - balance, app_today(),
        concat_ws(': ', 'Qo''lda tahrirlash', nullif(btrim(_note), '')), id => row_id, is_count => true
      );
    when 'delete' then
      update branch_assets set initial_amount = 0 where branch_id = _branch;
      perform write_reserve(_branch, 'adjust', balance, -balance, app_today(), _note, id => row_id, is_count => true);
    else
      raise exception 'Noma''lum amal: %', _action;
  end case;
end $$;
grant execute on function asset_action to authenticated;

-- Transfers between reserves -----------------------------------------------------------------------------------------------
-- A transfer is two rows with one group id: `transfer_out` at the sender and `transfer_in` at the receiver. They count once approved.

-- Always in the same order, so that two transfers never wait for each other.
create function app.lock_branches(branches uuid[]) returns void language plpgsql set search_path = public, app as $$
begin
  perform take_turn();
  perform from cash_ledger_balances where branch_id = any (branches) order by branch_id for update;
end $$;

-- Locks the transfer with its branches, and those to which it shall move. Answers the sender's row; none for one that is gone.
create function app.lock_transfer(group_id uuid, new_branches uuid[] default '{}') returns branch_asset_logs
language plpgsql set search_path = public, app as $$
declare
  known branch_asset_logs;
  sent branch_asset_logs;
begin
  select * into known from branch_asset_logs
  where transfer_group_id = group_id and type = 'transfer_out' and pharmacy_id = my_pharmacy();
  perform lock_branches(array[known.branch_id, known.counterparty_branch_id] || new_branches);
  -- Somebody may have changed it while this call waited.
  select * into sent from branch_asset_logs
  where id = known.id and not is_deleted
    and (branch_id, counterparty_branch_id) = (known.branch_id, known.counterparty_branch_id);
  return sent;
end $$;

create function app.check_transfer_status(sent branch_asset_logs, status text) returns void language plpgsql as $$
begin
  if sent.transfer_status is distinct from status then
    raise exception 'Transfer allaqachon ko''rib chiqilgan';
  end if;
end $$;

-- `known` is the sender's row of a transfer that is corrected: a branch that stays on its side may have closed since.
create function app.check_transfer_sides(from_branch uuid, to_branch uuid, amount numeric, known branch_asset_logs default null) returns void
language plpgsql set search_path = public, app as $$
begin
  if from_branch = to_branch then
    raise exception 'Filial bir xil bo''lmasligi kerak';
  elsif coalesce(amount, 0) <= 0 then
    raise exception 'Musbat summa kiriting';
  elsif exists (
    select from (values (from_branch, known.branch_id), (to_branch, known.counterparty_branch_id)) side (branch, before)
    where branch is distinct from before and not exists (
      select from branch_assets a join branches b on b.id = a.branch_id
      where b.id = branch and b.pharmacy_id = my_pharmacy() and b.archived_at is null and a.initial_amount > 0
    )
  ) then
    raise exception 'Filial qoldig‘i sozlanmagan';
  end if;
end $$;

create function app.check_reserve_covers(branch uuid, amount numeric) returns void language plpgsql set search_path = public, app as $$
begin
  if amount > (select current_balance from branch_assets where branch_id = branch) then
    raise exception 'Balans yetarli emas';
  end if;
end $$;

create function app.recompute_transfer(transfer branch_asset_logs) returns void language plpgsql set search_path = public, app as $$
begin
  perform recompute_reserve(transfer.branch_id, transfer.sana);
  perform recompute_reserve(transfer.counterparty_branch_id, transfer.sana);
end $$;

create function get_transfer_targets() returns table (branch_id uuid, nom text, is_initialized boolean, current_balance numeric)
language sql stable security definer set search_path = public, app as $$
  select b.id, b.nom, coalesce(a.initial_amount > 0, false),
    case when is_director() or b.id = managed_branch() then a.current_balance end
  from branches b left join branch_assets a on a.branch_id = b.id
  where b.pharmacy_id = my_pharmacy() and b.is_active and b.archived_at is null and my_role() in ('direktor', 'menejer')
  order by b.nom
$$;
comment on function get_transfer_targets is '@nullable current_balance';

create function transfer_branch_asset(
  _from_branch uuid, _to_branch uuid, _amount numeric, _note text, _device_info jsonb, p_client_event_id uuid default null
) returns jsonb language plpgsql security definer set search_path = public, app as $$
declare
  group_id uuid := coalesce(p_client_event_id, gen_random_uuid());
begin
  perform check_right(is_own_branch(_from_branch) and (is_director() or _from_branch = managed_branch()));
  perform lock_branches(array[_from_branch, _to_branch]);
  if not exists (select from branch_asset_logs where transfer_group_id = group_id and created_by = auth.uid()) then
    perform check_transfer_sides(_from_branch, _to_branch, _amount);
    perform check_reserve_covers(_from_branch, _amount);
    insert into branch_asset_logs (
      branch_id, counterparty_branch_id, type, amount, delta, balance_before, balance_after, note, transfer_status, transfer_group_id, created_by
    )
    select side.branch, side.other, side.type, _amount, side.delta, a.current_balance, a.current_balance, nullif(btrim(_note), ''),
      'pending', group_id, auth.uid()
    from (values
      (_from_branch, _to_branch, 'transfer_out', -_amount),
      (_to_branch, _from_branch, 'transfer_in', _amount)
    ) side (branch, other, type, delta) join branch_assets a on a.branch_id = side.branch;
  end if;
  return jsonb_build_object(
    'group_id', group_id, 'from_balance', (select current_balance from branch_assets where branch_id = _from_branch)
  );
end $$;

create function approve_branch_transfer(_group_id uuid, _device_info jsonb) returns void
language plpgsql security definer set search_path = public, app as $$
declare
  sent branch_asset_logs := lock_transfer(_group_id);
begin
  perform check_right(is_director() or sent.counterparty_branch_id = managed_branch());
  perform check_transfer_status(sent, 'pending');
  -- A branch may close while its goods are on their way.
  if not (has_reserve(sent.branch_id) and has_reserve(sent.counterparty_branch_id)) then
    raise exception 'Filial qoldig‘i sozlanmagan';
  end if;
  perform check_reserve_covers(sent.branch_id, sent.amount);
  -- The goods move now, and what lay there on the days before stays as it was.
  update branch_asset_logs set transfer_status = 'approved', approved_by = auth.uid(), approved_at = app_now(), sana = app_today()
  where transfer_group_id = _group_id;
  -- Before a count of today they would be lost in it.
  if (select bool_or(is_counted_since(side)) from branch_asset_logs side where transfer_group_id = _group_id) then
    update branch_asset_logs set created_at = app_now() where transfer_group_id = _group_id;
  end if;
  perform recompute_transfer(sent);
  perform tell_event(branch, 'transfer', 'Transfer: ' || transfer_in_words(sent)) from unnest(array[sent.branch_id, sent.counterparty_branch_id]) branch;
end $$;

create function reject_branch_transfer(_group_id uuid, _reason text, _device_info jsonb) returns void
language plpgsql security definer set search_path = public, app as $$
declare
  sent branch_asset_logs := lock_transfer(_group_id);
begin
  perform check_right(is_director() or sent.counterparty_branch_id = managed_branch());
  perform check_transfer_status(sent, 'pending');
  update branch_asset_logs set transfer_status = 'rejected', reject_reason = btrim(_reason) where transfer_group_id = _group_id;
end $$;

create function cancel_branch_transfer(_group_id uuid, _device_info jsonb) returns void
language plpgsql security definer set search_path = public, app as $$
declare
  sent branch_asset_logs := lock_transfer(_group_id);
begin
  perform check_right(is_director() or sent.branch_id = managed_branch());
  perform check_transfer_status(sent, 'pending');
  update branch_asset_logs set transfer_status = 'cancelled', cancelled_by = auth.uid(), cancelled_at = app_now()
  where transfer_group_id = _group_id;
end $$;

create function reverse_branch_transfer(_group_id uuid, _reason text, _device_info jsonb) returns void
language plpgsql security definer set search_path = public, app as $$
declare
  sent branch_asset_logs := lock_transfer(_group_id);
begin
  perform check_right(is_director());
  perform check_transfer_status(sent, 'approved');
  update branch_asset_logs set transfer_status = 'reversed', reversed_by = auth.uid(), reversed_at = app_now()
  where transfer_group_id = _group_id;
  perform recompute_transfer(sent);
  -- The reversed rows count no more, so these only tell of it. Where the goods were counted since, they go back by these.
  perform write_reserve(
    branch_id, 'adjust', amount, case when is_counted_since(side) then -delta else 0 end, app_today(),
    'Transfer qaytarildi: ' || btrim(_reason)
  ) from branch_asset_logs side where transfer_group_id = _group_id;
  perform tell_transfer_correction('Transfer qaytarildi', sent);
end $$;

-- The director's corrections name both rows; two that are not the live rows of one transfer are none.
create function app.lock_transfer_pair(out_id uuid, in_id uuid, new_branches uuid[] default '{}') returns branch_asset_logs
language plpgsql set search_path = public, app as $$
declare
  sent branch_asset_logs := lock_transfer((select transfer_group_id from branch_asset_logs where id = out_id), new_branches);
begin
  if sent.id is distinct from out_id
    or not exists (
      select from branch_asset_logs
      where id = in_id and type = 'transfer_in' and transfer_group_id = sent.transfer_group_id and not is_deleted
    ) then
    raise exception 'Yozuv topilmadi';
  end if;
  return sent;
end $$;

-- The managers of the branches whose reserve a correction changes.
create function app.tell_transfer_correction(title text, old branch_asset_logs, changed branch_asset_logs default null) returns void
language plpgsql set search_path = public, app as $$
declare
  before text := transfer_in_words(old);
  after text := transfer_in_words(changed);
begin
  perform notify(manager_user_id, 'warning', title, concat_ws(' ⇒ ', before, after), '/transfers')
  from branches
  where id in (old.branch_id, old.counterparty_branch_id, changed.branch_id, changed.counterparty_branch_id)
    and manager_user_id <> auth.uid() and old.transfer_status in ('pending', 'approved') and before is distinct from after;
end $$;

create function app.transfer_in_words(sent branch_asset_logs) returns text language plpgsql stable set search_path = public, app as $$
begin
  return (
    select format('%s → %s, %s', sender.nom, receiver.nom, som(sent.amount)) from branches sender, branches receiver
    where sender.id = sent.branch_id and receiver.id = sent.counterparty_branch_id
  );
end $$;

create function edit_transfer_pair(
  _out_log_id uuid, _in_log_id uuid, _new_amount numeric, _new_from_branch uuid, _new_to_branch uuid, _new_note text,
  _seen jsonb default null -- amount, branch_id, counterparty_branch_id and note
) returns void language plpgsql security definer set search_path = public, app as $$
declare
  old branch_asset_logs;
  changed branch_asset_logs;
begin
  perform check_right(is_director());
  old := lock_transfer_pair(_out_log_id, _in_log_id, array[_new_from_branch, _new_to_branch]);
  changed := jsonb_populate_record(old, merge_changes(to_jsonb(old), _seen, jsonb_build_object(
    'amount', _new_amount, 'branch_id', _new_from_branch, 'counterparty_branch_id', _new_to_branch, 'note', nullif(btrim(_new_note), '')
  )));
  perform check_transfer_sides(changed.branch_id, changed.counterparty_branch_id, changed.amount, old);
  if old.transfer_status in ('pending', 'approved') and (changed.branch_id <> old.branch_id or changed.amount > old.amount) then
    -- What an approved transfer has moved counts as given back first.
    perform check_reserve_covers(changed.branch_id, changed.amount - case
      when old.transfer_status = 'pending' then 0
      when changed.branch_id = old.branch_id then old.amount
      when changed.branch_id = old.counterparty_branch_id then -old.amount
      else 0
    end);
  end if;
  update branch_asset_logs
  set amount = changed.amount, delta = case type when 'transfer_out' then -changed.amount else changed.amount end,
    branch_id = case type when 'transfer_out' then changed.branch_id else changed.counterparty_branch_id end,
    counterparty_branch_id = case type when 'transfer_out' then changed.counterparty_branch_id else changed.branch_id end,
    note = changed.note
  where id in (_out_log_id, _in_log_id);
  if old.transfer_status = 'approved' then
    perform recompute_transfer(old);
    perform recompute_transfer(changed);
  end if;
  perform tell_transfer_correction('Transfer tuzatildi', old, changed);
end $$;

create function delete_transfer_pair(_out_log_id uuid, _in_log_id uuid, _reason text) returns void
language plpgsql security definer set search_path = public, app as $$
declare
  sent branch_asset_logs;
begin
  perform check_right(is_director());
  sent := lock_transfer_pair(_out_log_id, _in_log_id);
  perform write_audit(
    'SOFT_DELETE', 'branch_asset_logs', _out_log_id::text, _reason, audited_row('branch_asset_logs', _out_log_id::text, _reason)
  );
  update branch_asset_logs set is_deleted = true where id in (_out_log_id, _in_log_id);
  perform recompute_transfer(sent);
  perform tell_transfer_correction('Transfer o''chirildi', sent);
end $$;

grant execute on function get_transfer_targets, transfer_branch_asset, approve_branch_transfer, reject_branch_transfer,
  cancel_branch_transfer, reverse_branch_transfer, edit_transfer_pair, delete_transfer_pair to authenticated;

-- expired_products: the value of a branch's expired goods, one row a month -------------------------------------------------

create policy access on expired_products using ((select is_director()) or branch_id = (select managed_branch()));
-- Nobody deletes: a wrong month is entered again.
grant
  insert (id, branch_id, year, month, amount, sana, note, created_by),
  update (id, branch_id, year, month, amount, sana, note, created_by)
on expired_products to authenticated;

create function app.expired_goods_leave_reserve() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform post_reserve(new.branch_id, 'expired', new.amount, -new.amount, new.sana, new.note, id => new.reserve_row);
  perform tell_event(
    new.branch_id, 'expired', format('Muddati o''tgan tovar (%s.%s): %s', lpad(new.month::text, 2, '0'), new.year, som(new.amount))
  );
  return null;
end $$;
create trigger "3_reserve" after insert on expired_products for each row execute function app.expired_goods_leave_reserve();

-- A second entry of a month changes the month's row. What was gone when the reserve was set up or counted does not leave it again.
create function app.expired_goods_correct_reserve() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  written branch_asset_logs;
  gone numeric;
begin
  perform lock_branches(array[old.branch_id, new.branch_id]);
  perform tell_author('expired_products', to_jsonb(old), new.amount, null);
  select * into written from branch_asset_logs where id = old.reserve_row and not is_deleted;
  if new.branch_id <> old.branch_id then
    perform drop_reserve(old.reserve_row);
    new.gone_before := 0;
  elsif found and not is_counted_since(written) then
    gone := greatest(new.amount - old.gone_before, 0);
    perform change_reserve(written.id, new.branch_id, gone, -gone, new.sana);
    update branch_asset_logs set note = new.note where id = written.id and note is distinct from new.note;
    return new;
  elsif new.amount = old.amount then
    return new;
  else
    new.gone_before := old.amount;
  end if;
  new.reserve_row := gen_random_uuid();
  gone := greatest(new.amount - new.gone_before, 0);
  perform post_reserve(new.branch_id, 'expired', gone, -gone, new.sana, new.note, id => new.reserve_row);
  return new;
end $$;
create trigger "3_correct_reserve" before update on expired_products for each row execute function app.expired_goods_correct_reserve();
