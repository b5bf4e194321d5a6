import { useEffect, useEffectEvent } from 'react'
import { useSearchParams } from 'react-router'

/** A link names the employee whose wages it is about as `open`, and says with `leaves` that he goes. Both leave the address at once. */
export function useInvitedEmployee(open: (userId: string, leaves: boolean) => void): void {
  const [address, setAddress] = useSearchParams()
  const invited = address.get('open')
  const follow = useEffectEvent((userId: string) => {
    open(userId, address.has('leaves'))
    const others = new URLSearchParams(address)
    for (const name of ['open', 'leaves']) others.delete(name)
    setAddress(others, { replace: true })
  })
  useEffect(() => {
    if (invited) follow(invited)
  }, [invited])
}
