import { useEffect, useEffectEvent } from 'react'
import { useSearchParams } from 'react-router'

/** A link names the employee whose wages it is about as `open`, which leaves the address at once. */
export function useInvitedEmployee(open: (userId: string) => void): void {
  const [address, setAddress] = useSearchParams()
  const invited = address.get('open')
  const follow = useEffectEvent((userId: string) => {
    open(userId)
    const others = new URLSearchParams(address)
    others.delete('open')
    setAddress(others, { replace: true })
  })
  useEffect(() => {
    if (invited) follow(invited)
  }, [invited])
}
