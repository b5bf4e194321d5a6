import type { ListedContract } from './contracts'

/** What every dialog about one contract takes. */
export type ContractDialogProps = { open: boolean; onOpenChange: (open: boolean) => void; contract: ListedContract }
