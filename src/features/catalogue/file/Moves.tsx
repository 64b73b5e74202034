import { router } from 'expo-router'

import type { Product } from '@/core/catalogue/product'
import { NO_ROWS } from '@/core/records/lists'
import { isFirstQuantity, type StockMove } from '@/core/stock/stockMove'
import { formatDayShort } from '@/core/values/days'
import { invoiceHref } from '@/features/sales/rows/invoiceCommands'
import { LineIcon } from '@/ui/icons/LineIcon'
import { PanelEmpty } from '@/ui/panels/Panel'
import { PanelList } from '@/ui/panels/PanelList'
import { PanelRow } from '@/ui/panels/PanelRow'
import { openRowMenu } from '@/ui/rows/menu'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { Quantity } from './Quantity'
import { useMoveActions } from './useMoveActions'

/** By the stored reason, among which older books have some of their own. */
const REASON_WORDS = new Map<string, string>([
  ['sale', 'بيع'],
  ['return', 'راجع'],
  ['adjust', 'تصحيح'],
  ['initial', 'كمية أولى'],
  ['purchase', 'شراء'],
  ['count', 'جرد'],
])

const LOSS_WORDS = { expired: 'إتلاف: منتهي الصلاحية', damaged: 'إتلاف: تالف' }

/** What was thrown away, sent back, merged or cooked says so, and not only that the stock changed. */
function wordOf(move: StockMove): string {
  const { reason, writeOff, purchaseReturnId, productionId, mergeId } = move
  if (writeOff) return LOSS_WORDS[writeOff]
  if (purchaseReturnId) return 'راجع للمورّد'
  if (isFirstQuantity(move)) return 'كمية أولى'
  if (mergeId) return 'دمج'
  return productionId ? 'إنتاج' : (REASON_WORDS.get(reason) ?? reason)
}

const idOf = ({ id }: StockMove) => id

/** The latest changes of its stock. */
export function Moves({ product, moves }: { product: Product; moves: readonly StockMove[] }) {
  const { c } = useTheme()
  const recordOf = useMoveActions()
  return (
    <PanelList
      rows={moves}
      keyOf={idOf}
      panel={{ title: 'آخر حركات المخزون', icon: 'box' }}
      empty={<PanelEmpty title="لا حركات بعد" body="كل ما يدخل المخزون أو يخرج منه يظهر هنا." />}
    >
      {(move) => {
        const { id, date, note, qty, invoiceId } = move
        const record = recordOf(move)
        const title = wordOf(move)
        const showMenu = record?.menu && (() => openRowMenu({ title, items: record.menu ?? NO_ROWS }))
        return (
          <PanelRow
            recordId={id}
            record={record}
            leading={<LineIcon name={qty > 0 ? 'inward' : 'outward'} color={qty > 0 ? c.paid : c.muted} />}
            title={title}
            // The note of a count is the same word again.
            subtitle={[formatDayShort(date), note !== title && note].filter(Boolean).join(' · ')}
            subtitleLines={2}
            trailing={<Quantity signed qty={qty} of={product} tone={qty > 0 ? c.paid : c.ink} />}
            onPress={invoiceId ? () => router.push(invoiceHref(invoiceId)) : showMenu}
          />
        )
      }}
    </PanelList>
  )
}
