-- The rule of `chat_members` cannot look into its own table without asking itself again, so this looks past the rules.
create function app.my_chats() returns setof uuid language plpgsql stable security definer set search_path = public, app as $$
begin
  return query select chat_id from chat_members where user_id = auth.uid();
end $$;
grant execute on function app.my_chats() to authenticated;

create policy read_as_member on chats for select using (id in (select my_chats()));
create policy read_as_member on chat_members for select using (chat_id in (select my_chats()));
create policy read_as_member on messages for select using (chat_id in (select my_chats()));

create policy read on notification_broadcasts for select using ((select is_director()));
