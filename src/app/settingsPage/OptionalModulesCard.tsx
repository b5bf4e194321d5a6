import { useMutation, useMutationState, useQueryClient } from '@tanstack/react-query'
import { toFriendlyError } from '#/core/backend/errors'
import { DEFAULT_MODULES, type ModuleSwitches, moduleSwitchesQuery, useModuleSwitches, useSaveModuleSwitches } from '#/core/session/modules'
import { Card } from '#/core/ui/Card'
import { Switch } from '#/core/ui/form/Switch'
import { Loaded } from '#/core/ui/Loaded'
import { notify } from '#/core/ui/toast'

const OPTIONAL_MODULE_TEXTS = [
  {
    key: 'motivation',
    title: 'Motivatsiya va muddati yaqin tovarlar',
    hint: "Xodimlarga dori sotuvi bo'yicha bonus kampaniyalari",
  },
  { key: 'doctors', title: 'Shifokorlar', hint: 'Shifokorlar, ularning sotuvlari va bonuslari' },
  { key: 'customer_relations', title: 'Mijozlar aloqasi', hint: "Filialning QR sahifasi: shikoyat, fikr, dori so'rovi" },
] as const

/** The parts of the application that a pharmacy may do without. */
export function OptionalModulesCard() {
  const stored = useModuleSwitches()
  const { moved, move } = useMovedSwitches()
  const show = (switches?: ModuleSwitches) =>
    OPTIONAL_MODULE_TEXTS.map(({ key, title, hint }) => (
      <Switch
        key={key}
        label={title}
        detail={hint}
        checked={moved.get(key) ?? (switches ?? DEFAULT_MODULES)[key] === true}
        disabled={!switches || moved.has(key)}
        onChange={(on) => move({ key, on })}
      />
    ))

  return (
    <Card className="grid gap-2">
      <h2 className="text-lg">Qo'shimcha bo'limlar</h2>
      <Loaded query={stored} waiting={show()}>
        {show}
      </Loaded>
      <p className="text-ink-3 text-sm">O'chirilgan bo'lim menyudan yashiriladi, ma'lumotlari saqlanib qoladi.</p>
    </Card>
  )
}

type Move = { key: string; on: boolean }

const MOVES = ['volmira', 'modules', 'move']

/** Switches that were moved and are not stored yet. All lie in one record, so each change waits for the one before it. */
function useMovedSwitches() {
  const client = useQueryClient()
  const save = useSaveModuleSwitches()
  const { mutate: move } = useMutation({
    mutationKey: MOVES,
    scope: { id: 'modules' },
    mutationFn: async ({ key, on }: Move) => {
      // Somebody else may have moved the others since they were read.
      const stored = await client.fetchQuery({ ...moduleSwitchesQuery, staleTime: 0, retry: false })
      const error = await save({ ...stored, [key]: on })
      if (error) throw error
    },
    onSuccess: (_, { on }) => notify.success(on ? "Bo'lim yoqildi" : "Bo'lim menyudan yashirildi"),
    onError: (error) => notify.error(`Saqlab bo'lmadi: ${toFriendlyError(error)}`),
  })
  const moves = useMutationState({
    filters: { mutationKey: MOVES, status: 'pending' },
    select: ({ state }) => state.variables as Move,
  })
  return { moved: new Map(moves.map(({ key, on }) => [key, on])), move }
}
