import { Badge } from '#/core/ui/Badge'
import type { SupplierType } from '../supplierDebt'

export function VariantBadge({ type }: { type: SupplierType | null }) {
  return <Badge>{type === 'expense_based' ? '2-Variant' : '1-Variant'}</Badge>
}
