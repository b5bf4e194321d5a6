/** Each list, record and field begins with a sign of its own. No page sends half as many. */
const mostSigns = 10_000

/** The value of a text from outside. Millions of brackets would take seconds, and nobody else is served meanwhile. */
export function readJson(text: string): unknown {
  if (text.split(/[[{:]/, mostSigns + 2).length > mostSigns + 1) throw new SyntaxError('Too many values')
  return JSON.parse(text)
}
