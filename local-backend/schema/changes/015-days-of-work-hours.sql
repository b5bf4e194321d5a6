-- When somebody had to come before his hours or his branch have changed: days up to `until` are judged by them. The oldest come first.
alter table profiles add column former_hours jsonb not null default '[]';
