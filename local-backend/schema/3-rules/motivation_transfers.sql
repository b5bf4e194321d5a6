-- Transfers to another branch -----------------------------------------------------------------------------------------------

create policy read on campaign_transfers for select using ((select my_role()) in ('direktor', 'menejer'));

create function app.check_receiving_branch(sender uuid, receiver uuid) returns void language plpgsql set search_path = public, app as $$
begin
  if sender = receiver then
    raise exception 'Bir xil filialga o''tkazib bo''lmaydi';
  elsif not exists (select from branches where id = receiver and pharmacy_id = my_pharmacy() and is_active and archived_at is null) then
    raise exception 'Filial topilmadi';
  end if;
end $$;

-- The units go on under the same bonus and days, so a campaign there with other ones cannot take them.
create function transfer_motivation_serials(_src_campaign_id uuid, _to_branch_id uuid, _serial_nos int[], _reason text) returns void
language plpgsql security definer set search_path = public, app as $$
declare
  root uuid := lock_root(_src_campaign_id);
  source motivation_campaigns := lock_managed_campaign(_src_campaign_id);
  target uuid;
  units uuid[];
  taken int;
begin
  perform check_receiving_branch(source.branch_id, _to_branch_id);
  if source.status not in ('pending', 'active') or source.is_deleted or source.paused_at is not null then
    raise exception 'Motiv sotuvda emas';
  end if;
  units := array(
    select id from motivation_serials where campaign_id = source.id and serial_no = any (_serial_nos) and status = 'available'
  );
  select min(n) into taken from unnest(_serial_nos) n
  where not exists (select from motivation_serials where id = any (units) and serial_no = n);
  if taken is not null then
    raise exception '№% raqami bo''sh emas', taken;
  elsif units = '{}' then
    raise exception 'Kamida bitta motiv raqamini tanlang';
  end if;

  select id into target from motivation_campaigns c
  where branch_id = _to_branch_id and takes_units(c) and archived_at is null and not is_deleted and paused_at is null
    and (bonus_per_unit, start_date, end_date) = (source.bonus_per_unit, source.start_date, source.end_date)
    and root_of(c.id) = root
  order by created_at, id limit 1 for update;
  if target is null then
    insert into motivation_campaigns (
      branch_id, medicine_name, image_url, total_quantity, remaining_quantity, bonus_per_unit, start_date, end_date, created_by
    ) values (
      _to_branch_id, source.medicine_name, source.image_url, 0, 0, source.bonus_per_unit, source.start_date, source.end_date, auth.uid()
    )
    returning id into target;
  end if;

  update motivation_serials set campaign_id = target where id = any (units);
  perform log_units(units, 'transferred', from_branch => source.branch_id, to_branch => _to_branch_id, note => _reason);
  update motivation_campaigns set
    total_quantity = total_quantity + moved, remaining_quantity = remaining_quantity + moved
  from (values (source.id, -cardinality(units)), (target, cardinality(units))) side (campaign, moved)
  where id = campaign;
  insert into campaign_transfers (
    kind, source_campaign_id, target_campaign_id, from_branch_id, to_branch_id, amount, reason, transferred_by
  ) values (
    'motiv', source.id, target, source.branch_id, _to_branch_id, cardinality(units), btrim(_reason), auth.uid()
  );
end $$;

-- Campaigns with the same name, percent and days belong together. All of them are locked, in a fixed order.
create function transfer_srog_campaign(_src_campaign_id uuid, _to_branch_id uuid, _amount numeric, _reason text) returns void
language plpgsql security definer set search_path = public, app as $$
declare
  source srog_campaigns;
  target uuid;
begin
  perform check_right(my_role() in ('direktor', 'menejer'));
  perform take_turn();
  perform from srog_campaigns
  where pharmacy_id = my_pharmacy() and (title, bonus_pct, start_date, end_date) = (
    select title, bonus_pct, start_date, end_date from srog_campaigns where id = _src_campaign_id
  )
  order by id for update;
  select * into source from srog_campaigns where id = _src_campaign_id and pharmacy_id = my_pharmacy();
  perform check_right(is_director() or source.branch_id = managed_branch());
  perform check_quick_sale(source, _amount);
  perform check_receiving_branch(source.branch_id, _to_branch_id);

  update srog_campaigns set total_amount = total_amount + _amount, remaining_amount = remaining_amount + _amount
  where id = (
    select id from srog_campaigns
    where branch_id = _to_branch_id and status = 'active'
      and (title, bonus_pct, start_date, end_date) = (source.title, source.bonus_pct, source.start_date, source.end_date)
    order by created_at, id limit 1
  )
  returning id into target;
  if target is null then
    insert into srog_campaigns (title, branch_id, total_amount, bonus_pct, start_date, end_date, note, created_by)
    values (
      source.title, _to_branch_id, _amount, source.bonus_pct, source.start_date, source.end_date, source.note, auth.uid()
    )
    returning id into target;
  end if;
  update srog_campaigns set
    total_amount = total_amount - _amount, remaining_amount = remaining_amount - _amount,
    status = case when remaining_amount = _amount then 'completed' else status end
  where id = source.id;
  insert into campaign_transfers (
    kind, source_campaign_id, target_campaign_id, from_branch_id, to_branch_id, amount, reason, transferred_by
  ) values (
    'srog', source.id, target, source.branch_id, _to_branch_id, _amount, btrim(_reason), auth.uid()
  );
end $$;

grant execute on function sync_motivation_statuses, set_motivation_status, update_motivation_campaign, record_motivation_sale_by_serial,
  record_motivation_return, record_motivation_return_by_serial, pay_motivation_bonus, pay_motivation_bonus_to_debt, edit_motivation_payout,
  delete_motivation_payout, record_srog_sale, transfer_motivation_serials, transfer_srog_campaign to authenticated;
