import { Badge } from '#/core/ui/Badge'
import { type SupplierType, variantName } from '../supplierDebt'

export function VariantBadge({ type }: { type: SupplierType | null }) {
  return <Badge>{variantName(type)}</Badge>
}
