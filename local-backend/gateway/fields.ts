/** The named texts of a request's body; whatever is missing or no text is empty. */
export function textsOf<Name extends string>(body: unknown, ...names: Name[]): Record<Name, string> {
  const sent = (typeof body === 'object' && body !== null ? body : {}) as Record<string, unknown>
  const text = (value: unknown) => (typeof value === 'string' ? value : '')
  return Object.fromEntries(names.map((name) => [name, text(sent[name])])) as Record<Name, string>
}
