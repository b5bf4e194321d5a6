import { expect, test } from 'vitest'
import { describeArrivalRefusal, describePaymentRefusal, describeReturnRefusal } from './refusals'

const ofArrival = (error: unknown) => describeArrivalRefusal(error, 'INV-7')

test.each([
  [ofArrival, { code: '23505', message: 'duplicate key' }, 'Faktura takrorlanmoqda', '"INV-7" — bu faktura raqami'],
  [ofArrival, { message: 'ustama_range' }, 'Ustama noto‘g‘ri', 'Ustama 0 dan 300'],
  [ofArrival, { message: 'INVOICE_REQUIRED' }, 'Faktura raqami majburiy', '1-Variant'],
  [ofArrival, { message: 'TypeError: Failed to fetch' }, 'Xatolik', 'Server bilan aloqa yo‘q'],
  [
    describePaymentRefusal,
    { message: 'INSUFFICIENT_FUNDS, mavjud: 1250000.4' },
    "To'lov rad etildi",
    "(mavjud: 1\u00a0250\u00a0000 so'm).",
  ],
  [describePaymentRefusal, { message: 'kutilmagan' }, 'Xatolik', 'kutilmagan'],
  [describeReturnRefusal, { message: 'Summa mavjud qarzdan oshmasligi kerak' }, 'Xatolik', 'qarzidan oshib ketdi'],
  [describeReturnRefusal, { message: 'violates row-level security policy' }, 'Xatolik', "Sizda bu filialga qaytarish kiritish huquqi yo'q"],
  [describeReturnRefusal, { message: '' }, 'Xatolik', 'Qaytarishni saqlashda xatolik'],
])('%o says of %o: %s', (describe, error, title, text) => {
  expect(describe(error)).toEqual({ title, text: expect.stringContaining(text) })
})
