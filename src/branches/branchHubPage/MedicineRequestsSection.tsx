import { Notice } from '#/core/ui/Notice'
import { SubmissionList } from './SubmissionList'

export function MedicineRequestsSection({ branchId }: { branchId: string }) {
  return (
    <>
      <Notice title="Bu faqat mijozning dori so‘rovi. Avtomatik savdo yoki retsept yaratilmaydi — mijoz bilan bog‘lanib, odatdagi savdo jarayonini o‘zingiz bajarasiz." />
      <SubmissionList branchId={branchId} kind="medicine_request" empty="Dori so‘rovlari yo‘q." />
    </>
  )
}
