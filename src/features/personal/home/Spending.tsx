/*
 * Breaks the month's spending down by category and shows the first groups as share lines. Spending
 * computes the groups and the whole, and SpendingRow turns one group into a line that opens the
 * records behind it. The rows are not sorted here, so their order is the one groupTotals returns.
 */
import { router } from 'expo-router'

import type { PersonalCategory } from '@/core/personal/categories'
import { categoryIcon, pfIcon } from '@/core/personal/icons'
import { groupTotals, type PfGroupTotal } from '@/core/personal/months'
import { byId } from '@/core/records/lists'
import type { IsoMonth } from '@/core/values/days'
import { sumOf } from '@/core/values/numbers'
import { ShareLine } from '@/features/personal/pieces/ShareLine'
import { usePersonalBooks, useRateBook } from '@/store/views/personal'
import { Footer } from '@/ui/panels/Footer'
import { Panel, PanelEmpty } from '@/ui/panels/Panel'

/**
 * Cuts off the rows, not the sum: the groups past the sixth have no line of their own but still
 * count in the whole.
 */
const MOST_SHOWN = 6

/** Where the month's money went, the largest share first. */
export function Spending({ month }: { month: IsoMonth }) {
  const books = usePersonalBooks()
  const rates = useRateBook()
  if (!books || !rates) return null
  const groups = groupTotals(books.pfTxns, rates, month, 'category')
  // Taken over all groups before the cut, so the shares on show can add up to less than 1. A group
  // of 50 in a whole of 200 gets 0.25; a whole of 0 gives 0 instead of a division by zero.
  const whole = sumOf(groups, ({ total }) => total)
  const categories = byId(books.pfCategories)
  return (
    <Panel title="أين ذهب المال" icon="pie-chart-2">
      {groups.length === 0 && (
        <PanelEmpty title="لا مصروف هذا الشهر بعد" body="كل مصروف تسجّله يظهر هنا تحت تصنيفه." />
      )}
      {groups.slice(0, MOST_SHOWN).map((group) => (
        <SpendingRow
          key={group.key}
          group={group}
          category={categories.get(group.key)}
          ratio={whole > 0 ? group.total / whole : 0}
          home={rates.home}
          month={month}
        />
      ))}
      {groups.length > 0 && (
        <Footer
          label="كل حركات الشهر"
          onPress={() => router.push({ pathname: '/personal/records', params: { month } })}
        />
      )}
    </Panel>
  )
}

/**
 * What one row needs from its parent, which has already looked up the category and worked out the
 * share.
 */
type SpendingRowProps = {
  group: PfGroupTotal
  /** Absent for what nobody has sorted, and where the category was deleted. */
  category: PersonalCategory | undefined
  /** Its share of all that was spent. */
  ratio: number
  home: string
  month: IsoMonth
}

/**
 * The link uses the group's key and not the category's id, so a row whose category is absent can
 * still open its records. Such a row falls back to a box icon and a general name.
 */
function SpendingRow({ group: { key, total }, category, ratio, home, month }: SpendingRowProps) {
  return (
    <ShareLine
      icon={category ? categoryIcon(category) : pfIcon('box')}
      name={category?.name ?? 'بلا تصنيف'}
      total={total}
      home={home}
      ratio={ratio}
      onPress={() => router.push({ pathname: '/personal/records', params: { category: key, month } })}
    />
  )
}
