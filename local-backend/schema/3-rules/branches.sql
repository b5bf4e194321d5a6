-- branches ---------------------------------------------------------------------------------------------------------------

create policy read on branches for select using (true);
create policy insert_by_director on branches for insert with check ((select is_director()));
create policy update_by_director on branches for update using ((select is_director()));
grant insert (id, nom, lat, lng, work_start, work_end), update (nom, lat, lng, work_start, work_end, image_url) on branches to authenticated;

create function app.open_branch() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  insert into branch_public_info (branch_id, pharmacy_id) values (new.id, new.pharmacy_id);
  insert into cash_ledger_balances (branch_id, pharmacy_id) values (new.id, new.pharmacy_id);
  return null;
end $$;
create trigger open_branch after insert on branches for each row execute function app.open_branch();

create function app.follow_branch_archive() returns trigger language plpgsql as $$
begin
  new.is_active := new.archived_at is null;
  return new;
end $$;
create trigger follow_archive before update on branches for each row
  when (old.archived_at is distinct from new.archived_at) execute function app.follow_branch_archive();

create function app.note_opening() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  insert into closures values (new.id, (old.archived_at at time zone 'Asia/Tashkent')::date, app_today());
  return null;
end $$;
create trigger note_opening after update on branches for each row
  when (old.archived_at is not null and new.archived_at is null) execute function app.note_opening();

create function app.was_closed(branch uuid, day date) returns boolean language plpgsql stable set search_path = public, app as $$
begin
  return exists (select from closures where branch_id = branch and closed_on <= day and day < opened_on);
end $$;

-- It owes the sale of each day but those on which it was closed, and its days of rest: nobody came to work, but on others of that week
-- they did. A branch that does not use attendance may have sold on each day.
create function app.owes_sale(branch branches, day date) returns boolean language plpgsql stable set search_path = public, app as $$
begin
  return not was_closed(branch.id, day) and not (
    extract(dow from day) = any (coalesce(nullif(branch.off_days, '{}'), '{0}')) and exists (
      select from attendance a
      where a.branch_id = branch.id and a.keldim_vaqt >= (day - 6)::timestamp at time zone 'Asia/Tashkent'
        and a.keldim_vaqt < (day + 7)::timestamp at time zone 'Asia/Tashkent'
      having bool_and((a.keldim_vaqt at time zone 'Asia/Tashkent')::date <> day)
    )
  );
end $$;

-- branch_events ----------------------------------------------------------------------------------------------------------

create policy read on branch_events for select using ((select is_director()));

create function app.tell_event(branch uuid, event_type text, title text) returns void
language plpgsql set search_path = public, app as $$
begin
  insert into branch_events (pharmacy_id, branch_id, event_type, title)
  select b.pharmacy_id, branch, tell_event.event_type, tell_event.title from branches b where b.id = branch;
end $$;

create function app.tell_manager_change() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  manager text := (select ism from profiles where user_id = new.manager_user_id and pharmacy_id = new.pharmacy_id);
begin
  perform tell_event(new.id, 'manager_change', coalesce('Filial menejeri: ' || manager, 'Filial menejersiz qoldi'));
  return null;
end $$;
create trigger "4_tell_manager" after update on branches for each row
  when (old.manager_user_id is distinct from new.manager_user_id) execute function app.tell_manager_change();

-- Clients are given the phone number of a branch's manager. He stays it as long as he manages there; then comes who has longest.
create function app.name_managers(changed uuid[]) returns void language sql set search_path = public, app as $$
  with named as (
    select id, (
      select user_id from profiles
      where branch_id = b.id and role = 'menejer' and status = 'approved' and archived_at is null and user_id is not null
      order by user_id is not distinct from b.manager_user_id desc, created_at, id limit 1
    ) as manager
    from branches b where id = any (changed)
  )
  update branches b set manager_user_id = manager from named where b.id = named.id and manager is distinct from manager_user_id
$$;

create function app.follow_manager() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform name_managers(array[old.branch_id, new.branch_id]);
  return null;
end $$;
create trigger follow_manager after insert or delete or update of role, branch_id, status, archived_at, employee_status on profiles
  for each row execute function app.follow_manager();
select app.name_managers(array(select id from branches));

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
  -- The goods move now. Before a count that was made while they waited they would be lost in it.
  if (select bool_or(is_counted_since(side)) from branch_asset_logs side where transfer_group_id = _group_id) then
    update branch_asset_logs set sana = app_today(), created_at = app_now() where transfer_group_id = _group_id;
  end if;
  update branch_asset_logs set transfer_status = 'approved', approved_by = auth.uid(), approved_at = app_now()
  where transfer_group_id = _group_id;
  perform recompute_transfer(sent);
  perform tell_event(side.branch, 'transfer', format('Transfer: %s → %s, %s', sender.nom, receiver.nom, som(sent.amount)))
  from branches sender, branches receiver, unnest(array[sender.id, receiver.id]) side (branch)
  where sender.id = sent.branch_id and receiver.id = sent.counterparty_branch_id;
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
end $$;

grant execute on function get_transfer_targets, transfer_branch_asset, approve_branch_transfer, reject_branch_transfer,
  cancel_branch_transfer, reverse_branch_transfer, edit_transfer_pair, delete_transfer_pair to authenticated;

-- Figures of a branch ----------------------------------------------------------------------------------------------------

-- Of the last 30 days: half for arrivals in time, half for days with a sale. Those on which it was closed don't count.
create function recompute_branch_rating(_branch_id uuid) returns numeric
language plpgsql security definer set search_path = public, app as $$
declare
  since date := app_today() - 29;
  in_time numeric := (
    select avg((status in ('normal', 'erta'))::int) from attendance
    where branch_id = _branch_id and keldim_vaqt >= since::timestamp at time zone 'Asia/Tashkent' and keldim_vaqt <= app_now()
  );
  with_sale numeric := (
    select count(distinct sana)::numeric / count(distinct day)
    from generate_series(since::timestamp, app_today(), '1 day') day
    join branches b on b.id = _branch_id
    left join sales s on s.branch_id = b.id and s.sana = day::date and not s.is_deleted
    where s.id is not null or owes_sale(b, day::date)
  );
  score numeric := round(50 * coalesce(in_time, 0) + 50 * with_sale, 1);
begin
  perform check_right(is_director() and is_own_branch(_branch_id));
  update branches set rating_score = score, rating_updated_at = app_now() where id = _branch_id;
  return score;
end $$;

-- One row a day, with the sales that the caller may read. Days without an end would keep the backend busy for ever.
create function get_branch_daily_summary(_branch_id uuid, _from date, _to date)
returns table (transaction_date date, total_sales numeric) language plpgsql stable set search_path = public, app as $$
begin
  if not isfinite(_from) or not isfinite(_to) or _to - _from > 3660 then
    raise exception 'Davr 10 yildan oshmasligi kerak';
  end if;
  return query
    select day::date, coalesce(sum(register_total(s)), 0)
    from generate_series(_from, _to, interval '1 day') day
    left join sales s on s.branch_id = _branch_id and s.sana = day::date and not s.is_deleted
    group by day order by day;
end $$;

grant execute on function recompute_branch_rating, get_branch_daily_summary to authenticated;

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

-- What customers see and send --------------------------------------------------------------------------------------------

create policy read on branch_public_info for select using ((select is_director()) or branch_id = (select managed_branch()));
create policy change on branch_public_info for update using ((select is_director()) or branch_id = (select managed_branch()));
grant update (display_name, image_url, address, phone, work_hours_text, about_text, lat, lng, public_id, qr_regenerated_at)
  on branch_public_info to authenticated;

create policy read on customer_submissions for select using ((select is_director()) or branch_id = (select managed_branch()));
create policy answer on customer_submissions for update using ((select is_director()) or branch_id = (select managed_branch()));
grant update (is_read, read_at, status) on customer_submissions to authenticated;

-- The branch behind a QR code; none for an old code or an archived branch.
create function app.public_branch(_public_id text) returns branches language sql stable security definer set search_path = public, app as $$
  select b from branches b join branch_public_info i on i.branch_id = b.id where i.public_id = _public_id and b.archived_at is null
$$;

create function get_branch_public_info(_public_id text) returns table (
  display_name text, image_url text, address text, work_hours_text text, phone text, about_text text, lat double precision, lng double precision
) language sql stable security definer set search_path = public, app as $$
  select coalesce(nullif(btrim(i.display_name), ''), b.nom), i.image_url, i.address, i.work_hours_text, i.phone, i.about_text, i.lat, i.lng
  from public_branch(_public_id) b join branch_public_info i on i.branch_id = b.id
$$;

create function list_branch_public_employees(_public_id text) returns table (user_id uuid, ism text, lavozim text, avatar_url text)
language sql stable security definer set search_path = public, app as $$
  select p.user_id, p.ism, p.role, p.avatar_url from profiles p
  where p.branch_id = (public_branch(_public_id)).id and p.user_id is not null
    and p.status = 'approved' and p.employee_status = 'active' and p.archived_at is null
  order by p.ism
$$;

create function get_public_pharmacy_name(_public_id text) returns text language sql stable security definer set search_path = public, app as $$
  select name from pharmacies where id = (public_branch(_public_id)).pharmacy_id
$$;

create function submit_customer_feedback(
  _public_id text, _kind text, _message text, _target_employee_id uuid, _rating int,
  _customer_name text, _customer_phone text, _photo_url text, _medicine_name text, _quantity text
) returns uuid language plpgsql security definer set search_path = public, app as $$
declare
  branch branches := public_branch(_public_id);
  submission uuid;
begin
  if branch.id is null then
    raise exception 'QR kod yaroqsiz';
  elsif _kind is null or _kind not in ('complaint', 'feedback', 'medicine_request') then
    raise exception 'Murojaat turi noto''g''ri';
  elsif _rating not between 1 and 5 then
    raise exception 'Baho 1 dan 5 gacha bo''lishi kerak';
  elsif length(_message) > 2000 or length(_customer_name) > 80 or length(_medicine_name) > 120 or length(_quantity) > 40 then
    raise exception 'Matn juda uzun';
  elsif _customer_phone !~ '^\+998 \d\d \d{3} \d\d \d\d$' then
    raise exception 'Telefon raqam formati noto‘g‘ri';
  elsif _photo_url is not null then
    -- The page takes none. Anybody could have the staff's phones open his own address, or read the photo of another branch's customer.
    raise exception 'Rasm qabul qilinmaydi';
  elsif (select count(*) from customer_submissions s where s.branch_id = branch.id and s.created_at > app_now() - interval '1 hour') >= 100 then
    -- No branch has so many customers who write: it is a machine, and the real messages would drown.
    raise exception 'Murojaatlar juda ko‘p. Keyinroq urinib ko‘ring';
  elsif _target_employee_id is not null
    and not exists (select from list_branch_public_employees(_public_id) e where e.user_id = _target_employee_id) then
    raise exception 'Xodim topilmadi';
  end if;

  -- Who got no answer sends the same again.
  select s.id into submission from customer_submissions s
  where s.branch_id = branch.id and s.created_at > app_now() - interval '2 minutes'
    and (s.kind, s.message, s.target_employee_id, s.rating, s.customer_name, s.customer_phone, s.photo_url, s.medicine_name, s.quantity)
      is not distinct from
      (_kind, _message, _target_employee_id, _rating, _customer_name, _customer_phone, _photo_url, _medicine_name, _quantity);
  if found then
    return submission;
  end if;

  insert into customer_submissions (
    pharmacy_id, branch_id, kind, message, target_employee_id, rating, customer_name, customer_phone, photo_url, medicine_name, quantity
  ) values (
    branch.pharmacy_id, branch.id, _kind, _message, _target_employee_id, _rating, _customer_name, _customer_phone, _photo_url,
    _medicine_name, _quantity
  ) returning id into submission;
  return submission;
end $$;

grant execute on function get_branch_public_info, list_branch_public_employees, get_public_pharmacy_name, submit_customer_feedback
  to anon, authenticated;
comment on function get_branch_public_info is '@nullable image_url, address, work_hours_text, phone, about_text, lat, lng';
comment on function list_branch_public_employees is '@nullable avatar_url';
comment on function get_public_pharmacy_name is '@nullable';

-- Buckets: branch-images <branch id>/cover.<ext>, customer-uploads ---------------------------------------------------------

create policy branch_images_read on storage.objects for select using (bucket = 'branch-images');
create policy branch_images_write on storage.objects using (
  bucket = 'branch-images' and (select is_director()) and split_part(path, '/', 1) in (select id::text from branches)
);
create policy customer_uploads_read on storage.objects for select using (
  bucket = 'customer-uploads' and path in (select photo_url from customer_submissions)
);
