const open = new Map<string, Promise<unknown>>()

/**
 * Every question that the phone puts to its user goes through here. It waits for the answer, however long he thinks, and who asks the same
 * meanwhile shares it: the phone would refuse a second one at once.
 */
export function askUser<Answer>(
  about: 'location' | 'background' | 'notifications' | 'battery',
  ask: () => Promise<Answer>,
): Promise<Answer> {
  const asked = open.get(about) ?? ask().finally(() => open.delete(about))
  open.set(about, asked)
  return asked as Promise<Answer>
}
