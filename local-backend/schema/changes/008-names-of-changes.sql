create table gateway.applied_changes (name text primary key);
