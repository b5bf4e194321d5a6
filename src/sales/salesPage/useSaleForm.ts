import { useState } from 'react'
import { useLocation } from 'react-router'
import { useBranches } from '#/core/query/referenceData'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import type { DraftValues } from '#/core/ui/form/formDraft'
import { useToday } from '#/core/useToday'
import { changeForm, emptySaleForm, followAddress, type SaleForm, startNextSale, takeUpDraft } from './saleForm'

export function useSaleForm() {
  const { search } = useLocation()
  const today = useToday()
  const { profile } = useAuth()
  const { data: branches } = useBranches()
  const choosesBranch = isDirector(profile?.role)
  const [stored, setForm] = useState(emptySaleForm)
  // Everybody but the director stays in his own branch, whatever the address says.
  const form = followAddress(stored, search, choosesBranch ? branches : [])
  if (form !== stored) setForm(form)

  return {
    form,
    day: form.day ?? today,
    /** The branch whose figures the page shows. */
    branchId: (choosesBranch && form.branchId) || profile?.branch_id || '',
    choosesBranch,
    change: (entries: Partial<SaleForm>) => setForm((current) => changeForm(current, entries, today)),
    takeUp: (draft: DraftValues) => setForm((current) => takeUpDraft(current, draft)),
    startNext: (branchId: string) => setForm((current) => startNextSale(current, branchId)),
  }
}
