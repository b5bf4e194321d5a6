import { fmtSom } from '#/core/numberFormat'
import { useStaffNames } from '#/core/query/referenceData'
import { useLastShown } from '#/core/ui/useLastShown'
import { ALREADY_DECIDED, type DecisionResult } from './decideEmployeeRequest'
import { type EmployeeRequest, requestedMoney } from './employeeRequests'
import { OptionalReasonDialog } from './OptionalReasonDialog'

type RejectRequestDialogProps<Request> = {
  /** Stays until it is decided or put aside, whatever becomes of the list meanwhile: what was typed must not vanish. */
  request: Request | undefined
  onClose: () => void
  busy: boolean
  onReject: (request: Request, reason: string) => Promise<DecisionResult | undefined>
}

/** Asks why, which the requester will read. */
export function RejectRequestDialog<Request extends EmployeeRequest>({
  request,
  onClose,
  busy,
  onReject,
}: RejectRequestDialogProps<Request>) {
  const shown = useLastShown(request)
  const names = useStaffNames()
  const amount = shown ? requestedMoney(shown) : 0
  async function reject(reason: string) {
    const result = request && (await onReject(request, reason))
    if (result?.ok || result?.error === ALREADY_DECIDED) onClose()
  }
  return (
    <OptionalReasonDialog
      open={request !== undefined}
      onOpenChange={onClose}
      title="Rad etish"
      label="Rad etish sababini kiriting (xodimga ko'rinadi):"
      placeholder=""
      confirmLabel="Rad etish"
      destructive
      busy={busy}
      onConfirm={(reason) => void reject(reason)}
    >
      {[shown?.title, names.get(shown?.user_id ?? ''), amount > 0 && fmtSom(amount)].filter(Boolean).join(' · ')}
    </OptionalReasonDialog>
  )
}
