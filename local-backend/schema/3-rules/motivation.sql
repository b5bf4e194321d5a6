-- Staff see the campaigns of every branch: they may have sold in another one before.
create policy read on motivation_campaigns for select using (true);

create function app.follow_campaign_archive() returns trigger language plpgsql as $$
begin
  new.status := case when new.archived_at is not null then 'archived' when new.remaining_quantity > 0 then 'active' else 'sold_out' end;
  return new;
end $$;
create trigger follow_archive before update on motivation_campaigns for each row
  when (old.archived_at is distinct from new.archived_at) execute function app.follow_campaign_archive();

create policy read on motivation_serials for select using (true);
create policy read on motivation_serial_events for select using (true);
create policy read on motivation_sales for select using (true);
create policy read on motivation_returns for select using (true);
create policy read on motivation_fraud_attempts for select using ((select my_role()) in ('direktor', 'menejer'));
create policy read on motivation_payouts for select using (
  (select my_role()) in ('direktor', 'menejer') or employee_id = (select auth.uid())
);
create policy read on srog_campaigns for select using (true);
create policy read on srog_sales for select using (true);
create policy read on campaign_transfers for select using ((select my_role()) in ('direktor', 'menejer'));
