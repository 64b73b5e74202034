/** The goods that went back to a supplier. */
import { router } from 'expo-router'
import { useState } from 'react'

import { deletePurchaseReturn } from '@/books/purchases/purchaseReturns'
import { firstNames } from '@/core/catalogue/deleteImpact'
import { lineQtyText, priceAsSold } from '@/core/catalogue/packs'
import { supplierNameNow } from '@/core/parties/nameNow'
import type { PurchaseReturn } from '@/core/purchases/purchase'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { formatDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { sendBack, useSeesReturns } from '@/features/purchases/returns/sendBack'
import { showAlert } from '@/platform/device/alerts'
import { usePurchaseReturns, useReturnsElsewhere } from '@/store/views/batches'
import { useSuppliers } from '@/store/views/lists'
import { useMoneyText, useUnitMoneyText } from '@/store/views/moneyText'
import { useSetting } from '@/store/views/settings'
import { useViewAs } from '@/store/writes/viewAs'
import { LineIcon } from '@/ui/icons/LineIcon'
import { alertRefusal } from '@/ui/notices/refusals'
import { TourAnchor } from '@/ui/page/tourSlots'
import { NoticeCard } from '@/ui/panels/NoticeCard'
import { Panel, Quiet } from '@/ui/panels/Panel'
import { PanelRow } from '@/ui/panels/PanelRow'
import { deleteAction } from '@/ui/rows/rowActions'
import { RestRow } from '@/ui/settings/rows'
import { Amount } from '@/ui/text/Amount'
import { MoneyColumn } from '@/ui/text/MoneyColumn'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

const TITLE = 'راجع للمورّد'

/**
 * A supplier with 12 returns shows 10 rows and an offer of the other 2.
 */
const SHOWN_AT_FIRST = 10

/**
 * How many goods the question before a deletion spells out before it merely counts the rest.
 */
const MOST_NAMED = 3

/**
 * The right is checked outside the panel, so the returns are not even read for someone who may not
 * see them.
 */
export function SupplierReturns({ supplierId }: { supplierId: RecordId }) {
  return useSeesReturns() ? <ReturnsPanel supplierId={supplierId} /> : null
}

/** The bill takes them along once it is saved again, or says why not. */
export function ReturnsElsewhere({ supplierId }: { supplierId: RecordId }) {
  const { c } = useTheme()
  const suppliers = useSuppliers()
  const written = useMoneyText()
  const elsewhere = useReturnsElsewhere(supplierId)
  // Comes after the other hooks have run, since a hook skipped on some renders would break their
  // order.
  if (!useSeesReturns()) return null
  return elsewhere.map(({ sentBack, bill }) => {
    // A bill may have no supplier. The name is then empty and the sentence says so instead of
    // naming an account.
    const billedBy = supplierNameNow(bill, suppliers)
    return (
      <NoticeCard
        key={sentBack.id}
        icon="undo-left-round"
        tone="warn"
        onPress={() => router.push({ pathname: '/purchase', params: { id: bill.id } })}
      >
        <Text grow size={13}>
          {`على حساب ${supplierNameNow(sentBack, suppliers)} راجع بقيمة ${written(sentBack.total)} من فاتورة ${billedBy ? `على حساب ${billedBy}` : 'بدون مورّد'}. افتح الفاتورة لتصحيحه.`}
        </Text>
        <LineIcon name="forward" color={c.muted} />
      </NoticeCard>
    )
  })
}

function ReturnsPanel({ supplierId }: { supplierId: RecordId }) {
  const returns = usePurchaseReturns(supplierId)
  const [showsAll, setShowsAll] = useState(false)
  const mayWrite = useViewAs() === null
  // While loading there are no rows, but returns itself stays undefined, and this is how the panel
  // tells loading from an empty list.
  const shown = (showsAll ? returns : returns?.slice(0, SHOWN_AT_FIRST)) ?? NO_ROWS
  // The column gets the amounts of the shown rows only, so it is given new ones when the rest are
  // revealed. A count of zero is passed as undefined.
  return (
    <TourAnchor id="supplier.return">
      <Panel
        title={TITLE}
        icon="undo-left-round"
        tone="neutral"
        count={returns?.length || undefined}
        action={
          mayWrite ? { label: 'إرجاع بضاعة', kind: 'add', onPress: () => sendBack(supplierId) } : undefined
        }
      >
        {!returns && <Quiet>جارٍ التحميل…</Quiet>}
        {returns?.length === 0 && <Quiet>لا بضاعة أُرجعت لهذا المورّد.</Quiet>}
        <MoneyColumn amounts={shown.map(({ total }) => total)}>
          {shown.map((row) => (
            <ReturnRow key={row.id} sentBack={row} mayWrite={mayWrite} />
          ))}
        </MoneyColumn>
        {returns && <RestRow count={returns.length - shown.length} onPress={() => setShowsAll(true)} />}
      </Panel>
    </TourAnchor>
  )
}

function ReturnRow({ sentBack, mayWrite }: { sentBack: PurchaseReturn; mayWrite: boolean }) {
  const { c } = useTheme()
  const day = formatDay(sentBack.date, useSetting('dateFormat'))
  const written = useUnitMoneyText()
  // The press, the menu and the trailing action share this one question, so none of them deletes
  // directly.
  const ask = () => askToDelete(sentBack, written)
  const record = {
    title: TITLE,
    menu: [deleteAction(ask, 'حذف الراجع')],
    trailing: [deleteAction(ask)],
  }
  return (
    <PanelRow
      recordId={sentBack.id}
      record={mayWrite ? record : undefined}
      title={returnTitle(sentBack)}
      subtitle={[day, sentBack.reason].filter(Boolean).join(' · ')}
      trailing={<Amount value={sentBack.total} tone={c.paid} />}
      accessibilityLabel={`${TITLE} بتاريخ ${day}، اضغط للحذف`}
      onPress={ask}
    />
  )
}

/**
 * Names each product once, in the order of the lines, and at most two of them. Lines of rice,
 * rice, tea and sugar give "rice، tea…"; with just two products there is no ellipsis.
 */
function returnTitle({ items }: PurchaseReturn): string {
  const names = [...new Set(items.map(({ name }) => name))]
  return `${names.slice(0, 2).join('، ')}${names.length > 2 ? '…' : ''}`
}

/** Nowhere else does he see how much went back, at which price, and what was noted. */
function askToDelete({ id, items, note }: PurchaseReturn, written: (price: MoneyAmount) => string): void {
  const goods = items.map((item) => {
    // A return line has a cost and no selling price, so its cost is put where the pack calculation
    // looks for a price. Goods counted in packs are then priced by the pack: 48 pieces in 2
    // cartons at 3.125 read as 2 cartons × 75.
    const price = priceAsSold({ ...item, unitPrice: item.unitCost })
    return `${item.name}: ${lineQtyText(item)} × ${written(price)}`
  })
  // The parts are separated by blank lines, and an absent note adds no part, so it leaves no gap.
  // Of four goods the first three are written out and the last is counted.
  showAlert({
    title: 'حذف الراجع؟',
    message: [
      firstNames(goods, MOST_NAMED),
      ...(note ? [note] : NO_ROWS),
      'ترجع البضاعة إلى المخزون، ويرجع المبلغ إلى حساب المورّد.',
      'يُحذف نهائيًا، ولا ينتقل إلى سلة المحذوفات.',
    ].join('\n\n'),
    buttons: [
      { text: 'رجوع', style: 'cancel' },
      {
        text: 'حذف',
        style: 'destructive',
        // A deletion can be refused after the question has closed. Catching it here is what tells
        // the user, who would otherwise see the row stay without a reason.
        onPress: () => deletePurchaseReturn(id).catch((error) => alertRefusal(error, 'تعذّر الحذف')),
      },
    ],
  })
}
