import { backendClient } from '#/core/backend/client'
import { withTimeout } from '#/core/backend/requests'
import { escapeHtml } from '#/core/html'
import { fmtSom } from '#/core/numberFormat'
import { queryClient } from '#/core/query/queryClient'
import { getCompanyStampUrl } from '#/core/session/companyStamp'
import { getDirectorName, getPharmacyName } from '#/core/session/pharmacy'
import { getCachedLogoUrl, pharmacyLogoQuery } from '#/core/session/pharmacyLogo'
import { tashkentParts } from '#/core/tashkent'
import { MONTH_NAMES } from '#/core/ui/calendarNames'
import { drawElement, pictureToPdf } from '#/device/elementPdf'
import type { EmploymentContract } from './contracts'

/** For a pharmacy that has stored no stamp of its own. */
export const DEFAULT_STAMP_URL = '/stamp.png'
const LINK_SECONDS = 3600

export const resolveStampUrl = async (): Promise<string> => (await getCompanyStampUrl(LINK_SECONDS)) ?? DEFAULT_STAMP_URL

type Terms = Pick<
  EmploymentContract,
  | 'id'
  | 'employee_name'
  | 'position'
  | 'work_days'
  | 'work_start'
  | 'work_end'
  | 'rest_days'
  | 'fixed_salary'
  | 'bonus_rules'
  | 'kpi_total'
  | 'responsibilities'
  | 'kpi_rows'
  | 'decided_at'
>

/** The signed contract as a sheet of A4, 96 points to the inch. */
export function renderContractHtml(contract: Terms, stampUrl: string, directorSignature: string, employeeSignature: string): string {
  const pharmacy = escapeHtml(getPharmacyName())
  return `<div style="position: relative; box-sizing: border-box; width: 794px; min-height: 1123px; padding: 48px 56px; background: white; color: #111; font: 14px/1.4 'Times New Roman', serif; overflow-wrap: anywhere">
  <header style="margin-bottom: 20px; text-align: center">
    ${picture(getCachedLogoUrl(), 'display: block; height: 56px; max-width: 160px; object-fit: contain; margin: 0 auto 8px')}
    <h1 style="margin: 0; font-size: 22px; letter-spacing: 1px">${pharmacy}</h1>
    <h2 style="margin: 4px 0; font-size: 16px; font-weight: normal">ISH NIZOMI / SHARTNOMA</h2>
    <p style="margin: 0; font-size: 12px; color: #555">Sana: ${longDate(contract.decided_at)}</p>
  </header>
  ${termsTable(contract)}
  ${kpiTable(contract)}
  <div style="display: flex; justify-content: space-between; align-items: flex-end; margin: 48px 0 16px">
    <div style="width: 45%; text-align: center">
      <div style="display: flex; height: 90px; align-items: center; justify-content: center">${signature(employeeSignature, 80)}</div>
      ${signedBy('Hodim imzosi', contract.employee_name)}
    </div>
    <div style="width: 45%; text-align: center">
      <div style="position: relative; display: flex; height: 120px; align-items: center; justify-content: center">
        ${picture(stampUrl, 'position: absolute; top: -10px; right: -10px; width: 140px; height: 140px; opacity: 0.85')}
        ${signature(directorSignature, 90)}
      </div>
      ${signedBy('Direktor imzosi va muhr', getDirectorName())}
    </div>
  </div>
  <footer style="position: absolute; right: 56px; bottom: 24px; left: 56px; text-align: center; font-size: 10px; color: #777">
    ${pharmacy} · Rasmiy hujjat · ID: ${escapeHtml(contract.id.slice(0, 8).toUpperCase())}
  </footer>
</div>`
}

const CELL = 'border: 1px solid #333; padding: 6px 10px; vertical-align: top; text-align: left'
const TABLE = '<table style="width: 100%; table-layout: fixed; border-collapse: collapse">'
const typedText = (text: unknown) => `<span style="font-size: 12px; white-space: pre-wrap">${escapeHtml(text)}</span>`

function termsTable(contract: Terms): string {
  const hours = [contract.work_start, contract.work_end].map((time) => escapeHtml(time?.slice(0, 5))).join(' - ')
  const line = (label: string, value: string) =>
    `<tr><th style="${CELL}; width: 30%; background: #f3f3f3">${label}</th><td style="${CELL}">${value}</td></tr>`
  const typed = (label: string, text: string | null) => (text ? line(label, typedText(text)) : '')
  return `${TABLE}
    ${line('Hodim', escapeHtml(contract.employee_name))}
    ${line('Lavozimi', escapeHtml(contract.position))}
    ${line('Ish vaqti', `${escapeHtml(contract.work_days)} &nbsp; ${hours}`)}
    ${line('Dam olish', escapeHtml(contract.rest_days))}
    ${line('Fiksal Oylik', `<b>${fmtSom(contract.fixed_salary)}</b>`)}
    ${typed('Ustama qoidalari', contract.bonus_rules)}
    ${line('KPI (jami)', `<b>${escapeHtml(contract.kpi_total)} ball</b>`)}
    ${typed('Javobgarligi', contract.responsibilities)}
  </table>`
}

function kpiTable({ kpi_rows }: Terms): string {
  if (kpi_rows.length === 0) return ''
  const head = `<tr><th style="${CELL}; width: 65%; background: #f3f3f3">Vazifalari</th><th style="${CELL}; background: #f3f3f3">KPI</th></tr>`
  const lines = kpi_rows.map(
    ({ task, kpi }, position) =>
      `<tr><td style="${CELL}"><b>${position + 1}.</b> ${escapeHtml(task)}</td><td style="${CELL}; white-space: pre-wrap">${escapeHtml(kpi)}</td></tr>`,
  )
  return `<h3 style="margin: 20px 0 8px; font-size: 14px">KPI ko'rsatkichlari</h3>
  ${TABLE.replace('style="', 'style="font-size: 12px; ')}${head}${lines.join('')}</table>`
}

const signedBy = (role: string, name: string) =>
  `<div style="border-top: 1px solid #333; padding-top: 4px; font-size: 12px">${role}</div><b>${escapeHtml(name)}</b>`

/** Each side writes its own signature into the record: nothing but a drawing of the pad comes onto the paper. */
const signature = (image: string, height: number) =>
  image.startsWith('data:image/png;base64,') ? picture(image, `position: relative; max-width: 200px; max-height: ${height}px`) : ''

const picture = (address: string | undefined, style: string) =>
  address ? `<img src="${escapeHtml(address)}" crossorigin="anonymous" alt="" style="${style}">` : ''

/** "31-dekabr, 2026" */
function longDate(moment: string | null): string {
  const { year, month, day } = tashkentParts(moment ?? new Date())
  return `${day}-${MONTH_NAMES[Number(month) - 1]?.toLowerCase()}, ${year}`
}

/** Stores the signed document as a PDF and as a picture, and answers where they lie in their bucket. */
export async function renderContractFiles(
  contract: Terms & Pick<EmploymentContract, 'employee_user_id'>,
  stampUrl: string,
  directorSignature: string,
  employeeSignature: string,
): Promise<{ pdfPath: string; jpgPath: string }> {
  // A phone on which nobody has opened the menu does not know the logo yet.
  await withTimeout(queryClient.fetchQuery(pharmacyLogoQuery)).catch(() => null)
  const sheet = await drawElement(renderContractHtml(contract, stampUrl, directorSignature, employeeSignature))
  // The browser encodes the one while the other is being made.
  const encoding = new Promise<Blob | null>((resolve) => sheet.toBlob(resolve, 'image/jpeg', 0.85))
  const [pdf, jpg] = await Promise.all([pictureToPdf(sheet, { format: 'a4' }), encoding])
  if (!jpg) throw new Error('Hujjat yaratilmadi')
  const image = await jpg.arrayBuffer() // an iPhone could lose it while the PDF is on its way
  const path = `${contract.employee_user_id}/${contract.id}_${Date.now()}`
  const pdfPath = await store(`${path}.pdf`, pdf.output('arraybuffer'), 'application/pdf')
  return { pdfPath, jpgPath: await store(`${path}.jpg`, image, 'image/jpeg') }
}

async function store(path: string, bytes: ArrayBuffer, contentType: string): Promise<string> {
  const { error } = await backendClient.storage.from('contracts').upload(path, bytes, { contentType, upsert: true })
  if (error) throw error
  return path
}
