import { backendClient } from '#/core/backend/client'

export type StaffPay = {
  /** The monthly wage. */
  baza_maosh: number
  /** What somebody owed when he came. */
  initial_debt: number
}

/** By the id of the profile, for those alone of whom the user may know it: himself, a manager's people, and for a director everybody. */
export async function readStaffPay(): Promise<Map<string, StaffPay>> {
  const { data } = await backendClient.rpc('staff_pay').throwOnError()
  return new Map(data.map(({ id, baza_maosh, initial_debt }) => [id, { baza_maosh, initial_debt }]))
}
