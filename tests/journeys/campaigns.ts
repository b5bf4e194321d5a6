import { expect } from '@playwright/test'
import type { Pharmacy, SignedIn } from '../../local-backend/testPeople.ts'
import { today } from './days.ts'

// What the journeys around campaigns for a medicine start from.

export const noConnection = 'Server bilan aloqa yo‘q. Qayta urinib ko‘ring'

export async function call(person: SignedIn, procedure: string, args: object) {
  const { data, error } = await person.client.rpc(procedure, args)
  expect(error).toBeNull()
  return data
}

/** A campaign of the first branch that sells today. */
export async function addCampaign({ director, branches }: Pharmacy, name: string, units: number): Promise<string> {
  const campaign = { branch_id: branches[0], medicine_name: name, total_quantity: units, remaining_quantity: units, bonus_per_unit: 5000 }
  const days = { start_date: today(), end_date: '2999-12-31', status: 'active' }
  const { data, error } = await director.client
    .from('motivation_campaigns')
    .insert({ ...campaign, ...days })
    .select('id')
    .single()
  expect(error).toBeNull()
  return data?.id
}

export const sell = (seller: SignedIn, campaign: string, number: number) =>
  call(seller, 'record_motivation_sale_by_serial', { _campaign_id: campaign, _serial_no: number })
