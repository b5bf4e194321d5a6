-- Quick sales of goods near their expiry ------------------------------------------------------------------------------------

create policy read on srog_campaigns for select using (true);
create policy open_own on srog_campaigns for insert with check (
  created_by = (select auth.uid()) and ((select is_director()) or branch_id = (select managed_branch()))
);
grant insert (id, title, branch_id, total_amount, bonus_pct, start_date, end_date, note, created_by) on srog_campaigns to authenticated;
create policy read on srog_sales for select using ((select my_role()) in ('direktor', 'menejer') or user_id = (select auth.uid()));

create function app.begin_quick_sale() returns trigger language plpgsql as $$
begin
  if (new.total_amount > 0) is not true then
    raise exception 'Summa kiriting';
  end if;
  new.remaining_amount := new.total_amount;
  return new;
end $$;
create trigger "1_begin" before insert on srog_campaigns for each row execute function app.begin_quick_sale();

-- As with a campaign for a medicine: the share that a manager sets is also his own.
create function app.share_is_told() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if new.branch_id = managed_branch() then
    perform notify(
      director, 'warning', 'Yangi kampaniya',
      format('%s: %s, bonus %s%%. Kim: %s', new.title, som(new.total_amount), trim_scale(new.bonus_pct), name_of(auth.uid())), '/srog'
    ) from directors_of(new.pharmacy_id) director;
  end if;
  return null;
end $$;
create trigger "4_tell" after insert on srog_campaigns for each row execute function app.share_is_told();

create function app.check_quick_sale(campaign srog_campaigns, amount numeric) returns void language plpgsql as $$
begin
  if campaign.id is null then
    raise exception 'Kampaniya topilmadi';
  elsif campaign.status <> 'active' then
    raise exception 'Kampaniya yakunlangan';
  elsif (amount > 0) is not true then
    raise exception 'Summa kiriting';
  elsif amount > campaign.remaining_amount then
    raise exception 'Qoldiqdan oshib ketdi';
  end if;
end $$;

create function record_srog_sale(_campaign_id uuid, _amount numeric, _note text) returns jsonb
language plpgsql security definer set search_path = public, app as $$
declare
  campaign srog_campaigns;
  bonus numeric;
begin
  perform check_right(may_write());
  perform take_turn();
  select * into campaign from srog_campaigns where id = _campaign_id and pharmacy_id = my_pharmacy() for update;
  perform check_quick_sale(campaign, _amount);
  perform check_right(is_director() or campaign.branch_id = my_branch());
  -- As long as the pages offer it: staff of the night shift still sell on the last day.
  if (app_now() at time zone 'UTC')::date > campaign.end_date then
    raise exception 'Muddat tugagan';
  end if;
  bonus := round(_amount * campaign.bonus_pct / 100);
  insert into srog_sales (campaign_id, user_id, branch_id, amount, bonus_amount, note)
  values (campaign.id, auth.uid(), campaign.branch_id, _amount, bonus, nullif(btrim(_note), ''));
  update srog_campaigns set
    remaining_amount = remaining_amount - _amount, status = case when remaining_amount = _amount then 'completed' else status end
  where id = campaign.id;
  return jsonb_build_object('is_last', campaign.remaining_amount = _amount, 'bonus', bonus);
end $$;

-- The director deletes what was entered by mistake: its goods are still to be sold.
insert into app.audited_tables (table_name, deletable) values ('srog_sales', true);

create function app.unsell_quick_sale() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  update srog_campaigns
  set remaining_amount = remaining_amount + new.amount, status = case status when 'completed' then 'active' else status end
  where id = new.campaign_id;
  return null;
end $$;
create trigger "5_unsell" after update on srog_sales for each row
  when (new.is_deleted and not old.is_deleted) execute function app.unsell_quick_sale();
