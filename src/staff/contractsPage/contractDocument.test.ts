import { expect, test } from 'vitest'
import { renderContractHtml } from './contractDocument'

const contract = {
  id: '3f2a9c1e-0000-4000-8000-000000000000',
  employee_name: '<b>Aziz</b> & "Co"',
  position: null,
  work_days: 'Dushanba - Shanba',
  work_start: '09:00:00',
  work_end: '18:00:00',
  rest_days: 'Yakshanba',
  fixed_salary: 3_000_000,
  bonus_rules: null,
  kpi_total: 100,
  responsibilities: '',
  kpi_rows: [],
  decided_at: '2026-09-05T21:00:00Z',
}
const render = (change: Partial<typeof contract> | object = {}, employeeSignature = '', stamp = '/stamp.png') =>
  renderContractHtml({ ...contract, ...change }, stamp, '', employeeSignature)
const labels = (html: string) => [...html.matchAll(/<th [^>]+>([^<]+)/g)].map(([, label]) => label)

test('the document leaves out what the contract does not have', () => {
  const always = ['Hodim', 'Lavozimi', 'Ish vaqti', 'Dam olish', 'Fiksal Oylik', 'KPI (jami)']
  expect(labels(render())).toEqual(always)
  const full = render({ bonus_rules: 'a', responsibilities: 'b', kpi_rows: [{ task: 'Savdo', kpi: '20 ball' }] })
  expect(labels(full)).toEqual([...always.toSpliced(5, 0, 'Ustama qoidalari'), 'Javobgarligi', 'Vazifalari', 'KPI'])
  for (const text of ['09:00 - 18:00', "3\u00a0000\u00a0000 so'm", 'Sana: 06-sentabr, 2026', 'ID: 3F2A9C1E']) expect(full).toContain(text)
})

test('nothing that somebody wrote into the record becomes markup of the director’s page', () => {
  expect(render()).toContain('&lt;b&gt;Aziz&lt;/b&gt; &amp; &quot;Co&quot;')
  const attack = '" onerror="alert(1)'
  const png = 'data:image/png;base64,'
  for (const html of [render({}, attack), render({}, png + attack), render({}, '', attack), render({}, `data:image/svg+xml,${attack}`)])
    expect(html).not.toContain('" onerror')
  expect(render({}, 'https://example.com/a.png')).not.toContain('example.com')
  expect(render({}, `${png}AAAA`)).toContain(`src="${png}AAAA"`)
})
