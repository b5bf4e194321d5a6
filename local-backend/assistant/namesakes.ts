import type { AssistantAnswer } from '#/assistant/assistantAnswer'
import { offer, questionValue } from './askBack.ts'
import { isCalled, type Named } from './names.ts'
import type { Branch, Pharmacy } from './pharmacy.ts'
import { takeBranch } from './question.ts'
import { branchName } from './texts.ts'
import { wordsOf } from './words.ts'

/** Those whom the words name, also with their branch: "Chilonzordagi Madina". */
export function findNamed<One extends Named>(pharmacy: Pharmacy, everybody: readonly One[], words: readonly string[]): One[] {
  const inBranch = (name: readonly string[], branch?: Branch) =>
    everybody.filter(
      ({ entity, branchId }) =>
        (!branch || branchId === branch.id) && isCalled(name, wordsOf(entity.name), { isStaff: entity.type === 'employee' }),
    )
  const found = inBranch(words)
  const meant = found.filter(({ entity }) => entity.id === pharmacy.meant)
  if (meant.length > 0) return meant
  const { branch, rest } = takeBranch(words, pharmacy)
  return found.length > 0 || !branch ? found : inBranch(rest, branch)
}

/** Of several the director chooses. Each option asks the same of one of them. */
export const offerNamed = (pharmacy: Pharmacy, found: readonly Named[], question: (name: string) => string): AssistantAnswer =>
  offer(
    'Qaysi biri?',
    found.map(({ entity, branchId, phone }) => ({
      value: questionValue(question(entity.name), entity.id),
      label: entity.name,
      hint: [branchName(pharmacy, branchId), phone].filter(Boolean).join(', '),
    })),
  )
