import { useQuery } from '@tanstack/react-query'
import { BellRing, FilePen, FileX, RefreshCw } from 'lucide-react'
import { useState } from 'react'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { ActionRow } from '#/core/ui/ActionRow'
import { Button } from '#/core/ui/Button'
import { CardSkeletons } from '#/core/ui/CardSkeletons'
import { Notice } from '#/core/ui/Notice'
import { PageHeader } from '#/core/ui/PageHeader'
import { Records } from '#/core/ui/Records'
import { SearchField } from '#/core/ui/SearchField'
import { Spinner } from '#/core/ui/Spinner'
import { notify, toast } from '#/core/ui/toast'
import { useLastShown } from '#/core/ui/useLastShown'
import { CancelContractDialog } from './contractsPage/CancelContractDialog'
import { ContractCard, type ContractStep } from './contractsPage/ContractCard'
import { ContractFillDialog } from './contractsPage/ContractFillDialog'
import { ContractReviewDialog } from './contractsPage/ContractReviewDialog'
import { ContractTabs } from './contractsPage/ContractTabs'
import { ContractViewDialog } from './contractsPage/ContractViewDialog'
import { type ContractTab, contractsQuery, filterContracts, isToFillIn, type ListedContract } from './contractsPage/contracts'
import { askForContracts } from './contractsPage/contractWrites'
import { DeleteContractDialog } from './contractsPage/DeleteContractDialog'

/** Everybody but the director fills in his contract and signs it; the director signs it too, or sends it back. */
export function ContractsPage() {
  const { user, profile } = useAuth()
  const mayDecide = isDirector(profile?.role)
  const query = useQuery(contractsQuery)
  useRealtimeTable('employment_contracts', [contractsQuery.queryKey])
  const [chosenTab, setTab] = useState<ContractTab>()
  const [search, setSearch] = useState('')
  const [opened, setOpened] = useState<{ step: ContractStep; contract: ListedContract }>()
  const contract = useLastShown(opened?.contract)
  const asking = useSaveOnce(askForContracts)

  const tab = chosenTab ?? (mayDecide ? 'submitted' : 'all')
  const own = query.data?.find(({ employee_user_id }) => employee_user_id === user?.id)
  const openContractFill = (filled: ListedContract) => setOpened({ step: 'fill', contract: filled })
  const dialog = (step: ContractStep) => ({
    open: opened?.step === step,
    onOpenChange: (open: boolean) => !open && setOpened(undefined),
  })

  async function ask(call: Parameters<typeof askForContracts>[0], title: string) {
    const result = await asking.save(call)
    if (!result) return
    if (!result.ok) return toast({ title: 'Xato', description: result.error, destructive: true })
    notify.success(title, { description: `${result.told} ta hodimga xabar yuborildi` })
  }

  return (
    <div className="grid grid-cols-1 gap-3">
      <PageHeader
        title="Ish Shartnomalari"
        detail={mayDecide ? "Hodim shartnomalarini ko'rib chiqing va tasdiqlang" : "Shartnomangizni to'ldirib, tasdiqlash uchun yuboring"}
      />
      {!mayDecide && query.isLoading && <CardSkeletons heights={['h-28', 'h-64']} className="wait-alone" />}
      {!mayDecide && own && isToFillIn(own) && <OwnContractNotice contract={own} onOpen={() => openContractFill(own)} />}
      {mayDecide && (
        <ActionRow
          actions={[
            {
              label: 'Eslatma yuborish',
              icon: BellRing,
              disabled: asking.isSaving,
              onClick: () => void ask('send_contract_reminders', 'Eslatmalar yuborildi 🔔'),
            },
            {
              label: 'Hammaga qayta yuborish',
              icon: RefreshCw,
              disabled: asking.isSaving,
              onClick: () => void ask('resend_contracts', 'Shartnomalar qayta yuborildi'),
            },
          ]}
        />
      )}
      <ContractTabs contracts={query.data} value={tab} onChange={setTab} />
      {mayDecide && <SearchField value={search} onChange={setSearch} placeholder="Hodim yoki lavozim bo'yicha qidirish..." />}
      <Records
        query={query}
        rows={query.data && filterContracts(query.data, tab, search)}
        title="Shartnomalar"
        end={query.isFetching && <Spinner />}
        empty="Bu bo'limda shartnomalar yo'q"
        onClear={search.trim() ? () => setSearch('') : undefined}
        card={(row) => (
          <ContractCard
            contract={row}
            isOwn={row.employee_user_id === user?.id}
            isDirector={mayDecide}
            onOpen={(step) => setOpened({ step, contract: row })}
          />
        )}
      />

      {contract && (
        <>
          <ContractFillDialog {...dialog('fill')} contract={contract} />
          <ContractReviewDialog {...dialog('review')} contract={contract} />
          <ContractViewDialog {...dialog('view')} contract={contract} />
          <CancelContractDialog {...dialog('cancel')} contract={contract} />
          <DeleteContractDialog {...dialog('delete')} contract={contract} />
        </>
      )}
    </div>
  )
}

function OwnContractNotice({ contract, onOpen }: { contract: ListedContract; onOpen: () => void }) {
  const isRejected = contract.status === 'rejected'
  return (
    <Notice
      tone={isRejected ? 'destructive' : 'warning'}
      icon={isRejected ? FileX : FilePen}
      title={isRejected ? "Shartnoma rad etildi — qayta to'ldiring" : 'Shartnoma yuborildi'}
      action={<Button onClick={onOpen}>{isRejected ? 'Tahrirlash va qayta yuborish' : "Hozir to'ldirish"}</Button>}
    >
      <span className="wrap-anywhere">
        {isRejected
          ? contract.rejection_reason || "Iltimos, ma'lumotlarni tekshirib, qayta yuboring."
          : "Iltimos, ish shartnomangizni to'ldirib yuboring. Bu majburiy."}
      </span>
    </Notice>
  )
}
