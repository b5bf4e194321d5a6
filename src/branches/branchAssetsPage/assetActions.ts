import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { RecordChanged } from '#/core/backend/correctRow'
import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { bookOnce, type Earlier } from '#/core/backend/storeOnce'
import { type DayKey, todayYmd } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { queryKeys } from '#/core/query/queryKeys'

export type AssetAction = 'init' | 'deposit' | 'expired' | 'edit' | 'delete'
/** `seen` is what the dialog has shown: the balance, or what was entered of this month's expired goods. */
export type AssetEntry = { branchId: string; action: AssetAction; amount: number; note: string; seen: number }

/** With `earlier`, an attempt had arrived before: `stands` says what it has stored. */
export type AssetResult = { ok: true; earlier?: undefined } | { ok: true; stands: string; earlier: Earlier } | { ok: false; error: string }

export const ASSET_ACTION_TEXTS: Record<AssetAction, { title: string; explanation: string }> = {
  init: {
    title: 'Qoldiqni ishga tushirish',
    explanation: "Filial uchun boshlang'ich qoldiq summasini kiriting. Bundan so'ng savdolar avto ayriladi.",
  },
  deposit: {
    title: "Qoldiqqa pul qo'shish",
    explanation: "Mavjud qoldiqqa qo'shimcha pul qo'shish (yangi tovar, investitsiya).",
  },
  expired: {
    title: "Muddati o'tgan tovar",
    explanation:
      "Joriy oydagi muddati o'tgan tovar summasini kiriting. FAQAT filial balansidan ayriladi — savdo, xarajat va foyda hisobiga TEGMAYDI. Har oy uchun bitta yozuv (qayta kiritilsa yangilanadi).",
  },
  edit: {
    title: 'Filial balansini tahrirlash',
    explanation:
      "Yangi balans summasini kiriting. Faqat filial balansi yangilanadi — savdo, xarajat va boshqa moliyaviy ma'lumotlarga TEGMAYDI.",
  },
  delete: {
    title: "Filial balansini o'chirish",
    explanation: "Filial balansi 0 ga tushiriladi va qoldiq o'chirilgan deb belgilanadi. Savdo, xarajat va tranzaksiya tarixiga TEGMAYDI.",
  },
}

/** The first mistake of an entry; '' when there is none. */
export function checkAssetEntry(action: AssetAction, typed: string): string {
  const amount = Number(typed)
  if (action === 'delete') return ''
  if (action === 'edit') return typed !== '' && amount >= 0 ? '' : "To'g'ri summa kiriting"
  return amount > 0 ? '' : 'Musbat summa kiriting'
}

async function getAccountId(): Promise<string> {
  const { data } = await backendClient.auth.getSession()
  if (!data.session) throw new Error("Auth yo'q")
  return data.session.user.id
}

const monthOf = (branch_id: string, day: DayKey) => ({ branch_id, year: Number(day.slice(0, 4)), month: Number(day.slice(5, 7)) })

const readExpiredGoods = async (branchId: string, day: DayKey) =>
  (await backendClient.from('expired_products').select('amount, created_by').match(monthOf(branchId, day)).maybeSingle().throwOnError())
    .data

/** What is stored for this month; null when nothing is. */
export const expiredGoodsQuery = (branchId: string, today: DayKey) =>
  queryOptions({
    queryKey: ['expired-products', branchId, today],
    queryFn: async (): Promise<number | null> => (await readExpiredGoods(branchId, today))?.amount ?? null,
    gcTime: 0,
  })

/** Whether a branch has entered its sale of the day. One that was deleted and is entered anew counts since the first time. */
export const saleEnteredQuery = (branchId: string, day: DayKey) =>
  queryOptions({
    queryKey: queryKeys.sales({ scope: 'entered', branchId, day }),
    queryFn: async (): Promise<boolean> => {
      const ofDay = backendClient.from('sales').select('id').match({ branch_id: branchId, sana: day })
      return (await ofDay.limit(1).throwOnError()).data.length > 0
    },
    staleTime: 0,
  })

async function storeExpiredGoods({ branchId, amount, note, seen }: AssetEntry): Promise<void> {
  const sana = todayYmd()
  const created_by = await getAccountId()
  const stored = await withTimeout(readExpiredGoods(branchId, sana))
  if (stored && stored.created_by !== created_by && ![seen, amount].includes(stored.amount)) throw new RecordChanged()
  const row = { ...monthOf(branchId, sana), amount, sana, note: note || null, created_by }
  await withTimeout(backendClient.from('expired_products').upsert(row, { onConflict: 'branch_id,year,month' }).throwOnError())
}

/** Changes a reserve, once for each id. */
export async function storeAssetAction(entry: AssetEntry, id: string, isRepeated: boolean): Promise<AssetResult> {
  const { branchId, action, amount, note, seen } = entry
  try {
    if (action === 'expired') {
      await storeExpiredGoods(entry)
      return { ok: true }
    }
    const request = { _branch: branchId, _action: action, _amount: action === 'delete' ? null : amount, _note: note || null }
    const call = backendClient.rpc('asset_action', { ...request, p_client_event_id: id, _seen: seen }).throwOnError()
    const booked = await bookOnce({ amount, note }, call, () => findStored(entry, id), isRepeated)
    if (!booked.earlier) return { ok: true }
    const stands = action === 'delete' ? ASSET_ACTION_TEXTS.delete.title : fmtSom(booked.stored.amount)
    return { ok: true, stands, earlier: booked.earlier }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error, 'Xatolik') }
  }
}

async function findStored({ action, amount }: AssetEntry, id: string) {
  const { data } = await backendClient.from('branch_asset_logs').select('amount, note').eq('id', id).maybeSingle().throwOnError()
  if (!data || (action !== 'edit' && action !== 'delete')) return data
  // The row holds the difference, and words of its own before the note. An entry with another sum has an id of its own.
  return { amount, note: data.note?.replace(/^Qo'lda tahrirlash(: )?/, '') ?? null }
}
