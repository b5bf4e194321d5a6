import { classes } from './classes'
import { Spinner } from './Spinner'

/** Stands where something comes whose shape nobody knows. What has one is awaited by skeletons. */
export const Waiting = ({ label = 'Yuklanmoqda…', className }: { label?: string; className?: string }) => (
  <div className={classes('grid place-items-center py-10', className)}>
    <Spinner label={label} />
  </div>
)
