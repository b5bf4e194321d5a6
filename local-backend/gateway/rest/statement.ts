import type { Transaction } from '../../database.ts'

export const quoted = (name: string) => `"${name.replaceAll('"', '""')}"`

/** A list as PostgreSQL writes it: `{"a","b"}`. */
export const arrayLiteral = (values: string[]) => `{${values.map((value) => `"${value.replace(/["\\]/g, '\\$&')}"`).join(',')}}`

/** Gathers what one statement needs beside its text. */
export class Statement {
  readonly #values: string[] = []
  /** How much is asked of the database. */
  weight = 0
  #aliases = 0

  /** Sends a value as a parameter; answers what stands for it in the text. */
  value(text: string, type: string): string {
    this.#values.push(text)
    return `$${this.#values.length}::${type}`
  }

  /** A name for a table in the text that no column and no name from a request can have. */
  alias(): string {
    this.#aliases++
    return `"#${this.#aliases}"`
  }

  async run<Row>(tx: Transaction, sql: string): Promise<{ rows: Row[]; affectedRows?: number }> {
    return tx.query<Row>(sql, this.#values)
  }
}
