/** The day's sale waits on the phone of the signed-in user, and can be sent. */
export async function keepSale(row: { branch_id: string; user_id: string; sana: string }) {
  const { enqueueOutboxRecord } = await import('#/core/offline/outbox')
  const { registerOutboxHandler } = await import('#/core/offline/syncEngine')
  const { executeOutboxOperation } = await import('#/core/offline/executor')
  registerOutboxHandler('CREATE_SALE', executeOutboxOperation)
  const sale = { mode: 'insert', table: 'sales', row: { ...row, naxt: 5 } } as const
  await enqueueOutboxRecord('CREATE_SALE', sale, { userId: row.user_id, branchId: row.branch_id })
}
