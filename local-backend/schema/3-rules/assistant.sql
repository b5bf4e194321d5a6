create policy read on ai_signals for select using ((select is_director()));
create policy read on ai_feedback for select using ((select is_director()));
create policy read on ai_logs for select using ((select is_director()));
create policy read on ai_glossary for select using ((select is_director()));
create policy read on ai_unrecognized for select using ((select is_director()));
