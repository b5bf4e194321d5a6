import { CollectionStatusWidget as Widget } from '#/sales/CollectionStatusWidget'

/** Of all branches, and for one kind of money in the dark style of the analytics. */
export function CollectionStatusWidget() {
  return (
    <div className="grid gap-4">
      <Widget />
      <Widget paymentType="naqd" variant="dark" />
    </div>
  )
}
