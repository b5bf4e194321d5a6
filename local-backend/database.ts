/** Who a request speaks for. `sub` is the account, `session_id` its session. */
export type Claims = { role: 'anon' | 'authenticated' | 'service_role'; sub?: string; session_id?: string }

export type Results<Row> = { rows: Row[]; affectedRows?: number; fields: { name: string; dataTypeID: number }[] }

/** What statements are sent to. Values go as texts or as what they are; the database reads them by the type of their place. */
export type Connection = {
  query<Row = Record<string, unknown>>(sql: string, params?: unknown[]): Promise<Results<Row>>
  /** Runs any number of statements without values. */
  exec(sql: string): Promise<unknown>
}

export type Transaction = Connection & { rollback(): Promise<void> }

export type Owner = Connection & {
  transaction<T>(work: (tx: Transaction) => Promise<T>): Promise<T>
  /** Calls back at each notice on a channel. Answers the call that ends it. */
  listen(channel: string, heard: () => void): Promise<() => Promise<void>>
}

/** The embedded database or a server's: nothing else in the backend knows which. */
export type Database = {
  /** Runs one transaction with the caller's role and claims, so that row rules and grants hold. Every request goes through here. */
  as<T>(claims: Claims, work: (tx: Transaction) => Promise<T>): Promise<T>
  /** The owner's connection, free of all rules: for the gateway's own tables, the schema and the demo, never for a request. */
  owner: Owner
  close(): Promise<void>
}
