import { useState } from 'react'
import { type DayKey, formatYmd, parseYmd } from '#/core/days'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { NativeDateField } from '#/core/ui/form/NativeDateField'
import { notify } from '#/core/ui/toast'
import { useToday } from '#/core/useToday'
import { CustomerReturnFields } from '#/sales/CustomerReturnFields'
import { parseReturnAmount, useInvalidateCustomerReturns } from '#/sales/customerReturns'
import { SmenaWarningBanner } from '#/sales/SmenaWarningBanner'
import { TillWarning } from '#/sales/TillWarning'
import { useSmenaSanaPreview } from '#/sales/useSmenaSanaPreview'
import { BranchField } from './BranchField'
import { storeReturn } from './storeReturn'

type CustomerReturnDialogProps = { open: boolean; onOpenChange: (open: boolean) => void; branchId: string | null }

/** What a customer brought back is paid out of the branch's second cash. */
export function CustomerReturnDialog({ open, onOpenChange, branchId: formBranchId }: CustomerReturnDialogProps) {
  const { user, profile } = useAuth()
  const choosesBranch = isDirector(profile?.role)
  const [chosenBranchId, setChosenBranchId] = useState<string>()
  const branchId = chosenBranchId ?? formBranchId
  const today = useToday()
  const [chosenDay, setChosenDay] = useState<DayKey>()
  const day = chosenDay ?? today
  const emptyReturn = { summa: '', employee_id: user?.id ?? '', izoh: '' }
  const [value, setValue] = useState(emptyReturn)
  const [isTried, setIsTried] = useState(false)
  const hasNoAmount = parseReturnAmount(value.summa) === 0
  const smena = useSmenaSanaPreview(branchId, day, open)
  const refreshReturns = useInvalidateCustomerReturns()
  const { save: store, isSaving } = useSaveOnce(storeReturn, {
    name: 'customer_return',
    about: null,
    beside: ['izoh'],
  })

  function show(isShown: boolean) {
    setIsTried(false)
    onOpenChange(isShown)
  }

  async function save() {
    setIsTried(true)
    if (!branchId) return notify.error('Filial tanlanmagan')
    if (!user) return notify.error('Foydalanuvchi topilmadi')
    if (hasNoAmount) return notify.error('Summani kiriting')
    const result = await store({ ...value, branch_id: branchId, sana: day, created_by: user.id })
    // Also after a failure: the answer alone may have got lost.
    void refreshReturns()
    if (!result?.ok) return
    setValue(emptyReturn)
    setChosenBranchId(undefined)
    show(false)
  }

  return (
    <Dialog open={open} onOpenChange={show}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Qaytarib olingan tovar</DialogTitle>
        </DialogHeader>
        {choosesBranch && (
          <BranchField
            value={branchId ?? ''}
            error={isTried && !branchId && 'Filial tanlanmagan'}
            onChange={(id) => {
              setChosenBranchId(id)
              setValue({ ...value, employee_id: emptyReturn.employee_id })
            }}
          />
        )}
        <Field label="Sana">
          <NativeDateField value={parseYmd(day)} max={parseYmd(today)} onChange={(chosen) => setChosenDay(formatYmd(chosen))} />
        </Field>
        <CustomerReturnFields
          value={value}
          onChange={setValue}
          branchId={branchId}
          amountError={isTried && hasNoAmount && 'Summani kiriting'}
        />
        <TillWarning branchId={branchId} amount={parseReturnAmount(value.summa)} />
        <SmenaWarningBanner date={day} previewDate={smena.data} failed={smena.isError} />
        <DialogFooter>
          <Button busy={isSaving} onClick={save}>
            Saqlash
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
