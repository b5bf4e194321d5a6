import { useState } from 'react'
import { SourceBranchSelect as Select } from '#/sales/SourceBranchSelect'
import { parseSourceBranch } from '#/sales/sourceBranch'

export function SourceBranchSelect() {
  const [value, setValue] = useState('')
  return (
    <>
      <Select value={value} onChange={setValue} required />
      <output>{parseSourceBranch(value).source}</output>
    </>
  )
}
