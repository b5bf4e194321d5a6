/*
 * Shows the form until a registration succeeds, then the new pharmacy's screen, which a reload
 * does not bring back.
 */
import { useState } from 'react'
import { NewPharmacyScreen } from './NewPharmacyScreen'
import { RegistrationScreen } from './RegistrationScreen'
import type { NewPharmacy } from './registration'

export function Register() {
  const [pharmacy, setPharmacy] = useState<NewPharmacy>()
  return pharmacy ? <NewPharmacyScreen pharmacy={pharmacy} /> : <RegistrationScreen onRegistered={setPharmacy} />
}
