/** What the user has changed of the row that his form has seen. All else may be somebody else's change by now. */
export const changesOf = <Row extends object>(row: Row, seen: { [Column in keyof Row]?: unknown }): Partial<Row> =>
  Object.fromEntries(Object.entries(row).filter(([column, value]) => value !== seen[column as keyof Row])) as Partial<Row>
