import { useEffect, useState } from 'react'
import { isNativeShell } from '#/device/platform'
import { ATTENDANCE_RADIUS_M, haversineMeters } from '../branchArea'

type Position = { latitude: number; longitude: number; accuracy: number }
type Options = { branchLat?: number; branchLng?: number; enabled: boolean; radiusMeters?: number }

/** Follows how far the phone is from its branch, while somebody looks. */
export function useBranchGeofence({ branchLat, branchLng, enabled, radiusMeters = ATTENDANCE_RADIUS_M }: Options) {
  const [position, setPosition] = useState<Position | null>(null)
  const [gpsError, setGpsError] = useState<string | null>(null)
  const isOn = enabled && branchLat !== undefined && branchLng !== undefined

  useEffect(() => {
    if (!isOn) return
    const take = ({ coords: { latitude, longitude, accuracy } }: { coords: Position }) => {
      setPosition({ latitude, longitude, accuracy })
      setGpsError(null)
    }
    const stop = watchPosition(take, (error) => setGpsError(error?.message || 'GPS xatolik'))
    return () => {
      stop()
      setPosition(null)
      setGpsError(null)
    }
  }, [isOn])

  const metres = position && isOn ? haversineMeters(position.latitude, position.longitude, branchLat, branchLng) : null
  return {
    position,
    gpsError,
    distance: metres === null ? null : Math.round(metres),
    isInsideRadius: metres === null ? null : metres <= radiusMeters,
  }
}

type Failed = (error?: { message?: string } | null) => void

const LOOK_EVERY_MS = 5000

/** By the shell's own service, or by the browser where the shell cannot. Answers the way to end it. */
function watchPosition(take: (position: { coords: Position }) => void, fail: Failed): () => void {
  let end = () => {}
  let isOver = false
  // Beside a browser's own watch, "Ketdim" would wait for the next movement of a phone that lies still.
  function lookInBrowser() {
    if (isOver || !navigator.geolocation) return
    const lookAgain = () => {
      const timer = setTimeout(lookInBrowser, LOOK_EVERY_MS)
      end = () => clearTimeout(timer)
    }
    navigator.geolocation.getCurrentPosition(
      (position) => {
        if (!isOver) take(position)
        lookAgain()
      },
      (error) => {
        if (!isOver) fail(error)
        lookAgain()
      },
      { enableHighAccuracy: true, maximumAge: 10_000, timeout: 15_000 },
    )
  }
  async function watchInShell() {
    const { Geolocation } = await import('@capacitor/geolocation')
    const id = await Geolocation.watchPosition({ enableHighAccuracy: true, timeout: 15_000 }, (position, error) =>
      position ? take(position) : fail(error),
    )
    end = () => void Geolocation.clearWatch({ id })
    if (isOver) end()
  }
  if (isNativeShell()) watchInShell().catch(lookInBrowser)
  else lookInBrowser()
  return () => {
    isOver = true
    end()
  }
}
