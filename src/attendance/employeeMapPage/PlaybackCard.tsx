import { Pause, Play, SkipBack, SkipForward } from 'lucide-react'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { clockSeconds, SAMPLE_LABELS } from './locationPath'
import type { LocationLog } from './mapQueries'
import type { usePlayback } from './usePlayback'

/** Plays the way again, point by point. */
export function PlaybackCard({ points, playback }: { points: LocationLog[]; playback: ReturnType<typeof usePlayback> }) {
  const { index, isPlaying, toggle, setIndex, moveTo } = playback
  const current = index === null ? undefined : points[index]
  const position = current ? `${(index ?? 0) + 1} / ${points.length} — ${clockSeconds(current.created_at)}` : `0 / ${points.length}`
  return (
    <Card className="grid gap-3">
      <h2>Harakat qayta ijrosi</h2>
      <div className="flex items-center gap-2">
        <Button variant="outline" size="icon" aria-label="Oldingi nuqta" disabled={!index} onClick={() => setIndex((index ?? 1) - 1)}>
          <SkipBack aria-hidden />
        </Button>
        <Button className="flex-1" onClick={toggle}>
          {isPlaying ? <Pause aria-hidden /> : <Play aria-hidden />}
          {isPlaying ? "To'xtatish" : 'Ijro'}
        </Button>
        <Button
          variant="outline"
          size="icon"
          aria-label="Keyingi nuqta"
          disabled={index === null || index === points.length - 1}
          onClick={() => setIndex((index ?? 0) + 1)}
        >
          <SkipForward aria-hidden />
        </Button>
      </div>
      <input
        type="range"
        aria-label="Nuqta"
        aria-valuetext={position}
        min={0}
        max={points.length - 1}
        value={index ?? 0}
        onChange={(event) => moveTo(Number(event.target.value))}
        className="h-11 w-full accent-primary"
      />
      <p className="amount text-center text-ink-2 text-sm">{position}</p>
      {current && (
        <p className="flex flex-wrap items-center justify-center gap-2 text-sm">
          <Badge tone={current.is_inside_radius ? 'neutral' : 'destructive'}>
            {current.is_inside_radius ? 'Hudud ichida' : 'Hudud tashqarida'}
          </Badge>
          {current.distance_from_branch !== null && <span>Masofa: {Math.round(current.distance_from_branch)}m</span>}
          <span className="text-ink-3">{SAMPLE_LABELS[current.event_type]}</span>
        </p>
      )}
    </Card>
  )
}
