/*
 * Draws one share of the report with its portion of the whole, and on a press opens the list of
 * records behind it, narrowed to the same key, month and kind.
 */
import { router } from 'expo-router'

import type { PfCategoryKind } from '@/core/personal/categories'
import type { PfGrouping, PfGroupTotal } from '@/core/personal/months'
import { counted, NOUNS } from '@/core/values/counted'
import type { IsoMonth } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { ShareLine } from '@/features/personal/pieces/ShareLine'
import type { PersonalBooks } from '@/store/views/personal'
import { keyIcon, keyName } from './keyNames'

type ShareRowProps = {
  share: PfGroupTotal
  /** What all shares come to. */
  whole: MoneyAmount
  books: PersonalBooks
  home: string
  question: { readonly grouping: PfGrouping; readonly month: IsoMonth; readonly kind: PfCategoryKind }
}

export function ShareRow({ share: { key, total, count }, whole, books, home, question }: ShareRowProps) {
  const { grouping, month, kind } = question
  // A whole of zero would make the division NaN, so the portion is 0 then. Otherwise 150 of 400
  // gives 0.375, which is shown as 38%.
  const ratio = whole > 0 ? total / whole : 0
  // The grouping itself names the parameter: grouping `tag` with key `food` asks for `{ tag:
  // 'food', month, kind }`. A new grouping therefore needs a filter of the same name in the list.
  const records = { pathname: '/personal/records', params: { [grouping]: key, month, kind } } as const
  // The list can't be asked for what has no account or no tag: it would show everything.
  const isListed = key !== '' || grouping === 'category'
  return (
    <ShareLine
      icon={keyIcon(key, grouping, books)}
      name={keyName(key, grouping, books)}
      total={total}
      home={home}
      ratio={ratio}
      detail={`${Math.round(ratio * 100)}٪ · ${counted(count, NOUNS.entry)}`}
      onPress={isListed ? () => router.push(records) : undefined}
    />
  )
}
