import { type DayKey, formatDateTime } from '#/core/days'
import { escapeHtml } from '#/core/html'
import { formatSpaced } from '#/core/numberFormat'
import { getPharmacyName } from '#/core/session/pharmacy'
import { btDivider, btRow, btWrap, getCharsPerLine, type PrinterLine } from '#/device/btPrinter'
import { getReceiptSettings, PRINT_STYLE } from '#/device/thermalPrinter'

export type CollectionReceipt = {
  collectionNo: string
  branchName: string
  paymentTypeLabel: string
  periodStart: DayKey
  periodEnd: DayKey
  amount: number
  submitterName: string
  submitterPosition: string
  createdAt: string
  note: string | null
  /** A PNG data URL. */
  signature: string | null
  copy?: boolean
  /** Handed over before anybody kept account of it: nobody signed. */
  legacyClose?: boolean
  days: readonly { sana: DayKey; summa: number }[]
}

const TITLE = 'INKASSATSIYA KVITANSIYASI'
const LEGACY_MARK = '(Eski davr yopildi)'

const showDay = (day: string): string => day.replace(/^(\d{4})-(\d\d)-(\d\d).*/s, '$3.$2.$1')
const showMoment = (moment: string): string => formatDateTime(moment) || moment
const showPeriod = ({ periodStart, periodEnd }: CollectionReceipt): string =>
  [...new Set([showDay(periodStart), showDay(periodEnd)])].join('-')
const inOrder = (days: CollectionReceipt['days']) => days.toSorted((a, b) => a.sana.localeCompare(b.sana))

/** For the Bluetooth printer. */
export function buildCollectionReceiptLines(receipt: CollectionReceipt): PrinterLine[] {
  const { collectionNo, branchName, paymentTypeLabel, amount, submitterName, submitterPosition, days, copy, legacyClose } = receipt
  const { companyName, footerText } = getReceiptSettings()
  const width = getCharsPerLine()
  const row = (label: string, value: string, bold = false): PrinterLine => ({ text: btRow(label, value || '-', width), bold })
  const wrap = (text: string, align?: 'center'): PrinterLine[] => btWrap(text, width).map((line) => ({ text: line, align }))
  const heading = (text: string, tall = false): PrinterLine => ({ text, align: 'center', bold: true, tall })
  const rule: PrinterLine = { text: btDivider('-', width) }
  const note = receipt.note?.trim()
  const signature = legacyClose ? '-' : receipt.signature ? 'elektron imzo bor' : '_'.repeat(14)

  return [
    heading(companyName || getPharmacyName(), true),
    heading(TITLE),
    ...(copy ? [heading('*** NUSXA ***', true)] : []),
    ...(legacyClose ? [{ text: LEGACY_MARK, align: 'center' } as const] : []),
    { text: btDivider('=', width) },
    row('Kvitansiya No:', collectionNo),
    row('Filial:', branchName),
    row("To'lov turi:", paymentTypeLabel),
    row('Davr:', showPeriod(receipt)),
    ...(days.length > 0
      ? [
          row('Kunlar soni:', String(days.length)),
          rule,
          { text: "KUNLAR BO'YICHA:", bold: true },
          ...inOrder(days).map(({ sana, summa }) => row(` ${showDay(sana)}`, formatSpaced(summa))),
        ]
      : []),
    rule,
    heading('JAMI SUMMA'),
    heading(`${formatSpaced(amount)} so'm`, true),
    ...(note ? [rule, ...wrap(`Izoh: ${note}`)] : []),
    rule,
    row('TOPSHIRDI:', submitterName, true),
    row('Lavozim:', submitterPosition),
    row('Imzo:', signature),
    { text: '' },
    row('QABUL QILDI:', '_'.repeat(16), true),
    row('Imzo:', '_'.repeat(16)),
    rule,
    row('Topshirildi:', showMoment(receipt.createdAt)),
    ...(copy ? [row('Chop etildi:', formatDateTime(new Date()))] : []),
    ...wrap(footerText, 'center'),
    { text: '* * *', align: 'center' },
  ]
}

const STYLE = `
  body { box-sizing: border-box; margin: 0 auto; padding: 3mm 2mm; background: #fff; color: #000; font: 11px/1.45 "Courier New", monospace; overflow-wrap: anywhere }
  img { display: block; margin: 0 auto }
  hr { margin: 5px 0; border: 0; border-top: 1px dashed #000 }
  p { display: flex; justify-content: space-between; gap: 6px; margin: 1px 0 }
  p span { flex-shrink: 0 }
  p b { font-weight: 600; text-align: right }
  .bold, .bold b { font-weight: bold }
  .center { text-align: center }
  .small { font-size: 9px }
  .line { flex: 1; border-bottom: 1px solid #000 }
  .copy { width: fit-content; margin: 4px auto; padding: 0 8px; border: 2px solid #000; font-size: 15px; font-weight: 900; letter-spacing: 2px }`

/** For the print window: a document of its own, as wide as the paper. */
export function renderCollectionReceiptHtml(receipt: CollectionReceipt): string {
  const { collectionNo, branchName, paymentTypeLabel, amount, submitterName, submitterPosition, days, copy, legacyClose } = receipt
  const { companyName, footerText, logoBase64, printerWidth } = getReceiptSettings()
  const width = printerWidth === '80mm' ? '80mm' : '58mm'
  const row = (label: string, value: string, bold = false) =>
    `<p${bold ? ' class="bold"' : ''}><span>${escapeHtml(label)}</span><b>${escapeHtml(value)}</b></p>`
  const lineToFill = (label: string) => `<p><span>${label}</span><span class="line"></span></p>`
  const picture = (source: string, style: string) => `<img src="${escapeHtml(source)}" alt="" style="${style}">`
  const note = receipt.note?.trim()

  return `<!doctype html>
<html lang="uz">
<head>
<meta charset="UTF-8">
<title>Kvitansiya ${escapeHtml(collectionNo)}</title>
<style>${STYLE}
  body { width: ${width} }
  @page { size: ${width} auto; margin: 0 }
  ${PRINT_STYLE}
</style>
</head>
<body>
${logoBase64 ? picture(logoBase64, 'max-width: 150px; max-height: 56px') : ''}
<div class="center bold" style="font-size: 15px">${escapeHtml(companyName || getPharmacyName())}</div>
<div class="center bold" style="font-size: 12px">${TITLE}</div>
${copy ? '<div class="copy">NUSXA</div>' : ''}
${legacyClose ? `<div class="center small">${LEGACY_MARK}</div>` : ''}
<hr style="border-top: 2px solid #000">
${row('Kvitansiya №:', collectionNo || '—', true)}
${row('Filial:', branchName || '—')}
${row("To'lov turi:", paymentTypeLabel || '—')}
${row('Davr:', showPeriod(receipt) || '—')}
${
  days.length > 0
    ? `${row('Kunlar soni:', String(days.length))}
<hr>
<div class="bold">KUNLAR BO'YICHA:</div>
${inOrder(days)
  .map(({ sana, summa }) => row(showDay(sana), formatSpaced(summa)))
  .join('\n')}`
    : ''
}
<hr>
<div class="center bold" style="font-size: 10px; letter-spacing: 1px">JAMI SUMMA</div>
<div class="center" style="font-size: 18px; font-weight: 900">${formatSpaced(amount)} so'm</div>
${note ? `<hr><div><b>Izoh:</b> ${escapeHtml(note)}</div>` : ''}
<hr>
${row('TOPSHIRDI:', submitterName || '—', true)}
${row('Lavozim:', submitterPosition || '—')}
${
  !legacyClose && receipt.signature
    ? `<p><span>Imzo:</span></p>${picture(receipt.signature, 'max-width: 120px; max-height: 56px; border-bottom: 1px solid #000')}`
    : lineToFill('Imzo:')
}
<div style="height: 8px"></div>
${row('QABUL QILDI:', '', true)}
${lineToFill('F.I.Sh.:')}
${lineToFill('Imzo:')}
<hr>
${row('Topshirildi:', showMoment(receipt.createdAt))}
${copy ? row('Chop etildi:', formatDateTime(new Date())) : ''}
${footerText ? `<div class="center small">${escapeHtml(footerText)}</div>` : ''}
<div class="center">* * *</div>
</body>
</html>`
}
