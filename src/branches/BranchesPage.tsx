import { useQuery, useQueryClient } from '@tanstack/react-query'
import { Plus } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useSearchParams } from 'react-router'
import { archiveEntity } from '#/core/archive'
import { toFriendlyError } from '#/core/backend/errors'
import { ModuleGuideButton } from '#/core/moduleGuide/ModuleGuideButton'
import { queryKeys, refreshHeads } from '#/core/query/queryKeys'
import { AlertDialog } from '#/core/ui/AlertDialog'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { EmptyState } from '#/core/ui/EmptyState'
import { Loaded } from '#/core/ui/Loaded'
import { OldFigures } from '#/core/ui/OldFigures'
import { PageHeader } from '#/core/ui/PageHeader'
import { Skeleton } from '#/core/ui/Skeleton'
import { notify, showError } from '#/core/ui/toast'
import { useLastShown } from '#/core/ui/useLastShown'
import { useToday } from '#/core/useToday'
import { type BranchCard, branchCardsQuery } from './branchCards'
import { BranchCardView } from './branchesPage/BranchCardView'
import { BranchFormDialog } from './branchesPage/BranchFormDialog'

/** The director's branches: who manages them, what they have sold today, what they own. */
export function BranchesPage() {
  const cards = useBranchCards()
  const [address] = useSearchParams()
  const [isAdding, setIsAdding] = useState(address.has('yangi')) // the notice of a new pharmacy leads here
  const [edited, setEdited] = useState<BranchCard>()
  const [archived, setArchived] = useState<BranchCard>()
  const shownEdited = useLastShown(edited)
  const shownArchived = useLastShown(archived)
  const { archive, isArchiving } = useArchiveBranch()

  return (
    <div className="grid gap-3">
      <PageHeader
        title="Filiallar"
        beside={<ModuleGuideButton moduleKey="branches" />}
        detail="Filiallarni boshqarish va monitoring"
        action={
          <Button size="small" onClick={() => setIsAdding(true)}>
            <Plus aria-hidden /> Filial qo'shish
          </Button>
        }
      />
      {cards.data && <OldFigures heads={['branches']} />}
      <div className="grid gap-3 sm:grid-cols-2 xl:grid-cols-3">
        <Loaded query={cards} waiting={<CardSkeletons />} failedTitle="Filiallar yuklanmadi">
          {(branches) =>
            branches.length === 0 ? (
              <Card className="col-span-full">
                <EmptyState title="Filial topilmadi" />
              </Card>
            ) : (
              branches.map((branch) => (
                <BranchCardView key={branch.id} branch={branch} onEdit={() => setEdited(branch)} onArchive={() => setArchived(branch)} />
              ))
            )
          }
        </Loaded>
      </div>
      <BranchFormDialog open={isAdding} onOpenChange={setIsAdding} />
      <BranchFormDialog open={edited !== undefined} onOpenChange={() => setEdited(undefined)} branch={shownEdited} />
      <AlertDialog
        open={archived !== undefined}
        onOpenChange={() => setArchived(undefined)}
        title="Arxivlash"
        description={`"${shownArchived?.nom}" filialini arxivlamoqchimisiz?`}
        confirmLabel="Arxivlash"
        destructive
        busy={isArchiving}
        onConfirm={async () => {
          if (archived) await archive(archived)
          setArchived(undefined)
        }}
      />
    </div>
  )
}

/** Read at every visit, and again when a new day begins. */
function useBranchCards() {
  const cards = useQuery({ ...branchCardsQuery, refetchOnMount: 'always' })
  const today = useToday()
  const isOfAnotherDay = cards.data?.some(({ sales_day }) => sales_day !== today) ?? false
  const { refetch } = cards
  useEffect(() => {
    if (isOfAnotherDay) void refetch({ cancelRefetch: false })
  }, [isOfAnotherDay, refetch])
  return cards
}

/** The card goes at once, and comes back when the backend refuses. */
function useArchiveBranch() {
  const client = useQueryClient()
  const [isArchiving, setIsArchiving] = useState(false)

  async function archive({ id }: BranchCard) {
    setIsArchiving(true)
    const key = queryKeys.branchCards()
    await client.cancelQueries({ queryKey: key })
    const kept = client.getQueryData<BranchCard[]>(key)
    client.setQueryData<BranchCard[]>(key, (cards) => cards?.filter((card) => card.id !== id))
    try {
      await archiveEntity('branch', id)
      notify.success('Muvaffaqiyat', { description: "Filial arxivga o'tkazildi" })
    } catch (error) {
      if (kept) client.setQueryData(key, kept)
      showError(toFriendlyError(error, 'Arxivlashda xatolik'))
    }
    // Also after a failure: the answer alone may have been lost.
    void refreshHeads(client, 'branches')
    setIsArchiving(false)
  }
  return { archive, isArchiving }
}

function CardSkeletons() {
  return [1, 2, 3, 4].map((card) => <Skeleton key={card} className="h-72 rounded-card" />)
}
