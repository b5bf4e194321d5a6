/*
 * Decides which quick sales and sales a viewer sees, and works out the figures, the best and the
 * ranking from them. The functions are pure: campaignsInView and salesInView narrow the lists by
 * role and filters, and their results fit the `view` that srogFigures adds up. srogBest and
 * srogRanking group whatever sales they are given and know nothing of filters or roles.
 */
import type { DayKey } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import type { BranchLite } from '#/core/query/referenceData'
import { isDirector } from '#/core/session/roles'
import type { SrogCampaign, SrogSale } from './srogCampaign'
import type { SrogData } from './srogData'

/** "all" where nothing is chosen. */
export type SrogFilters = { branch: string; manager: string; employee: string; campaign: string; from: DayKey; to: DayKey }
export const noSrogFilters: SrogFilters = { branch: 'all', manager: 'all', employee: 'all', campaign: 'all', from: '', to: '' }

export type SrogViewer = { role: string | undefined; branchId: string | null; userId: string | null }

/** Staff sell what lies in their own branch, a director everywhere. */
export const maySell = ({ branch_id }: Pick<SrogCampaign, 'branch_id'>, { role, branchId }: SrogViewer): boolean =>
  isDirector(role) || branch_id === branchId

type Branch = Pick<BranchLite, 'id' | 'nom' | 'manager_user_id'>

/**
 * The word 'all' lets a null value through too; a real choice never matches null.
 */
const fits = (choice: string, value: string | null) => choice === 'all' || choice === value

/** A manager sees his branch, the director the one that he has chosen, an employee all of them. */
function shownBranch({ role, branchId }: SrogViewer, { branch }: SrogFilters): string {
  // The manager's own branch takes precedence, so a branch left in the filters cannot lead him to
  // another one.
  if (role === 'menejer') return branchId ?? 'all'
  return isDirector(role) ? branch : 'all'
}

/**
 * Only the branch and the campaign narrow this list; the chosen manager, employee and days apply
 * to sales alone.
 */
export function campaignsInView(campaigns: readonly SrogCampaign[], filters: SrogFilters, viewer: SrogViewer): SrogCampaign[] {
  const branch = shownBranch(viewer, filters)
  return campaigns.filter(({ id, branch_id }) => fits(branch, branch_id) && fits(filters.campaign, id))
}

export function salesInView(sales: readonly SrogSale[], filters: SrogFilters, viewer: SrogViewer, branches: readonly Branch[]): SrogSale[] {
  const branch = shownBranch(viewer, filters)
  // An employee without a user id yields null rather than 'all', so the check below still narrows
  // the list instead of opening it.
  const seller = viewer.role === 'xodim' ? viewer.userId : 'all'
  // One manager may have several branches, hence a set of ids. A sale is matched by its branch,
  // whoever sold it.
  const managed = new Set(branches.filter((one) => one.manager_user_id === filters.manager).map(({ id }) => id))
  // Every condition must hold. Days are compared as text, which follows the calendar for
  // year-month-day strings; both ends are included, and an empty `to` sets no upper end.
  return sales.filter(
    ({ branch_id, user_id, campaign_id, sana }) =>
      fits(branch, branch_id) &&
      (seller === 'all' || user_id === seller) &&
      (filters.manager === 'all' || managed.has(branch_id)) &&
      fits(filters.employee, user_id) &&
      fits(filters.campaign, campaign_id) &&
      sana >= filters.from &&
      (!filters.to || sana <= filters.to),
  )
}

const amountOf = (sales: readonly SrogSale[]) => sumMoney(sales.map((sale) => sale.amount))
const bonusOf = (sales: readonly SrogSale[]) => sumMoney(sales.map((sale) => sale.bonus_amount))

/** `view` is what the filters leave; what is the user's own counts whatever they are. */
export function srogFigures(view: SrogData, all: SrogData, userId: string | null) {
  // Only active campaigns count for what remains, while `total` below takes every campaign in
  // view: 40 against 150 in the tests.
  const active = view.campaigns.filter(({ status }) => status === 'active')
  const own = all.sales.filter(({ user_id }) => user_id === userId)
  return {
    remaining: sumMoney(active.map((campaign) => campaign.remaining_amount)),
    activeCount: active.length,
    sold: amountOf(view.sales),
    total: sumMoney(view.campaigns.map((campaign) => campaign.total_amount)),
    bonus: bonusOf(view.sales),
    ownSold: amountOf(own),
    ownBonus: bonusOf(own),
    completedCount: view.campaigns.filter(({ status }) => status === 'completed').length,
  }
}

export type Best = { id: string | null; amount: number }

/** The first of the largest. */
function best(groups: Iterable<readonly [string, number]>): Best {
  let found: Best = { id: null, amount: 0 }
  // The first group is taken even with an amount of 0, so a manager without sales can be named.
  // After that only a larger amount replaces it, which keeps the earlier of equals.
  for (const [id, amount] of groups) if (found.id === null || amount > found.amount) found = { id, amount }
  return found
}

/** Who and what has sold most. */
export function srogBest(sales: readonly SrogSale[], branches: readonly Branch[]) {
  // Gives pairs of key and sum, the shape that both `best` and the Map below take.
  const soldBy = (keyOf: (sale: SrogSale) => string) => [...groupBy(sales, keyOf)].map(([id, own]) => [id, amountOf(own)] as const)
  const ofBranches = new Map(soldBy((sale) => sale.branch_id))
  // Branches without a manager are dropped first, or they would form a group of their own. The
  // fallback only satisfies the type, since the filter has removed the nulls.
  const byManager = groupBy(
    branches.filter((branch) => branch.manager_user_id !== null),
    (branch) => branch.manager_user_id ?? '',
  )
  // A manager's amount is the sum over his branches, not what he sold himself. With 30 sold in
  // Lola's branch and 50 and nothing in Nodira's two, Nodira leads with 50.
  return {
    branch: best(ofBranches),
    manager: best([...byManager].map(([id, own]) => [id, sumMoney(own.map((branch) => ofBranches.get(branch.id)))] as const)),
    seller: best(soldBy((sale) => sale.user_id)),
    campaign: best(soldBy((sale) => sale.campaign_id)),
  }
}

const RANKED = 10

/** The sellers with the largest sums. */
export function srogRanking(sales: readonly SrogSale[]) {
  // Cutting to the limit has to come after sorting, or large sums could be lost. The sort is
  // stable, so equal sums keep the order of their groups.
  return [...groupBy(sales, (sale) => sale.user_id)]
    .map(([userId, own]) => ({ userId, amount: amountOf(own), bonus: bonusOf(own), count: own.length }))
    .sort((a, b) => b.amount - a.amount)
    .slice(0, RANKED)
}
