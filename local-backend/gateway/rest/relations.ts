import { GatewayError } from '../errors.ts'
import type { Catalogue, Table } from './catalogue.ts'
import type { Embed } from './parse.ts'

/** How rows of one table hang on a row of another: `on` pairs the outer column with the inner one. */
export type Relation = { key: string; table: Table; many: boolean; on: [outer: string, inner: string][] }

const pairs = (outer: string[], inner: string[]): Relation['on'] => outer.map((column, i) => [column, inner[i] ?? ''])

function relationsOf({ tables, keys }: Catalogue, outer: Table, { target, hint }: Embed): Relation[] {
  return keys.flatMap((key) => {
    const column = key.columns.join()
    if (hint !== undefined && hint !== key.name && hint !== column) return []
    const relations: Relation[] = []
    const to = tables.get(key.to)
    const from = tables.get(key.from)
    // The target of a key may be called by the column that holds it: `decider:decided_by(ism)`.
    if (to && key.from === outer.name && (target === key.to || target === column))
      relations.push({ key: key.name, table: to, many: false, on: pairs(key.columns, key.toColumns) })
    if (from && key.to === outer.name && target === key.from)
      relations.push({ key: key.name, table: from, many: !key.oneToOne, on: pairs(key.toColumns, key.columns) })
    return relations
  })
}

/** The one foreign key that an embed means; more than one need a hint. */
export function findRelation(catalogue: Catalogue, outer: Table, embed: Embed): Relation {
  const [relation, ...others] = relationsOf(catalogue, outer, embed)
  if (!relation) {
    const using = embed.hint ? ` using '${embed.hint}'` : ''
    throw new GatewayError(400, 'PGRST200', `Could not find a relationship between '${outer.name}' and '${embed.target}'${using}`)
  }
  if (others.length > 0) {
    const keys = [relation, ...others].map(({ key }) => `'${embed.target}!${key}'`).join(', ')
    throw new GatewayError(300, 'PGRST201', `More than one relationship was found for '${outer.name}' and '${embed.target}'`, {
      hint: `Name one of them: ${keys}`,
    })
  }
  return relation
}
