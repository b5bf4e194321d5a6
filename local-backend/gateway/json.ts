/** No page sends more than ten levels. Thousands take seconds to read, and nobody else is served meanwhile. */
const deepest = 100

/** The value of a text from outside. */
export function readJson(text: string): unknown {
  let depth = 0
  let isQuoted = false
  for (let at = 0; at < text.length; at++) {
    const sign = text[at]
    if (isQuoted && sign === '\\') at++
    else if (sign === '"') isQuoted = !isQuoted
    else if (!isQuoted && (sign === '[' || sign === '{')) depth++
    else if (!isQuoted && (sign === ']' || sign === '}')) depth--
    if (depth > deepest) throw new SyntaxError('Nested too deeply')
  }
  return JSON.parse(text)
}
