-- chats, chat_members, messages ---------------------------------------------------------------------------------------------
-- Who is in a chat reads it and writes to it. Chats, members and read marks change only through the procedures and triggers below.

-- The rule of `chat_members` cannot look into its own table without asking itself again, so this looks past the rules.
create function app.my_chats() returns setof uuid language plpgsql stable security definer set search_path = public, app as $$
begin
  return query select chat_id from chat_members where user_id = auth.uid();
end $$;
grant execute on function app.my_chats() to authenticated;

create policy read_as_member on chats for select using (id in (select my_chats()));
create policy read_as_member on chat_members for select using (chat_id in (select my_chats()));
create policy read_as_member on messages for select using (chat_id in (select my_chats()));
-- A message opens its picture to its readers, so it names only one of its sender's own folder.
create policy write_as_member on messages for insert with check (
  sender_id = (select auth.uid()) and chat_id in (select my_chats())
    and (image_url is null or image_url ~ ('^' || (select auth.uid()) || '/[^/]+$'))
);
grant insert (id, chat_id, sender_id, text, image_url, sticker, message_type) on messages to authenticated;

create function app.note_last_message() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  update chats set
    last_message_at = new.created_at,
    last_message_text = case new.message_type when 'image' then '📷 Rasm' when 'sticker' then new.sticker else new.text end
  where id = new.chat_id;
  return null;
end $$;
create trigger "4_tell" after insert on messages for each row execute function app.note_last_message();

create function get_or_create_private_chat(_other_user uuid) returns uuid
language plpgsql security definer set search_path = public, app as $$
declare
  chat uuid;
begin
  perform check_right(
    _other_user <> auth.uid() and exists (select from profiles where user_id = _other_user and pharmacy_id = my_pharmacy())
  );
  -- Two who write to each other at the same moment get one chat.
  perform pg_advisory_xact_lock(hashtextextended(concat(least(_other_user, auth.uid()), greatest(_other_user, auth.uid())), 0));
  select id into chat from chats
  where type = 'private' and id in (select my_chats()) and id in (select chat_id from chat_members where user_id = _other_user);
  if chat is null then
    insert into chats (type, created_by) values ('private', auth.uid()) returning id into chat;
    insert into chat_members (chat_id, user_id) values (chat, auth.uid()), (chat, _other_user);
  end if;
  return chat;
end $$;

create function create_group_chat(_name text, _member_ids uuid[]) returns uuid
language plpgsql security definer set search_path = public, app as $$
declare
  chat uuid;
begin
  perform check_right(may_write() and not exists (
    select from unnest(_member_ids) member
    where not exists (select from profiles where user_id = member and pharmacy_id = my_pharmacy())
  ));
  if btrim(coalesce(_name, '')) = '' or coalesce(cardinality(_member_ids), 0) = 0 then
    raise exception 'Guruh nomi va a''zolarni tanlang';
  end if;
  insert into chats (type, name, created_by) values ('group', btrim(_name), auth.uid()) returning id into chat;
  insert into chat_members (chat_id, user_id) select distinct chat, unnest(_member_ids || auth.uid());
  return chat;
end $$;

create function mark_chat_read(_chat_id uuid) returns void language plpgsql security definer set search_path = public, app as $$
begin
  update chat_members set last_read_at = app_now()
  where chat_id = _chat_id and user_id = auth.uid() and pharmacy_id = my_pharmacy();
end $$;

grant execute on function get_or_create_private_chat, create_group_chat, mark_chat_read to authenticated;

-- The chats of everybody and of each branch: their members follow the profiles ------------------------------------------------

create function app.chat_seats(pharmacy uuid) returns table (chat_id uuid, user_id uuid)
language sql stable set search_path = public, app as $$
  select c.id, p.user_id from chats c join profiles p using (pharmacy_id)
  where c.pharmacy_id = pharmacy and p.user_id is not null and p.status = 'approved' and p.employee_status = 'active'
    and (c.type = 'global' or (c.type = 'branch' and (p.role = 'direktor' or p.branch_id = c.branch_id)))
    -- A closed branch has nobody left to write to.
    and (c.type = 'global' or c.branch_id in (select id from branches where archived_at is null))
$$;

create function app.seat_members(pharmacy uuid) returns void language plpgsql set search_path = public, app as $$
begin
  delete from chat_members m using chats c
  where c.id = m.chat_id and c.pharmacy_id = pharmacy and c.type in ('global', 'branch')
    and (m.chat_id, m.user_id) not in (select s.chat_id, s.user_id from chat_seats(pharmacy) s);
  insert into chat_members (pharmacy_id, chat_id, user_id)
  select pharmacy, s.chat_id, s.user_id from chat_seats(pharmacy) s
  on conflict do nothing;
end $$;

create function app.open_global_chat() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  insert into chats (pharmacy_id, type, name) values (new.id, 'global', 'Umumiy suhbat');
  return null;
end $$;
create trigger open_global_chat after insert on pharmacies for each row execute function app.open_global_chat();

create function app.keep_branch_chat() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  if tg_op = 'INSERT' then
    insert into chats (pharmacy_id, type, name, branch_id) values (new.pharmacy_id, 'branch', new.nom, new.id);
    perform seat_members(new.pharmacy_id);
  else
    update chats set name = new.nom where branch_id = new.id and type = 'branch';
    if new.archived_at is distinct from old.archived_at then perform seat_members(new.pharmacy_id); end if;
  end if;
  return null;
end $$;
create trigger keep_chat after insert or update of nom, archived_at on branches for each row execute function app.keep_branch_chat();

create function app.follow_profile() returns trigger language plpgsql security definer set search_path = public, app as $$
begin
  perform seat_members(coalesce(new.pharmacy_id, old.pharmacy_id));
  return null;
end $$;
create trigger follow_in_chats after insert or update or delete on profiles for each row execute function app.follow_profile();

-- Bucket chat-media: <account id>/<ms>-<random>.jpg -------------------------------------------------------------------------

-- Older messages name the picture by its full address.
create function app.chat_picture(image_url text) returns text language sql immutable as $$
  select split_part(regexp_replace(image_url, '^https?://.*?/chat-media/', ''), '?', 1)
$$;
grant execute on function app.chat_picture to authenticated;
create index on messages (app.chat_picture(image_url)) where image_url is not null;

create policy chat_media_read on storage.objects for select using (
  bucket = 'chat-media' and (
    split_part(path, '/', 1) = (select auth.uid())::text
      or exists (select from messages where image_url is not null and chat_picture(image_url) = path)
  )
);
-- A picture is never replaced: what was sent stays as it was seen.
create policy chat_media_add on storage.objects for insert with check (
  bucket = 'chat-media' and split_part(path, '/', 1) = (select auth.uid())::text and content_type = 'image/jpeg'
);

create policy read on notification_broadcasts for select using ((select is_director()));
