import { AttendanceModeCard } from './AttendanceModeCard'
import { FullExcelExportCard } from './FullExcelExportCard'
import { OptionalModulesCard } from './OptionalModulesCard'
import { PharmacyCard } from './PharmacyCard'
import { PharmacyLogoCard } from './PharmacyLogoCard'

export function PharmacySettingsTab() {
  return (
    <div className="grid grid-cols-1 gap-3">
      <FullExcelExportCard />
      <PharmacyLogoCard />
      <PharmacyCard />
      <OptionalModulesCard />
      <AttendanceModeCard />
    </div>
  )
}
