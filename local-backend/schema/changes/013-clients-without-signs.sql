-- A client without a phone is known by his name without its apostrophes: each keyboard has others. Where two limits meet, one stays, the
-- stopped one if either was.
delete from client_credit_limits l using client_credit_limits other
where other.branch_id = l.branch_id and (other.is_blocked, other.id) > (l.is_blocked, l.id)
  and translate(other.client_key, '''‘’ʻʼ`´', '') = translate(l.client_key, '''‘’ʻʼ`´', '');

update client_credit_limits set client_key = translate(client_key, '''‘’ʻʼ`´', '') where client_key ~ '[''‘’ʻʼ`´]';
