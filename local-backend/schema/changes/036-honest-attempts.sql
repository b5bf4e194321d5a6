-- Nobody stays under suspicion for a unit that the books had in another branch, or that he has sold in the end.
delete from motivation_fraud_attempts attempt using motivation_serials unit
where serial_no = attempted_serial and (
  unit.campaign_id = attempt.campaign_id and sold_by = employee_id
  or reason_code = 'serial_not_exists' and unit.campaign_id <> attempt.campaign_id and root_campaign_id in (
    select attempt.campaign_id union select root_campaign_id from motivation_serials where campaign_id = attempt.campaign_id
  )
);
