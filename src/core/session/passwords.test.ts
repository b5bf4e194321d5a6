import { expect, test } from 'vitest'
import { evaluatePassword, generateStrongPassword, type PasswordContext, type PasswordMode } from './passwords'

type Case = [password: string, score: number, acceptable: boolean, error: string, mode?: PasswordMode, context?: PasswordContext]

const person = { username: 'ali_01', name: 'Al Karimov', phone: '+998 90 123 45 67' }

test.each<Case>([
  ['', 0, false, 'Parolni kiriting'],
  ['Kuchl1', 1, false, "Parol kamida 8 belgidan iborat bo'lishi kerak"],
  ['kuchlix1', 1, false, "Parolda kamida 1 ta katta harf bo'lishi kerak"],
  ['KUCHLIX1', 1, false, "Parolda kamida 1 ta kichik harf bo'lishi kerak"],
  ['KuchliXX', 1, false, "Parolda kamida 1 ta raqam bo'lishi kerak"],
  ['Kuchlix1', 2, true, ''],
  ['Kabcdek1', 1, false, ''], // no error, and still too weak: a run of four costs a point
  ['Kabcxek1', 2, true, ''],
  ['K9876xek', 1, false, ''],
  ['Kaaaxek1', 1, false, ''],
  ['KaAaxek1', 2, true, ''],
  ['Kuchlix1!', 3, true, ''],
  ['Kuchlix1!Kuchlix1!', 4, true, ''],
  ['XParolim1!', 0, false, 'Bu parol juda ommabop — boshqa parol tanlang'],
  ['Zali_01Z', 0, false, "Parolda login, ism yoki telefon raqami bo'lmasligi kerak", 'strict', person],
  ['Xx7karimov', 0, false, "Parolda login, ism yoki telefon raqami bo'lmasligi kerak", 'strict', person],
  ['Xyz4567Q', 0, false, "Parolda login, ism yoki telefon raqami bo'lmasligi kerak", 'strict', person],
  ['Halvach1', 2, true, '', 'strict', person], // "Al" is too short to tell anything
  ['xyzwvq', 0, true, '', 'admin'],
  ['xyzwv', 0, false, "Parol kamida 6 belgidan iborat bo'lishi kerak", 'admin'],
])('password "%s" scores %i', (password, score, acceptable, error, mode, context) => {
  expect(evaluatePassword(password, context, mode)).toMatchObject({ score, acceptable, error })
})

test('no more than four tips, and praise when nothing is left to say', () => {
  expect(evaluatePassword('').tips).toHaveLength(4)
  expect(evaluatePassword('Kuchlix1!Kuchlix').tips).toEqual(['Parol kuchli — uni hech kimga aytmang va boshqa saytlarda ishlatmang'])
})

test('generated passwords keep the strict rules', () => {
  expect(generateStrongPassword(4)).toHaveLength(8)
  for (let i = 0; i < 200; i++) {
    const password = generateStrongPassword()
    expect(password).toMatch(/^(?=.*[A-Z])(?=.*[a-z])(?=.*[2-9])(?=.*[!@#$%&*])[^01IOlio]{14}$/)
  }
})
