import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Application, startApplication } from '../../../../tests/application.ts'

let app: Application
beforeAll(async () => {
  app = await startApplication('manager')
})
afterAll(() => app.close())

test('a corrected name leaves the bonus that somebody else has raised since the page was opened', async () => {
  const { updateDoctorProduct } = await import('./doctorProducts')
  const { client } = app.pharmacy.director
  const doctor = { id: crypto.randomUUID(), ism: 'Karim Sodiqov', branch_id: app.pharmacy.branches[0] }
  await client.from('doctors').insert(doctor).throwOnError()
  const day = '2026-03-10'
  const product = { doctor_id: doctor.id, product_name: 'Magnij', bonus_per_unit: 5000, target_quantity: 10, transaction_date: day }
  const { data: seen } = await client.from('doctor_products').insert(product).select().single().throwOnError()
  await client.from('doctor_products').update({ bonus_per_unit: 7000 }).eq('id', seen.id).throwOnError()

  await updateDoctorProduct(seen, doctor.id, { product_name: 'Magniy', bonus_per_unit: '5000', target_quantity: '10', day })
  const { data } = await client.from('doctor_products').select('product_name, bonus_per_unit').eq('id', seen.id).single()
  expect(data).toEqual({ product_name: 'Magniy', bonus_per_unit: 7000 })
})
