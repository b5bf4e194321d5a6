/** What a tab without a page of its own is about. */
export function TabHeading({ title, detail }: { title: string; detail: string }) {
  return (
    <div>
      <h2 className="text-lg">{title}</h2>
      <p className="text-ink-3 text-sm">{detail}</p>
    </div>
  )
}
