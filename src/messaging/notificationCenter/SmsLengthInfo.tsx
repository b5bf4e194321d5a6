/*
 * Measures a template body filled with sample values and warns when it takes several SMS parts or
 * holds characters outside the GSM set.
 */
import { nonGsmChars, renderSmsText, renderTemplate, SMS_SAMPLE_VALUES, smsSegments } from '../smsText'

/** How long an SMS becomes with long names in it, and what makes it dear. */
export function SmsLengthInfo({ body }: { body: string }) {
  const { length, encoding, parts, perPart } = smsSegments(renderSmsText(body, SMS_SAMPLE_VALUES))
  // Searched in the `renderTemplate` text and not in the measured one, because the warning is
  // about characters that are replaced on sending.
  const dear = nonGsmChars(renderTemplate(body, SMS_SAMPLE_VALUES))
  return (
    <div className="grid gap-1 text-ink-3 text-sm">
      <p>
        {length} ta belgi · {encoding === 'GSM-7' ? 'LOTIN (GSM-7)' : encoding} · {parts} ta SMS qism
      </p>
      {parts > 1 && (
        <p className="text-warning">
          Eng uzun qiymatlar bilan SMS {parts} qismga bo'linadi (har biri {perPart} belgi).
        </p>
      )}
      {dear.length > 0 && (
        <p className="text-destructive">
          Unicode belgilar bor: {dear.map((char) => `«${char}»`).join(' ')} — yuborishda almashtiriladi, lekin shablonda tuzatgan ma'qul.
        </p>
      )}
    </div>
  )
}
