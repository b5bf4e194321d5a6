/** Behind the label of a field that must be filled in. Screen readers hear that from the field itself. */
export function RequiredMark() {
  return (
    <span aria-hidden className="text-destructive">
      {' '}
      *
    </span>
  )
}
