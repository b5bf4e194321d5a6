import { GatewayError } from '../errors.ts'

/** A column, or a place inside its JSON: `data->a->>b`. */
export type Field = { column: string; path: { key: string; asText: boolean }[] }
export type Embed = { kind: 'embed'; target: string; hint?: string; inner: boolean; as?: string; query: Query }
export type Item = { kind: 'all' } | { kind: 'field'; field: Field; as?: string } | Embed
export type Test = { kind: 'test'; not: boolean; field: Field; operator: string; value: string | string[] }
export type Group = { kind: 'group'; not: boolean; join: 'and' | 'or'; conditions: Condition[] }
export type Condition = Test | Group
export type Order = { field: Field; descending: boolean; nulls?: 'first' | 'last' }

/** What is asked of one table: columns with what hangs on them, conditions, order, range. */
export type Query = { items: Item[]; where: Condition[]; order: Order[]; limit?: string; offset?: string }

/** Far beyond any real request, and far below what would exhaust the database's stack. */
const deepest = 20

/** Each further level multiplies the rows: a few more would take all memory, and everybody's requests with it. */
const deepestEmbed = 3

/** Walks through one parameter. Whatever it does not know ends in an error that names the place. */
class Reader {
  readonly #parameter: string
  readonly #text: string
  #at = 0
  #depth = 0

  constructor(parameter: string, text: string) {
    this.#parameter = parameter
    this.#text = text
  }

  fail(reason = this.#at < this.#text.length ? `unexpected "${this.#text.slice(this.#at, this.#at + 20)}"` : 'unexpected end'): never {
    throw new GatewayError(400, 'PGRST100', `Cannot read "${this.#parameter}": ${reason} at ${this.#at}`, {
      details: this.#text.slice(0, 200),
    })
  }

  take(pattern: RegExp): string | undefined {
    const sticky = new RegExp(pattern, 'y')
    sticky.lastIndex = this.#at
    const found = sticky.exec(this.#text)?.[0]
    this.#at += found?.length ?? 0
    return found
  }

  sees(text: string): boolean {
    return this.#text.startsWith(text, this.#at)
  }

  skip(text: string): boolean {
    if (!this.sees(text)) return false
    this.#at += text.length
    return true
  }

  expect(text: string): void {
    if (!this.skip(text)) this.fail()
  }

  end(): void {
    if (this.#at < this.#text.length) this.fail()
  }

  rest(): string {
    const rest = this.#text.slice(this.#at)
    this.#at = this.#text.length
    return rest
  }

  name(): string {
    const name = this.take(/"(?:[^"\\]|\\.)+"|\w+/) ?? this.fail()
    return name.startsWith('"') ? unquote(name) : name
  }

  /** A value inside a list ends at the next comma or bracket, unless it is quoted. */
  value(): string {
    const quoted = this.take(/"(?:[^"\\]|\\.)*"(?=[,)])/)
    return quoted === undefined ? (this.take(/[^,)]*/) ?? '') : unquote(quoted)
  }

  /** `(a,b,c)`; each part may again hold a list. */
  list<T>(part: () => T): T[] {
    this.expect('(')
    if (++this.#depth > deepest) this.fail('nested too deeply')
    const parts = this.skip(')') ? [] : this.commas(part)
    if (parts.length > 0) this.expect(')')
    this.#depth--
    return parts
  }

  commas<T>(part: () => T): T[] {
    const parts = [part()]
    while (this.skip(',')) parts.push(part())
    return parts
  }
}

const unquote = (text: string) => text.slice(1, -1).replace(/\\(.)/g, '$1')

function readField(reader: Reader): Field {
  const field: Field = { column: reader.name(), path: [] }
  for (let arrow = reader.take(/->>?/); arrow; arrow = reader.take(/->>?/)) field.path.push({ key: reader.name(), asText: arrow === '->>' })
  return field
}

function readItem(reader: Reader, depth = 0): Item {
  if (reader.skip('*')) return { kind: 'all' }
  let field = readField(reader)
  let as: string | undefined
  if (field.path.length === 0 && reader.skip(':')) {
    as = field.column
    field = readField(reader)
  }
  const marks: string[] = []
  while (field.path.length === 0 && reader.skip('!')) marks.push(reader.name())
  const hints = marks.filter((mark) => mark !== 'inner' && mark !== 'left')
  if (hints.length > 1) reader.fail('more than one key')
  if (field.path.length > 0 || !reader.sees('(')) return marks.length > 0 ? reader.fail() : { kind: 'field', field, as }
  if (depth === deepestEmbed) reader.fail('more than three embeds inside each other')
  const items = reader.list(() => readItem(reader, depth + 1))
  return {
    kind: 'embed',
    target: field.column,
    hint: hints[0],
    inner: marks.includes('inner'),
    as,
    query: { items, where: [], order: [] },
  }
}

/** `eq.5`, `not.in.(1,2)`. Alone in its parameter a value is taken as it stands; inside a group it ends at a comma. */
function readTest(reader: Reader, field: Field, alone: boolean): Test {
  const not = reader.skip('not.')
  const operator = reader.take(/[a-z]+(?=\.)/) ?? reader.fail()
  reader.expect('.')
  if (operator === 'in') return { kind: 'test', not, field, operator, value: reader.list(() => reader.value()) }
  return { kind: 'test', not, field, operator, value: alone ? reader.rest() : reader.value() }
}

function readCondition(reader: Reader): Condition {
  const group = reader.take(/(not\.)?(and|or)(?=\()/)
  if (group) return readGroup(reader, group)
  const field = readField(reader)
  reader.expect('.')
  return readTest(reader, field, false)
}

function readGroup(reader: Reader, name: string): Group {
  const conditions = reader.list(() => readCondition(reader))
  if (conditions.length === 0) reader.fail('no condition')
  return { kind: 'group', not: name.startsWith('not.'), join: name.endsWith('and') ? 'and' : 'or', conditions }
}

function readOrder(reader: Reader): Order {
  const field = readField(reader)
  const direction = reader.take(/\.(asc|desc)\b/)
  const nulls = reader.skip('.nullsfirst') ? 'first' : reader.skip('.nullslast') ? 'last' : undefined
  return { field, descending: direction === '.desc', nulls }
}

/** Reads one parameter to its end. */
function whole<T>(parameter: string, text: string, read: (reader: Reader) => T): T {
  const reader = new Reader(parameter, text)
  const result = read(reader)
  reader.end()
  return result
}

/** `"miqdor","izoh"` or `pharmacy_id,key`. */
export const parseNames = (parameter: string, text: string) => whole(parameter, text, (reader) => reader.commas(() => reader.name()))

/** Splits `branches.not.or` into the embeds that it leads through and what is asked of the last one. */
function splitKey(key: string): { path: string[]; name: string } {
  const parts = (key.split('->')[0] ?? '').split('.')
  const isNegated = parts.at(-2) === 'not' && /^(and|or)$/.test(parts.at(-1) ?? '')
  const path = parts.slice(0, isNegated ? -2 : -1)
  return { path, name: path.length > 0 ? key.slice(path.join('.').length + 1) : key }
}

function embedded(query: Query, path: string[]): Query {
  return path.reduce((outer, name) => {
    const embed = outer.items.find((item) => item.kind === 'embed' && (item.as ?? item.target) === name)
    if (embed?.kind === 'embed') return embed.query
    throw new GatewayError(400, 'PGRST108', `'${name}' is not an embedded resource in this request`)
  }, query)
}

function parseCount(parameter: string, text: string): string {
  return whole(parameter, text, (reader) => reader.take(/\d{1,15}/) ?? reader.fail())
}

const notAboutRows = new Set(['select', 'columns', 'on_conflict'])

/** Reads a request's parameters: the query for its table and, inside it, those for the embedded ones. */
export function parseQuery(params: Iterable<[string, string]>): Query {
  const all = [...params]
  const select = all.find(([key]) => key === 'select')?.[1] || '*'
  const query: Query = { items: whole('select', select, (reader) => reader.commas(() => readItem(reader))), where: [], order: [] }
  for (const [key, value] of all) {
    if (notAboutRows.has(key)) continue
    const { path, name } = splitKey(key)
    const target = embedded(query, path)
    if (name === 'order') target.order = whole(key, value, (reader) => reader.commas(() => readOrder(reader)))
    else if (name === 'limit' || name === 'offset') target[name] = parseCount(key, value)
    else if (/^(not\.)?(and|or)$/.test(name)) target.where.push(whole(key, value, (reader) => readGroup(reader, name)))
    else {
      const field = whole(key, name, readField)
      target.where.push(whole(key, value, (reader) => readTest(reader, field, true)))
    }
  }
  return query
}
