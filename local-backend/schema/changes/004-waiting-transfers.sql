-- Every leader's menu counts them once a minute.
create index on branch_asset_logs (branch_id) where transfer_status = 'pending' and not is_deleted;
create index on supplier_transactions (created_at) where tur = 'tolov' and miqdor >= 50000000;
