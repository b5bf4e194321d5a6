import { useQuery, useQueryClient } from '@tanstack/react-query'
import { Banknote, Gift, HandCoins, UserX } from 'lucide-react'
import { useState } from 'react'
import { useNavigate, useParams } from 'react-router'
import { softDeleteCommitment, softDeleteOnce } from '#/core/auditActions'
import { DATE_PRESET_LABELS, type DayKey, formatDateDmy, getDateRangePreset, parseYmd } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { ActionRow } from '#/core/ui/ActionRow'
import { Badge } from '#/core/ui/Badge'
import { DeleteRecordDialog } from '#/core/ui/DeleteRecordDialog'
import { EmptyState } from '#/core/ui/EmptyState'
import { FiguresSkeleton } from '#/core/ui/FiguresSkeleton'
import { FilterChips } from '#/core/ui/FilterChips'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import { TabPanel, Tabs } from '#/core/ui/Tabs'
import { useToday } from '#/core/useToday'
import { CommitmentList } from './doctorProfilePage/commitments/CommitmentList'
import { DoctorCommitmentDialog } from './doctorProfilePage/commitments/DoctorCommitmentDialog'
import { PayCommitmentDialog } from './doctorProfilePage/commitments/PayCommitmentDialog'
import { PeriodFigures } from './doctorProfilePage/PeriodFigures'
import { ManualDoctorBonusDialog } from './doctorProfilePage/payments/ManualDoctorBonusDialog'
import { PayDoctorBonusDialog } from './doctorProfilePage/payments/PayDoctorBonusDialog'
import { PaymentList } from './doctorProfilePage/payments/PaymentList'
import { useRefreshMoney } from './doctorProfilePage/payments/usePaymentEntry'
import { BulkDoctorProductsDialog } from './doctorProfilePage/products/BulkDoctorProductsDialog'
import { DoctorProductDialog } from './doctorProfilePage/products/DoctorProductDialog'
import { ProductTargets } from './doctorProfilePage/products/ProductTargets'
import { type CommitmentView, paymentDay, periodFigures } from './doctorProfilePage/profileFigures'
import {
  type Doctor,
  type DoctorBonusPayment,
  type DoctorProduct,
  type DoctorProfile,
  doctorProfileQuery,
} from './doctorProfilePage/profileQuery'
import { useDoctorFeeds } from './useDoctorFeeds'

/** One doctor of the bonus programme: what he is to reach, what he was promised and what he got. */
export function DoctorProfilePage() {
  const { id = '' } = useParams()
  const navigate = useNavigate()
  const client = useQueryClient()
  const query = doctorProfileQuery(id)
  const profile = useQuery(query)
  useDoctorFeeds(query.queryKey)
  const goBack = () => void navigate('/doctors')
  const reload = () => void client.invalidateQueries({ queryKey: query.queryKey })

  return (
    <div className="grid grid-cols-1 gap-3">
      {!profile.data?.doctor && <PageHeader title="Shifokor" onBack={goBack} />}
      <Loaded query={profile} waiting={<FiguresSkeleton />} failedTitle="Shifokor yuklanmadi">
        {({ doctor, ...records }) =>
          doctor ? (
            <Profile key={doctor.id} doctor={doctor} records={records} onBack={goBack} onChanged={reload} />
          ) : (
            <EmptyState title="Shifokor topilmadi" icon={UserX} />
          )
        }
      </Loaded>
    </div>
  )
}

const PRESETS = ['today', 'last7', 'month', 'year'] as const

type DialogName = 'products' | 'payment' | 'manual' | 'commitment'
type ProfileProps = { doctor: Doctor; records: Omit<DoctorProfile, 'doctor'>; onBack: () => void; onChanged: () => void }

function Profile({ doctor, records, onBack, onChanged }: ProfileProps) {
  const { profile } = useAuth()
  const mayCorrect = isDirector(profile?.role)
  const refreshMoney = useRefreshMoney()
  const [preset, setPreset] = useState<(typeof PRESETS)[number]>('month')
  const [tab, setTab] = useState<'products' | 'commitments' | 'payments'>('products')
  const [dialog, setDialog] = useState<DialogName>()
  const [editedProduct, setEditedProduct] = useState<DoctorProduct>()
  const [editedCommitment, setEditedCommitment] = useState<CommitmentView>()
  const [payingId, setPayingId] = useState<string>()
  const [cancelled, setCancelled] = useState<DoctorBonusPayment>()
  const [deleted, setDeleted] = useState<CommitmentView>()

  const { products } = records
  const period = getDateRangePreset(preset, parseYmd(useToday()))
  const figures = periodFigures(records, period)
  const close = () => setDialog(undefined)
  const person = { doctorId: doctor.id, doctorName: doctor.ism, branchId: doctor.branch_id }
  const assign = () => setDialog('commitment')

  return (
    <>
      <PageHeader
        title={
          <>
            {doctor.ism} {doctor.archived_at && <Badge>📦 Arxiv</Badge>}
          </>
        }
        detail={[doctor.ixtisoslik || '—', doctor.branch_nom || '—', doctor.telefon?.replaceAll(' ', '\u00a0')].filter(Boolean).join(' · ')}
        onBack={onBack}
      />
      <p className="text-ink-3 text-sm">Vaqt oralig'i — barcha hisoblar transaction_date bo'yicha</p>
      <FilterChips
        sticky
        label="Davr"
        value={preset}
        onChange={setPreset}
        options={PRESETS.map((value) => ({ value, label: DATE_PRESET_LABELS[value] }))}
      />
      <p className="font-semibold text-sm">
        {formatDateDmy(period.from)} — {formatDateDmy(period.to)}
      </p>
      <PeriodFigures figures={figures} period={DATE_PRESET_LABELS[preset]} />
      <ActionRow
        actions={[
          {
            label: products.length > 0 ? "Bonus to'lash" : 'Mahsulot kerak',
            icon: Banknote,
            disabled: products.length === 0,
            onClick: () => setDialog('payment'),
          },
          { label: "Qo'shimcha bonus", icon: Gift, onClick: () => setDialog('manual') },
          { label: 'Mahsulotsiz bonus tayinlash', icon: HandCoins, onClick: assign },
        ]}
      />
      <p className="text-ink-3 text-sm">To'lov xarajatga "Doctor Bonus" turi bilan yoziladi · ombor va savdoga ta'sir qilmaydi</p>

      <Tabs
        label="Bo'limlar"
        value={tab}
        onChange={setTab}
        tabs={[
          { value: 'products', label: `Maqsadlar (${products.length})` },
          { value: 'commitments', label: `Tayinlangan (${figures.commitments.length})` },
          { value: 'payments', label: `To'lovlar (${figures.payments.length})` },
        ]}
      >
        <TabPanel value="products">
          <ProductTargets
            products={products}
            payments={figures.payments}
            onAdd={() => setDialog('products')}
            onEdit={setEditedProduct}
            onDeleted={onChanged}
          />
        </TabPanel>
        <TabPanel value="commitments">
          <CommitmentList
            commitments={figures.commitments}
            onAdd={assign}
            onPay={({ id }) => setPayingId(id)}
            onEdit={mayCorrect ? setEditedCommitment : undefined}
            onDelete={mayCorrect ? setDeleted : undefined}
          />
        </TabPanel>
        <TabPanel value="payments">
          <PaymentList payments={figures.payments} doctor={doctor} onCancel={mayCorrect ? setCancelled : undefined} />
        </TabPanel>
      </Tabs>

      <BulkDoctorProductsDialog open={dialog === 'products'} onClose={close} doctorId={doctor.id} onSaved={onChanged} />
      <DoctorProductDialog
        open={editedProduct !== undefined}
        onClose={() => setEditedProduct(undefined)}
        doctorId={doctor.id}
        initial={editedProduct}
        onSaved={onChanged}
      />
      <PayDoctorBonusDialog
        {...person}
        open={dialog === 'payment'}
        onClose={close}
        branchName={doctor.branch_nom}
        payments={records.payments}
        onPaid={onChanged}
      />
      <ManualDoctorBonusDialog {...person} open={dialog === 'manual'} onClose={close} payments={records.payments} onPaid={onChanged} />
      <DoctorCommitmentDialog
        {...person}
        open={dialog === 'commitment'}
        onClose={close}
        onSaved={onChanged}
        promises={records.commitments}
      />
      {editedCommitment && (
        <DoctorCommitmentDialog
          {...person}
          open
          onClose={() => setEditedCommitment(undefined)}
          onSaved={onChanged}
          commitment={figures.allCommitments.find(({ id }) => id === editedCommitment.id) ?? editedCommitment}
        />
      )}
      <PayCommitmentDialog
        open={payingId !== undefined}
        onClose={() => setPayingId(undefined)}
        commitment={figures.allCommitments.find(({ id }) => id === payingId)}
        doctorName={doctor.ism}
        onPaid={onChanged}
        onRefused={onChanged}
      />
      {cancelled && (
        <DeleteRecordDialog
          title="Bonus to'lovini bekor qilish"
          description="Bekor qilingan yozuv tarixiy ma'lumot sifatida saqlanadi, lekin barcha hisob-kitoblardan chiqariladi."
          warning={<RecordInWords {...cancelled} day={paymentDay(cancelled)} />}
          confirmLabel="Bekor qilish"
          remove={(reason) => softDeleteOnce('doctor_bonus_payments', cancelled.id, reason)}
          success="🗑️ Yozuv bekor qilindi"
          failure="O'chirishda xato"
          onClose={() => setCancelled(undefined)}
          onChanged={() => {
            refreshMoney()
            onChanged()
          }}
        />
      )}
      {deleted && (
        <DeleteRecordDialog
          title="Tayinlangan bonusni o'chirish"
          description="Yozuv tarixda saqlanadi, lekin ro'yxat va hisob-kitoblardan chiqariladi."
          warning={<RecordInWords {...deleted} day={deleted.transaction_date} />}
          remove={(reason) => softDeleteOnce('doctor_bonus_commitments', deleted.id, reason, softDeleteCommitment)}
          success="🗑️ Tayinlangan bonus o'chirildi"
          failure="O'chirishda xato"
          onClose={() => setDeleted(undefined)}
          onChanged={onChanged}
        />
      )}
    </>
  )
}

const RecordInWords = ({ day, amount, izoh }: { day: DayKey; amount: number; izoh: string | null }) => (
  <>
    {formatDateDmy(day)} — {fmtSom(amount)}
    {izoh && <span className="block font-normal text-sm wrap-anywhere">{izoh}</span>}
  </>
)
