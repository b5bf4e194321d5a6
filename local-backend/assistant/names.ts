import type { AnswerEntity } from '#/assistant/assistantAnswer'
import { transliterateForSearch } from '#/core/textSearch'
import { isFormOf } from './words.ts'

/*
 * One way to find who is meant, for attendance, wages, debts and branches: with the letters that the search takes for the same, and the
 * endings of a sentence.
 */

/** A record of somebody whom a question can name. */
export type Named = { entity: AnswerEntity; branchId: string | null; phone: string | null }

/** "Yo‘ldosheva", "yuldosheva" and "йўлдошева" are one. */
export const lettersOf = (word: string): string => transliterateForSearch(word)

/** What people add to a first name out of courtesy, or leave out: "Jasurbek", "Madinaxon", "Madamin" for Madaminjon. */
const COURTESY = '(?:jon|hon|bek|boy|oy)'

function isFormOfFirstName(said: string, name: string): boolean {
  const short = name.replace(new RegExp(`(?<=.{4})${COURTESY}$`), '')
  const rest = short.length > 3 && said.startsWith(short) ? said.slice(short.length) : undefined
  return rest !== undefined && isFormOf(rest.replace(new RegExp(`^${COURTESY}`), ''), '')
}

type Kind = { isStaff?: boolean }

export function isFormOfName(word: string, own: string, { isStaff }: Kind = {}): boolean {
  const [said, name] = [lettersOf(word), lettersOf(own)]
  return isFormOf(said, name) || (isStaff === true && isFormOfFirstName(said, name))
}

/** Somebody's thousands of words for a client's name would keep everybody waiting: joined, they are millions. */
const mostWords = 10

/** Whether each word is one of the name, in any order, or some of them written as one: "toshkentfarm". */
export function isCalled(asked: readonly string[], fullName: readonly string[], kind?: Kind): boolean {
  const name = fullName.slice(0, mostWords)
  const joined = name.flatMap((_, from) => name.slice(from + 1).map((_, more) => name.slice(from, from + more + 2).join('')))
  return asked.length > 0 && asked.every((word) => [...name, ...joined].some((own) => isFormOfName(word, own, kind)))
}

/** The words without those of a name that stands among them, its words side by side; nothing when it does not. */
export function takeName(words: readonly string[], name: readonly string[]): string[] | undefined {
  const start = words.findIndex((_, index) => name.every((own, at) => isFormOfName(words[index + at] ?? '', own)))
  return start < 0 ? undefined : words.toSpliced(start, name.length)
}
