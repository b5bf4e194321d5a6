import { expect, test } from 'vitest'
import { bytesToBase64, EscPosBuilder, toPrinterBytes } from './escPos'

const job = () => new EscPosBuilder()

test.each([
  {
    what: 'a whole job',
    built: job().begin().align('center').bold().text('A\n').feedCutPaper(),
    bytes: [27, 64, 27, 97, 1, 27, 69, 1, 65, 10, 10, 10, 10, 29, 86, 66, 0],
  },
  {
    what: 'both sizes in one command',
    built: job().doubleHeight().doubleWidth().doubleHeight(false),
    bytes: [29, 33, 1, 29, 33, 17, 29, 33, 16],
  },
  { what: 'a new beginning', built: job().text('old').doubleWidth().begin().doubleHeight(), bytes: [27, 64, 29, 33, 1] },
])('$what', ({ built, bytes }) => expect(built.bytes()).toEqual(bytes))

test.each([
  ['Oʻzbekiston ‘A’ — 1\u00a0000\u202f000 «dona»', `O'zbekiston 'A' - 1 000 000 "dona"`],
  ['SHIFO · Azizbek Mirzayev…', 'SHIFO - Azizbek Mirzayev...'],
  ['Ғулчеҳра ШИФО №1 💊 漢', "G'ulchehra SHIFO No1 ? ?"],
  ['Ш. Валиев, ЭргашШифо, Ёқуб ЎҚТАМ, маъно', "Sh. Valiyev, ErgashShifo, Yoqub O'QTAM, ma'no"],
  ['Евгений Цой, Меҳри Щукина, Раъно Крыльцова', "Yevgeniy Tsoy, Mehri Shukina, Ra'no Kriltsova"],
  ['Ali\u001b@\u001dV\u0000\r\nVali', 'Ali @ V  \nVali'],
])('%s prints as %s', (text, printed) => expect(String.fromCharCode(...toPrinterBytes(text))).toBe(printed))

test('bytes travel as base64', () => expect(bytesToBase64([0, 255, 27])).toBe('AP8b'))
