import { useState } from 'react'
import { TabPanel, Tabs } from '#/core/ui/Tabs'
import { BonusHistory } from '../bonuses/BonusHistory'
import { LoansTable } from '../loans/LoansTable'
import { SalaryPaymentLog } from '../paymentLog/SalaryPaymentLog'

const TABS = [
  { value: 'payments', label: "To'lovlar tarixi" },
  { value: 'bonuses', label: 'Bonuslar' },
  { value: 'loans', label: 'Qarzlar' },
] as const

type SalaryTabsProps = {
  /** The branch of the board, none for all. It rules the payments alone. */
  boardBranch: string | null
  /** That of a manager. */
  ownBranch: string | null
  isDirector: boolean
  onChanged: () => void
}

/** What was paid, given and lent. */
export function SalaryTabs({ boardBranch, ownBranch, isDirector, onChanged }: SalaryTabsProps) {
  const [tab, setTab] = useState<(typeof TABS)[number]['value']>('payments')
  return (
    <Tabs label="Tarix" value={tab} onChange={setTab} tabs={TABS}>
      <TabPanel value="payments">
        <SalaryPaymentLog branchFilter={boardBranch} isDirector={isDirector} onChanged={onChanged} />
      </TabPanel>
      <TabPanel value="bonuses">
        <BonusHistory branchFilter={ownBranch} isDirector={isDirector} />
      </TabPanel>
      <TabPanel value="loans">
        <LoansTable branchFilter={ownBranch} />
      </TabPanel>
    </Tabs>
  )
}
