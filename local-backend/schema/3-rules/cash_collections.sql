create policy read_own_branch on cash_collections for select using ((select is_director()) or branch_id = (select my_branch()));
create policy read_own_branch on cash_collection_days for select using (collection_id in (select id from cash_collections));
