create policy read on suppliers for select using (
  (select is_director()) or branch_id is null or branch_id = (select my_branch())
);
-- Whoever records a payment reads it back, and a payment from the director's money has no branch.
create policy read on supplier_transactions for select using (
  (select is_director()) or branch_id = (select my_branch()) or created_by = (select auth.uid())
    or supplier_id in (select id from suppliers)
);

create function supplier_tx_totals() returns table (supplier_id uuid, miqdor numeric, tur text) language sql stable as $$
  select t.supplier_id, sum(t.miqdor), t.tur from supplier_transactions t where not t.is_deleted group by t.supplier_id, t.tur
$$;
grant execute on function supplier_tx_totals to authenticated;

create policy read on receipts for select using (true);
create policy read on inventory for select using (
  (select is_director()) or coalesce(branch_id, (select managed_branch())) = (select managed_branch())
);

create policy read_supplier_returns on notification_outbox for select using (
  related_type = 'supplier_return' and related_id in (
    select id from supplier_transactions where branch_id = (select my_branch()) or created_by = (select auth.uid())
  )
);

insert into app.audited_tables (table_name, deletable, editable, marks_edits) values ('supplier_transactions', true, '{miqdor,sabab}', true);
