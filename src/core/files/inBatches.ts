/** So many rows at once hold up the page for a few milliseconds only. */
const BATCH_SIZE = 500

/** A long list in pieces. Before each the page has a moment for its user. */
export async function* inBatches<Row>(rows: Iterable<Row>): AsyncGenerator<Row[]> {
  let batch: Row[] = []
  for (const row of rows) {
    if (batch.push(row) < BATCH_SIZE) continue
    yield batch
    await new Promise((resolve) => setTimeout(resolve))
    batch = []
  }
  yield batch
}
