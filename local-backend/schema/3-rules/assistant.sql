-- The assistant belongs to the director: nobody else sees or writes any of this.

-- What the panel reports, and nobody reads there.
create policy read on ai_signals for select using ((select is_director()));
create policy report on ai_signals for insert with check ((select is_director()));
grant insert (signal_type, query_id, meta) on ai_signals to authenticated;

create policy read on ai_feedback for select using ((select is_director()));
create policy report on ai_feedback for insert with check ((select is_director()));
grant insert (query_id, question, error_type, comment) on ai_feedback to authenticated;

-- Nobody else reads these reports: a question that was taken for another one waits for its section in the settings.
create function app.file_correction() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform ai_note_unrecognized(new.question, new.question, 'correction');
  return null;
end $$;
create trigger "4_tell" after insert on ai_feedback for each row
  when (new.error_type = 'Boshqa narsa tushunildi' and btrim(new.question) <> '') execute function app.file_correction();

-- One row for each answer, written by the assistant itself.
create policy read on ai_logs for select using ((select is_director()));

-- What the assistant learns ----------------------------------------------------------------------------------------------
-- Phrases and questions come through the procedures below; the director decides what they mean.

create policy read on ai_glossary for select using ((select is_director()));
create policy decide on ai_glossary for update using ((select is_director()));
grant update (status, intent, updated_at) on ai_glossary to authenticated;

create policy read on ai_unrecognized for select using ((select is_director()));
create policy assign on ai_unrecognized for update using ((select is_director()));
grant update (assigned_intent) on ai_unrecognized to authenticated;

create function ai_note_unrecognized(_norm text, _sample text, _reason text) returns void
language plpgsql security definer set search_path = public, app as $$
begin
  perform check_right(is_director());
  if btrim(coalesce(_norm, '')) = '' then
    raise exception 'Savol bo‘sh';
  end if;
  insert into ai_unrecognized as known (question_norm, sample, reason) values (lower(btrim(_norm)), _sample, _reason)
  on conflict (pharmacy_id, question_norm) do update set
    count = known.count + 1, sample = excluded.sample, reason = excluded.reason;
end $$;

create function ai_learn_glossary(_phrase text, _intent text) returns void
language plpgsql security definer set search_path = public, app as $$
begin
  perform check_right(is_director());
  if btrim(coalesce(_phrase, '')) = '' or _intent is null then
    raise exception 'Ibora va bo‘lim kerak';
  end if;
  insert into ai_glossary as known (phrase, intent) values (lower(btrim(_phrase)), _intent)
  on conflict (pharmacy_id, phrase) do update set
    occurrences = known.occurrences + 1, intent = excluded.intent, updated_at = app_now();
end $$;

grant execute on function ai_note_unrecognized, ai_learn_glossary to authenticated;

grant all on app.ai_settings to service_role;
