/*
 * Warns when the stock stored with products differs from the stock worked out for display, and
 * offers to correct the stored one. A drift is announced only after its size has stayed the same
 * for a while, because drifts that are still changing usually end by themselves. The repair
 * changes the books, which empties the drift and so removes the notice.
 */
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { repairStockFromMoves } from '@/books/stock/adjustments'
import { driftBetween } from '@/core/stock/stockNow'
import { counted, NOUNS } from '@/core/values/counted'
import { showAlert } from '@/platform/device/alerts'
import { productsNow } from '@/store/views/kept/products'
import { viewHook } from '@/store/views/view'
import { Button } from '@/ui/controls/Button'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { refusalText } from '@/ui/notices/refusals'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius } from '@/ui/theme/tokens'

const useStockDrift = viewHook((books) => driftBetween(books.catalog, productsNow(books)))

/** A sale that another phone has just sent drifts until all of it has arrived. */
const SETTLED_MS = 4_000

const MOST_NAMES = 3

/** Says whose stored stock is another than the one that is shown, and stores the difference. Draws nothing without any. */
export function StockDriftNotice() {
  const { c } = useTheme()
  const drift = useStockDrift()
  const { isBusy, run } = useOneAtATime()
  // Holds the count that outlasted the wait, not a mere yes, so that a different count hides the
  // notice until it has settled too.
  const [settled, setSettled] = useState(0)
  const count = drift.length
  // Each change of the count clears the running timer. If 2 products drift and a third joins after
  // 3 seconds, the notice appears 4 seconds after the third, with 3.
  useEffect(() => {
    if (count === 0) return
    const timer = setTimeout(() => setSettled(count), SETTLED_MS)
    return () => clearTimeout(timer)
  }, [count])
  // Stands below all hooks, which React needs to run in the same order on every render.
  if (count === 0 || count !== settled) return null

  const repair = () =>
    run(async () => {
      try {
        // Repairs every drifting product, not only the three whose names are shown.
        await repairStockFromMoves(drift.map(({ product }) => product.id))
      } catch (error) {
        // The notice stays after a failure, as the drift is still there, so the button can be
        // pressed again.
        showAlert({ title: 'تعذّر التصحيح', message: refusalText(error, 'حاول مجددًا.') })
      }
    })

  const names = drift.slice(0, MOST_NAMES).map(({ product }) => product.name)
  // With 4 products, three are named and the rest hinted at; with exactly 3, nothing is added.
  const more = count > MOST_NAMES ? ' وغيرها' : ''
  return (
    <View role="status" style={[styles.notice, { backgroundColor: c.warnSoft, borderColor: c.warn }]}>
      <Text bold size={14}>
        {`${counted(count, NOUNS.product)} كميتها لا تطابق حركاتها`}
      </Text>
      <Text size={12} tone={c.inkSoft}>
        {`${names.join('، ')}${more}. الحركات هي الصحيحة، والتصحيح يعيد كل كمية إلى ما تقوله الحركات.`}
      </Text>
      <Button variant="secondary" busy={isBusy} onPress={repair} style={styles.button}>
        صحّح من الحركات
      </Button>
    </View>
  )
}

const styles = StyleSheet.create({
  notice: { gap: 4, padding: 14, borderWidth: 1, borderRadius: radius },
  button: { marginTop: 6 },
})
