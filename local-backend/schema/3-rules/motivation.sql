-- Campaigns for a medicine -----------------------------------------------------------------------------------------------
-- Whoever changes a campaign, its units or its payouts locks it first: two people must not sell the same unit or pay the same bonus.

-- Staff see the campaigns of every branch: they may have sold in another one before.
create policy read on motivation_campaigns for select using (true);
-- Only a campaign that takes its units from another one begins with none.
create policy open_own on motivation_campaigns for insert with check (
  created_by = (select auth.uid()) and total_quantity > 0
    and ((select is_director()) or branch_id = (select managed_branch()))
);
create policy delete_by_director on motivation_campaigns for update using ((select is_director()));
grant
  insert (
    id, branch_id, medicine_name, image_url, total_quantity, remaining_quantity, bonus_per_unit, start_date, end_date, status, created_by
  ),
  update (is_deleted)
on motivation_campaigns to authenticated;

-- What a colleague has sold tells what he earns.
create policy read on motivation_serials for select using (
  (select my_role()) in ('direktor', 'menejer') or status <> 'sold' or sold_by = (select auth.uid())
);
create policy read on motivation_serial_events for select using (
  (select my_role()) in ('direktor', 'menejer') or actor_id = (select auth.uid())
);
create policy read on motivation_sales for select using ((select my_role()) in ('direktor', 'menejer') or employee_id = (select auth.uid()));
create policy read on motivation_returns for select using ((select my_role()) in ('direktor', 'menejer') or employee_id = (select auth.uid()));
create policy read on motivation_fraud_attempts for select using ((select my_role()) in ('direktor', 'menejer'));
create policy read on motivation_payouts for select using (
  (select my_role()) in ('direktor', 'menejer') or employee_id = (select auth.uid())
);

-- What an employee has earned in a campaign and not yet been paid: below 0 when units came back after the payment. Without an employee
-- what is owed to them together: who got too much takes nothing from the others.
create function app.unpaid_bonus(campaign uuid, employee uuid default null) returns numeric
language plpgsql stable set search_path = public, app as $$
begin
  return (
    select coalesce(sum(case when employee is null then greatest(unpaid, 0) else unpaid end), 0) from (
      select sum(amount) as unpaid from (
        select employee_id, bonus_amount as amount from motivation_sales where campaign_id = campaign
        union all
        select employee_id, -returned_bonus from motivation_returns where campaign_id = campaign
        union all
        select employee_id, -amount from motivation_payouts where campaign_id = campaign and not is_deleted
      ) entries
      where employee is null or employee_id = employee
      group by employee_id
    ) employees
  );
end $$;

-- No list leads to a deleted campaign, so what it still owes anybody could never be paid.
create function app.keep_owing_campaign() returns trigger language plpgsql security definer set search_path = public, app as $$
declare
  owed numeric := unpaid_bonus(new.id);
begin
  if owed > 0 then
    raise exception 'To''lanmagan bonus bor: % so''m. Avval uni to''lang yoki motivni arxivlang',
      to_char(floor(owed), 'FM999,999,999,999,990');
  end if;
  return new;
end $$;
create trigger "1_owing" before update of is_deleted on motivation_campaigns for each row
  when (new.is_deleted and not old.is_deleted) execute function app.keep_owing_campaign();

-- The status follows from everything else, so nobody sets it.
create function app.campaign_status(campaign motivation_campaigns) returns text
language plpgsql stable set search_path = public, app as $$
begin
  return case
    when campaign.archived_at is not null then 'archived'
    when campaign.remaining_quantity > 0 then case when campaign.start_date > app_today() then 'pending' else 'active' end
    when unpaid_bonus(campaign.id) > 0 then 'payment_pending'
    else 'sold_out'
  end;
end $$;

create function app.keep_campaign_status() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  new.status := campaign_status(new);
  return new;
end $$;
create trigger "2_status" before insert or update on motivation_campaigns for each row execute function app.keep_campaign_status();

-- Writes only what really changes: the selling pages ask for this at every visit, and read again after every change of a campaign. One
-- that somebody is just changing gets its status from him.
create function app.refresh_campaigns(campaigns uuid[]) returns void language plpgsql set search_path = public, app as $$
begin
  -- An update waits for its turn to write even when it changes nothing.
  if not exists (select from motivation_campaigns c where id = any (campaigns) and status <> campaign_status(c)) then
    return;
  end if;
  update motivation_campaigns c set status = campaign_status(c)
  where id in (
    select id from motivation_campaigns c where id = any (campaigns) and status <> campaign_status(c) for update skip locked
  );
end $$;

create function sync_motivation_statuses() returns void language plpgsql security definer set search_path = public, app as $$
begin
  perform refresh_campaigns(array(select id from motivation_campaigns where pharmacy_id = my_pharmacy()));
end $$;

create function app.lock_campaign(campaign uuid) returns motivation_campaigns language plpgsql set search_path = public, app as $$
declare
  locked motivation_campaigns;
begin
  perform take_turn();
  select * into locked from motivation_campaigns where id = campaign and pharmacy_id = my_pharmacy() for update;
  return locked;
end $$;

create function app.lock_managed_campaign(campaign uuid) returns motivation_campaigns language plpgsql set search_path = public, app as $$
declare
  locked motivation_campaigns;
begin
  perform check_right(my_role() in ('direktor', 'menejer'));
  locked := lock_campaign(campaign);
  if locked.id is null then
    raise exception 'Motiv topilmadi';
  end if;
  perform check_right(is_director() or locked.branch_id = managed_branch());
  return locked;
end $$;

-- Units ------------------------------------------------------------------------------------------------------------------
-- A unit keeps its number and its first campaign, its root, wherever it is moved. Whoever adds or moves units locks the root before any
-- other campaign: no number is given twice, and two transfers never wait for each other.

-- A campaign that has given all its units away has its root in common with those that took them.
create function app.root_of(campaign uuid) returns uuid language plpgsql stable set search_path = public, app as $$
begin
  return coalesce(
    (select root_campaign_id from motivation_serials where campaign_id = campaign limit 1),
    (select root_campaign_id from campaign_transfers join motivation_serials on campaign_id = target_campaign_id
      where source_campaign_id = campaign limit 1),
    campaign
  );
end $$;

create function app.lock_root(campaign uuid) returns uuid language plpgsql set search_path = public, app as $$
declare
  root uuid := root_of(campaign);
begin
  perform lock_campaign(root);
  return root;
end $$;

-- A campaign that only ran out goes on with the next unit that comes. One that was ended by hand has free units, and stays so.
create function app.takes_units(campaign motivation_campaigns) returns boolean language plpgsql stable set search_path = public, app as $$
begin
  return campaign.remaining_quantity > 0
    or not exists (select from motivation_serials where campaign_id = campaign.id and status = 'available');
end $$;

create function app.log_units(
  units uuid[], event text, from_branch uuid default null, to_branch uuid default null, note text default null
) returns void language plpgsql set search_path = public, app as $$
begin
  insert into motivation_serial_events (pharmacy_id, serial_id, event_type, actor_id, from_branch_id, to_branch_id, note)
  select s.pharmacy_id, s.id, event, auth.uid(), from_branch, to_branch, nullif(btrim(log_units.note), '')
  from motivation_serials s where id = any (units) order by serial_no;
end $$;

create function app.add_units(campaign motivation_campaigns, root uuid, first_no numeric, last_no numeric) returns void
language plpgsql set search_path = public, app as $$
declare
  added uuid[];
begin
  with units as (
    insert into motivation_serials (pharmacy_id, campaign_id, root_campaign_id, serial_no)
    select campaign.pharmacy_id, campaign.id, root, n from generate_series(first_no::int, last_no::int) n
    returning id
  )
  select array_agg(id) into added from units;
  perform log_units(added, 'created', to_branch => campaign.branch_id);
end $$;

-- A bonus typed as the number of units would keep the backend busy for minutes, and half a unit can never be sold.
create function app.check_quantity(quantity numeric) returns void language plpgsql as $$
begin
  if (quantity between 0 and 10000 and quantity = trunc(quantity)) is not true then
    raise exception 'Miqdorni kiriting';
  end if;
end $$;

create function app.begin_campaign() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform check_quantity(new.total_quantity);
  new.remaining_quantity := new.total_quantity;
  return new;
end $$;
create trigger "1_begin" before insert on motivation_campaigns for each row execute function app.begin_campaign();

create function app.number_units() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform add_units(new, new.id, 1, new.total_quantity);
  return null;
end $$;
create trigger "3_units" after insert on motivation_campaigns for each row
  when (new.total_quantity > 0) execute function app.number_units();

-- A manager sells too: the bonus that he sets in his branch is also his own.
create function app.bonus_is_told() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if new.branch_id = managed_branch() then
    perform notify(
      director, 'warning', case tg_op when 'INSERT' then 'Yangi motiv' else 'Motiv bonusi o''zgartirildi' end,
      format('%s: %s. Kim: %s', new.medicine_name, concat_ws(' → ', som(old.bonus_per_unit), som(new.bonus_per_unit)), name_of(auth.uid())),
      '/motivation/' || new.id
    ) from directors_of(new.pharmacy_id) director;
  end if;
  return null;
end $$;
create trigger "4_tell" after insert on motivation_campaigns for each row execute function app.bonus_is_told();
create trigger "4_tell_change" after update on motivation_campaigns for each row
  when (old.bonus_per_unit <> new.bonus_per_unit) execute function app.bonus_is_told();

create function set_motivation_status(_id uuid, _action text) returns void
language plpgsql security definer set search_path = public, app as $$
begin
  perform lock_managed_campaign(_id);
  case _action
    when 'pause' then update motivation_campaigns set paused_at = app_now() where id = _id;
    when 'resume' then update motivation_campaigns set paused_at = null where id = _id;
    when 'finish' then update motivation_campaigns set remaining_quantity = 0 where id = _id;
    when 'archive' then perform archive_entity('motivation', _id, null);
    else raise exception 'Noma''lum amal';
  end case;
end $$;

create function update_motivation_campaign(
  _id uuid, _name text, _bonus numeric, _total_qty numeric, _start date, _end date,
  _image_url text, -- null keeps the picture
  _seen jsonb default null -- the same values by the names of their columns
) returns void language plpgsql security definer set search_path = public, app as $$
declare
  root uuid := lock_root(_id);
  campaign motivation_campaigns := lock_managed_campaign(_id);
  changed motivation_campaigns := jsonb_populate_record(campaign, merge_changes(to_jsonb(campaign), _seen, jsonb_build_object(
    'medicine_name', btrim(_name), 'bonus_per_unit', _bonus, 'total_quantity', _total_qty, 'start_date', _start, 'end_date', _end,
    'image_url', coalesce(_image_url, _seen ->> 'image_url', campaign.image_url)
  )));
  added numeric := 0;
  highest int;
begin
  if coalesce(changed.medicine_name, '') = '' then
    raise exception 'Dori nomini kiriting';
  elsif (changed.bonus_per_unit > 0) is not true then
    raise exception 'Bonus miqdorini kiriting';
  elsif (changed.start_date <= changed.end_date) is not true then
    raise exception 'Tugash sanasi noto''g''ri';
  end if;

  -- An older campaign may have more units than a new one can get.
  if changed.total_quantity is distinct from campaign.total_quantity then
    if campaign.status not in ('pending', 'active') then
      raise exception 'Motiv yakunlangan, miqdorini o''zgartirib bo''lmaydi';
    end if;
    perform check_quantity(nullif(changed.total_quantity, 0));
    added := changed.total_quantity - campaign.total_quantity;
  end if;
  if added > 0 then
    select max(serial_no) into highest from motivation_serials where root_campaign_id = root;
    perform add_units(campaign, root, highest + 1, highest + added);
  elsif added < 0 then
    if -added > campaign.remaining_quantity then
      raise exception 'Sotilgan donalardan kam miqdor kiritib bo''lmaydi';
    end if;
    delete from motivation_serials where id in (
      select id from motivation_serials where campaign_id = _id and status = 'available' order by serial_no desc limit -added::int
    );
  end if;

  update motivation_campaigns set
    medicine_name = changed.medicine_name, bonus_per_unit = changed.bonus_per_unit, start_date = changed.start_date,
    end_date = changed.end_date, image_url = changed.image_url,
    total_quantity = total_quantity + added, remaining_quantity = remaining_quantity + added
  where id = _id;
end $$;

-- Sales and returns --------------------------------------------------------------------------------------------------------

-- Whether the user once returned this unit after a colleague had sold it: with a sale of his own he would take the colleague's bonus.
create function app.has_taken_from_colleague(unit uuid) returns boolean language sql stable set search_path = public, app as $$
  select exists (
    select from (
      select event_type, actor_id, lag(actor_id) over (order by id) as seller
      from motivation_serial_events where serial_id = unit and event_type in ('sold', 'returned')
    ) events
    where event_type = 'returned' and actor_id = auth.uid() and seller <> auth.uid()
  )
$$;

-- Who sells the number for which he was refused had the unit in his hand all the time: a colleague had mistyped his own. And one wrong
-- number right before the right one is a slip of the finger, however often it was tried. Who guesses tries several.
create function app.forgive_attempts(campaign uuid, sold_no int) returns void language plpgsql set search_path = public, app as $$
declare
  latest int[] := array(
    select distinct attempted_serial from motivation_fraud_attempts
    where campaign_id = campaign and employee_id = auth.uid() and created_at > app_now() - interval '5 minutes'
  );
begin
  delete from motivation_fraud_attempts
  where campaign_id = campaign and employee_id = auth.uid() and (attempted_serial = sold_no or array[attempted_serial] = latest);
end $$;

-- A refusal is an answer and no error, which would undo the record of the attempt.
create function record_motivation_sale_by_serial(_campaign_id uuid, _serial_no int) returns jsonb
language plpgsql security definer set search_path = public, app as $$
declare
  campaign motivation_campaigns;
  unit motivation_serials;
  elsewhere text;
  refusal record;
  sale uuid;
begin
  perform check_right(my_role() in ('menejer', 'xodim'));
  campaign := lock_campaign(_campaign_id);
  select * into unit from motivation_serials where campaign_id = campaign.id and serial_no = _serial_no;
  if unit.id is null then
    select concat_ws(': ', 'Bu raqam boshqa filialga tegishli', nom) into elsewhere
    from motivation_serials s join motivation_campaigns c on c.id = campaign_id left join branches b on b.id = branch_id
    where root_campaign_id = root_of(campaign.id) and serial_no = _serial_no;
  end if;

  select code, reason into refusal from (values
    (1, coalesce(_serial_no, 0) <= 0, 'invalid_serial', 'Motiv raqami noto''g''ri'),
    (2, campaign.id is null or campaign.is_deleted, 'campaign_missing', 'Motiv topilmadi'),
    -- The unit may still lie here while the books have it in another branch.
    (3, elsewhere is not null, null, elsewhere),
    -- A colleague may have mistyped his own number. Who takes the unit back in his place cannot sell it any more.
    (4, unit.status = 'sold', 'serial_duplicate', 'Bu raqam allaqachon sotilgan' || case when unit.sold_by <> auth.uid()
      then format('. Sotgan: %s. Xato bo''lsa, o''zi qaytarsin', name_of(unit.sold_by)) else '' end),
    (5, campaign.status in ('archived', 'payment_pending'), 'motiv_finished', 'Motiv yakunlangan'),
    (6, campaign.remaining_quantity <= 0, 'sold_out', 'Motivda dona qolmagan'),
    (7, campaign.paused_at is not null, 'motiv_paused', 'Motiv to''xtatilgan'),
    (8, app_today() < campaign.start_date, 'not_started', 'Motiv hali boshlanmagan'),
    (9, app_today() > campaign.end_date, 'expired', 'Motiv muddati tugagan'),
    -- Who has sold from it before he moved to another branch still has its button.
    (10, (coalesce(campaign.branch_id, my_branch()) = my_branch()) is not true, case when not exists (
      select from motivation_sales where campaign_id = campaign.id and employee_id = auth.uid()
    ) then 'wrong_branch' end, 'Bu motiv sizning filialingizga tegishli emas'),
    (11, unit.id is null, 'serial_not_exists', 'Bu raqam ushbu motivda yo''q'),
    (12, has_taken_from_colleague(unit.id), null, 'Hamkasbingiz sotgan bu donani siz qaytargansiz, endi uni boshqa xodim sotadi')
  ) checks (place, applies, code, reason)
  where applies order by place limit 1;
  if found then
    -- Without a code it may be an honest mistake.
    if refusal.code is not null then
      insert into motivation_fraud_attempts (campaign_id, employee_id, attempted_serial, reason_code, reason)
      values (_campaign_id, auth.uid(), _serial_no, refusal.code, refusal.reason);
    end if;
    return jsonb_build_object('success', false, 'reason', refusal.reason);
  end if;

  insert into motivation_sales (campaign_id, employee_id, branch_id, quantity, bonus_amount)
  values (campaign.id, auth.uid(), my_branch(), 1, campaign.bonus_per_unit)
  returning id into sale;
  update motivation_serials set status = 'sold', sold_by = auth.uid(), sold_at = app_now(), sale_id = sale where id = unit.id;
  perform log_units(array[unit.id], 'sold', to_branch => my_branch());
  update motivation_campaigns set remaining_quantity = remaining_quantity - 1 where id = campaign.id;
  perform forgive_attempts(campaign.id, _serial_no);
  return jsonb_build_object(
    'success', true, 'is_last', campaign.remaining_quantity = 1, 'bonus', campaign.bonus_per_unit, 'medicine_name', campaign.medicine_name
  );
end $$;

-- Whoever takes a unit back may sell another one himself: the seller hears of it, and the directors, who pay both.
create function app.tell_return(sale motivation_sales, quantity numeric, units uuid[], bonus numeric) returns void
language plpgsql set search_path = public, app as $$
declare
  medicine text := (select medicine_name from motivation_campaigns where id = sale.campaign_id);
  numbers text := (select string_agg('№' || serial_no, ', ' order by serial_no) from motivation_serials where id = any (units));
  what text := format('%s, %s', medicine, coalesce(numbers, trim_scale(quantity) || ' dona'));
  colleague text := name_of(auth.uid());
begin
  perform notify(
    sale.employee_id, 'warning', 'Motiv qaytarildi',
    format('%s siz sotgan donani qaytardi: %s. Bonusingizdan %s ayrildi.', colleague, what, som(bonus)), '/motivation/employee'
  );
  perform notify(
    director, 'info', 'Motiv qaytarildi',
    format('%s hamkasbi sotgan donani qaytardi: %s. Sotgan: %s, bonusidan %s ayrildi.', colleague, what, name_of(sale.employee_id), som(bonus)),
    '/motivation/' || sale.campaign_id
  ) from directors_of(sale.pharmacy_id) director where director <> auth.uid();
end $$;

-- Takes units of a sale back, with the bonus that they earned its seller, whoever records it. They can be sold again unless the campaign
-- was ended by hand. Older sales are of several units, which share a bonus in whole so'm; the last one takes what is left of it.
create function app.take_units_back(
  sale motivation_sales, quantity numeric, units uuid[], reason text, id uuid default gen_random_uuid()
) returns numeric language plpgsql set search_path = public, app as $$
declare
  bonus numeric;
begin
  select case when quantity = units_left then bonus_left else round(bonus_left * quantity / units_left) end into bonus
  from (
    select sale.quantity - coalesce(sum(returned_quantity), 0) as units_left, sale.bonus_amount - coalesce(sum(returned_bonus), 0) as bonus_left
    from motivation_returns where motivation_sale_id = sale.id
  ) rest;
  insert into motivation_returns (
    id, campaign_id, motivation_sale_id, employee_id, branch_id, returned_quantity, returned_bonus, reason
  ) values (
    id, sale.campaign_id, sale.id, sale.employee_id, sale.branch_id, quantity, bonus, nullif(btrim(reason), '')
  );
  update motivation_campaigns c set remaining_quantity = remaining_quantity + case when takes_units(c) then quantity else 0 end
  where c.id = sale.campaign_id;
  update motivation_serials s set status = 'available', sold_by = null, sold_at = null, sale_id = null where s.id = any (units);
  perform log_units(units, 'returned', from_branch => sale.branch_id, note => reason);
  if sale.employee_id <> auth.uid() then
    perform tell_return(sale, quantity, units, bonus);
  end if;
  return bonus;
end $$;

create function record_motivation_return(_sale_id uuid, _quantity numeric, _reason text, p_client_event_id uuid default null) returns void
language plpgsql security definer set search_path = public, app as $$
declare
  sale motivation_sales;
  rest numeric;
begin
  select * into sale from motivation_sales where id = _sale_id and pharmacy_id = my_pharmacy();
  if not found then
    raise exception 'Yozuv topilmadi';
  end if;
  perform check_right(is_director() or sale.employee_id = auth.uid() or sale.branch_id = managed_branch());
  perform lock_campaign(sale.campaign_id);
  if exists (select from motivation_returns where id = p_client_event_id and motivation_sale_id = _sale_id) then
    return;
  end if;
  if (_quantity >= 1 and _quantity = trunc(_quantity)) is not true then
    raise exception 'Miqdor butun son bo''lishi kerak';
  end if;
  rest := sale.quantity - (select coalesce(sum(returned_quantity), 0) from motivation_returns where motivation_sale_id = _sale_id);
  if _quantity > rest then
    raise exception 'Faqat % dona qaytarish mumkin', trim_scale(rest);
  end if;
  perform take_units_back(
    sale, _quantity, array(select id from motivation_serials where sale_id = _sale_id order by serial_no limit _quantity::int), _reason,
    coalesce(p_client_event_id, gen_random_uuid())
  );
end $$;

create function record_motivation_return_by_serial(_campaign_id uuid, _serial_no int, _reason text) returns jsonb
language plpgsql security definer set search_path = public, app as $$
declare
  campaign motivation_campaigns;
  unit motivation_serials;
  sale motivation_sales;
  last_event text;
  refusal text;
begin
  perform check_right(may_write());
  campaign := lock_campaign(_campaign_id);
  select * into unit from motivation_serials where campaign_id = campaign.id and serial_no = _serial_no;
  select * into sale from motivation_sales where id = unit.sale_id;
  select event_type into last_event from motivation_serial_events where serial_id = unit.id order by id desc limit 1;
  refusal := case
    when unit.id is null then 'Bu raqam ushbu motivga tegishli emas'
    when last_event = 'returned' then 'Bu raqam avval qaytarilgan'
    when sale.id is null then 'Bu raqam hali sotilmagan'
    when not is_director() and sale.branch_id is distinct from my_branch() then 'Bu raqam sizning filialingizga tegishli emas'
  end;
  if refusal is not null then
    return jsonb_build_object('success', false, 'reason', refusal);
  end if;
  return jsonb_build_object('success', true, 'bonus_reverted', take_units_back(sale, 1, array[unit.id], _reason));
end $$;

-- Bucket motivation-medicines: <branch id>/<ms>_<file name> ------------------------------------------------------------------

create policy motivation_medicines_read on storage.objects for select using (bucket = 'motivation-medicines');
create policy motivation_medicines_add on storage.objects for insert with check (
  bucket = 'motivation-medicines' and (
    (select is_director()) and split_part(path, '/', 1) in (select id::text from branches)
      or split_part(path, '/', 1) = (select managed_branch())::text
  )
);
