/*
 * Lists the stock changes of one product, with a word for what happened, its day and note, and the
 * signed quantity. LatestMoves decides how many to read and passes them to Moves, which draws
 * whatever rows it is given and can be used without the store's list. The actions of a row come
 * from useMoveActions, and pressing a row leads to its invoice or else opens those actions as a
 * menu.
 */
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet } from 'react-native'

import type { Product } from '@/core/catalogue/product'
import { NO_ROWS } from '@/core/records/lists'
import { MOVES_SHOWN } from '@/core/reports/productFile'
import { isFirstQuantity, type StockMove } from '@/core/stock/stockMove'
import { formatDayShort } from '@/core/values/days'
import { invoiceHref } from '@/features/sales/rows/invoiceCommands'
import { useLatestMoves } from '@/store/views/products'
import { Button } from '@/ui/controls/Button'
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

/**
 * Keyed by the writeOff of a move. A new kind of write-off needs its word here, because wordOf
 * looks it up without a fallback.
 */
const LOSS_WORDS = { expired: 'إتلاف: منتهي الصلاحية', damaged: 'إتلاف: تالف' }

/** What was thrown away, sent back, merged or cooked says so, and not only that the stock changed. */
function wordOf(move: StockMove): string {
  // The order of these tests matters, since a move can carry a general reason beside a more exact
  // mark. A merge stored with the reason 'sale' reads دمج because mergeId is tried before the
  // reasons; a return to the supplier stored as 'purchase' reads راجع للمورّد in the same way.
  const { reason, writeOff, purchaseReturnId, productionId, mergeId } = move
  if (writeOff) return LOSS_WORDS[writeOff]
  if (purchaseReturnId) return 'راجع للمورّد'
  if (isFirstQuantity(move)) return 'كمية أولى'
  if (mergeId) return 'دمج'
  // A reason that is not in the map is shown as it is stored, so the title is not left blank.
  return productionId ? 'إنتاج' : (REASON_WORDS.get(reason) ?? reason)
}

const idOf = ({ id }: StockMove) => id

/** The latest changes of its stock, and older ones when they are asked for: an old loss is taken back here alone. */
export function LatestMoves({ product }: { product: Product }) {
  // Counts the rows to show, not pages. It grows by MOVES_SHOWN with each press and starts over
  // when the component is mounted anew.
  const [most, setMost] = useState(MOVES_SHOWN)
  // One more tells whether there are others.
  const moves = useLatestMoves(product.id, most + 1)
  // If MOVES_SHOWN were 20, 21 moves would be asked for and 20 drawn. A 21st sets onMore, and a
  // press raises the limit to 40. With exactly 20 moves there is no button.
  const onMore = moves.length > most ? () => setMost(most + MOVES_SHOWN) : undefined
  return <Moves product={product} moves={moves.slice(0, most)} onMore={onMore} />
}

/**
 * Leaving out onMore also leaves out the button at the foot.
 */
type MovesProps = { product: Product; moves: readonly StockMove[]; onMore?: () => void }

export function Moves({ product, moves, onMore }: MovesProps) {
  const { c } = useTheme()
  // The hook is called once here and gives a plain function for the rows, as hooks may not be
  // called inside the row callback below.
  const recordOf = useMoveActions()
  return (
    <PanelList
      rows={moves}
      keyOf={idOf}
      panel={{ title: 'آخر حركات المخزون', icon: 'box' }}
      foot={
        onMore && (
          <Button variant="secondary" onPress={onMore} style={styles.more}>
            المزيد
          </Button>
        )
      }
      empty={<PanelEmpty title="لا حركات بعد" body="كل ما يدخل المخزون أو يخرج منه يظهر هنا." />}
    >
      {(move) => {
        // A qty above 0 gets the inward icon and the paid colour. A qty of 0, such as a count that
        // changed nothing, is drawn like goods going out.
        const { id, date, note, qty, invoiceId } = move
        const record = recordOf(move)
        const title = wordOf(move)
        // Stays empty when the move has no menu. It serves as the press action just for moves
        // without an invoice, because those with one open the invoice instead.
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

const styles = StyleSheet.create({ more: { marginHorizontal: 16, marginTop: 12 } })
