import { formatUzPhone } from '#/core/phone'
import { useBranches } from '#/core/query/referenceData'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { PhoneInput } from '#/core/ui/form/PhoneInput'
import { Select } from '#/core/ui/form/Select'
import { Switch } from '#/core/ui/form/Switch'
import { Spinner } from '#/core/ui/Spinner'
import { type DebtEntry, type TypedDebt, takeName } from './debtEntry'
import type { ClientMatch } from './findClient'
import { KnownClientCard, OtherBranchNotice, SimilarClients } from './KnownClients'
import type { useKnownClients } from './useKnownClients'

type ClientFieldsProps = {
  entry: DebtEntry
  /** The dialog was opened from the sheet of this client. */
  isFixed: boolean
  canChooseBranch: boolean
  known: ReturnType<typeof useKnownClients>
  errorOf: (field: keyof TypedDebt) => string | false | undefined
  onChange: (changes: Partial<DebtEntry>) => void
  onOpenClient: (branchId: string, key: string) => void
}

/** Who owes, and whether he is known already. */
export function ClientFields({ entry, isFixed, canChooseBranch, known, errorOf, onChange, onOpenClient }: ClientFieldsProps) {
  const branches = useBranches()
  const { own } = known
  const isNameTaken = own !== undefined && !entry.hasNoPhone
  const ownCard = own && (
    <KnownClientCard client={own} showLimit={entry.kind === 'new'} onOpen={() => onOpenClient(own.branch_id, own.key)} />
  )

  function choose(match: ClientMatch) {
    const phone = formatUzPhone(match.phone)
    if (phone) onChange({ hasNoPhone: false, phone, client_name: match.client_name })
    else onOpenClient(match.branch_id, match.key)
  }

  return (
    <>
      {canChooseBranch && !isFixed && (
        <Field label="Filial" required error={errorOf('branch_id')}>
          <Select
            value={entry.branch_id}
            onChange={(branch_id) => onChange(takeName({ ...entry, branch_id }, known.withPhone))}
            placeholder="Filialni tanlang"
            options={(branches.data ?? []).map(({ id, nom }) => ({ value: id, label: nom }))}
          />
        </Field>
      )}
      <div className="grid gap-1">
        {!isFixed && (
          <Switch
            label="Telefoni yo'q"
            checked={entry.hasNoPhone}
            onChange={(hasNoPhone) => onChange({ hasNoPhone, phone: hasNoPhone ? '' : entry.phone })}
            className="py-1"
          />
        )}
        {!entry.hasNoPhone && (
          <Field
            label={
              <>
                Telefon
                {known.isSearching && <Spinner className="-my-1 ml-2 inline" />}
              </>
            }
            required
            error={errorOf('phone')}
            hint={isFixed && "Telefon raqamini faqat direktor o'zgartiradi"}
          >
            <PhoneInput value={entry.phone} onChange={(phone) => onChange({ phone })} disabled={isFixed} />
          </Field>
        )}
      </div>
      {!entry.hasNoPhone && ownCard}
      {known.others.map((match) => (
        <OtherBranchNotice key={`${match.branch_id}${match.key}`} client={match} />
      ))}
      <Field label="Mijoz ismi" required error={errorOf('client_name')} hint={isNameTaken && 'Ism mavjud mijozdan olindi'}>
        <Input
          value={entry.client_name}
          onChange={(event) => onChange({ client_name: event.target.value })}
          disabled={isFixed || isNameTaken}
          autoComplete="off"
        />
      </Field>
      {entry.hasNoPhone && ownCard}
      <SimilarClients clients={known.similar} onChoose={choose} />
      <Field label="Manzil">
        <Input value={entry.address} onChange={(event) => onChange({ address: event.target.value })} autoComplete="off" />
      </Field>
    </>
  )
}
