/*
 * Lists the purchase lines of one product, each leading to its bill. The lines come in ready from
 * the product's file, get keys that are unique within the list, and are drawn one by one. Each row
 * then looks up its own purchase and asks what the user may see.
 */
import { useMemo } from 'react'

import type { Product } from '@/core/catalogue/product'
import type { ProductPurchaseLine } from '@/core/reports/productFile'
import { formatDayShort } from '@/core/values/days'
import { lineTotal } from '@/core/values/money'
import { usePurchaseActions } from '@/features/purchases/usePurchaseActions'
import { useRecord } from '@/store/state/snapshot'
import { useCapabilities } from '@/store/team/capabilities'
import { useUnitMoneyText } from '@/store/views/moneyText'
import { IconTile } from '@/ui/icons/IconTile'
import { PanelEmpty } from '@/ui/panels/Panel'
import { PanelList } from '@/ui/panels/PanelList'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Amount } from '@/ui/text/Amount'
import { asWritten } from './asWritten'
import { keyedLines, keyOf } from './keyedLines'

type PurchasesProps = { product: Product; lines: readonly ProductPurchaseLine[] }

/**
 * Works from the product's own quantity and unit cost, whatever unit the line is written in: 800
 * at 1_125 come to 900_000. It takes an object with a `line`, so it serves both the keyed rows and
 * a single row.
 */
const costOf = ({ line: { unitCost, qty } }: { line: ProductPurchaseLine }) => lineTotal(unitCost, qty)

/** Every line by which it was bought, the newest first. */
export function Purchases({ product, lines }: PurchasesProps) {
  // The keys depend on the whole list, so they are worked out again only when the list changes.
  // Three lines of a bill `p`, and nothing else, get `p 3`, `p 2` and `p 1`.
  const rows = useMemo(() => keyedLines(lines, ({ purchaseId }) => purchaseId), [lines])
  return (
    <PanelList
      rows={rows}
      keyOf={keyOf}
      amountOf={costOf}
      panel={{ title: 'المشتريات', icon: 'delivery' }}
      empty={<PanelEmpty title="لم يُشترَ بعد" body="تظهر هنا فواتير الشراء التي فيها هذا الصنف." />}
    >
      {({ line }) => <BoughtLine line={line} product={product} />}
    </PanelList>
  )
}

/** Its cost and its bill are for whoever may see costs, and the supplier's name for whoever may see suppliers. */
function BoughtLine({ line, product }: { line: ProductPurchaseLine; product: Product }) {
  const { purchaseId, supplierName, date, unitCost } = line
  const { seeCost, manageExpenses } = useCapabilities()
  const written = useUnitMoneyText()
  const recordOf = usePurchaseActions()
  // May find nothing, and then the row is drawn from the line alone, without a record to open.
  const purchase = useRecord('purchases', purchaseId)
  // `each` is the cost of one of what `goods` counts. For a quantity of 2 that was counted as 48
  // parts, a unit cost of 24_000 becomes 24_000 × 2 / 48 = 1_000.
  const { goods, each } = asWritten(line, unitCost, product)
  // Without `seeCost` the row loses three things together: the record, the price in the subtitle
  // and the amount at the end. A change to one of them has to keep the others in step.
  return (
    <PanelRow
      recordId={purchaseId}
      record={purchase && seeCost ? recordOf(purchase) : undefined}
      leading={<IconTile name="delivery" />}
      title={manageExpenses ? supplierName : 'فاتورة شراء'}
      subtitle={`${formatDayShort(date)} · ${goods}${seeCost ? ` × ${written(each)}` : ''}`}
      subtitleLines={3}
      trailing={seeCost && <Amount value={costOf({ line })} />}
    />
  )
}
