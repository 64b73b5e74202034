/** What the row of a staff custody offers. Each step is taken on the custody's own page. */
import { router } from 'expo-router'

import { custodyBalanceWord, type StaffCustody } from '@/core/projects/site/custody'
import type { IsoDay } from '@/core/values/days'
import type { MoneyAmount } from '@/core/values/money'
import { useCapabilities } from '@/store/team/capabilities'
import { useMoneyText } from '@/store/views/moneyText'
import { useViewAs } from '@/store/writes/viewAs'
import { preview } from '@/ui/rows/RecordPreview'
import type { RowAction, RowRecord } from '@/ui/rows/rowRecord'

// biome-ignore format: a table reads better in rows
export const CUSTODY_ACTS = {
  feed: { label: 'تغذية العهدة', short: 'تغذية', icon: 'wallet-money', tone: 'paid' },
  spend: { label: 'صرف من العهدة', short: 'صرف', icon: 'cart-large-2' },
  return: { label: 'إرجاع للشركة', short: 'إرجاع', icon: 'undo-left-round', tone: 'warn' },
  edit: { label: 'تعديل العهدة', short: 'تعديل', icon: 'pen-new-square', tone: 'neutral' },
} as const satisfies Record<string, Omit<RowAction, 'key' | 'onPress'>>

/**
 * Taken from the keys of the table, so a new row there is accepted by `isCustodyAct` at once. The
 * custody page must then draw a form for it, or its button opens nothing.
 */
export type CustodyAct = keyof typeof CUSTODY_ACTS

/**
 * Checks a word that came from the address. `Object.hasOwn` looks at the table's own keys only, so
 * "feed" passes while an inherited name such as "toString" does not, as it would with `in`.
 */
export function isCustodyAct(text: string | undefined): text is CustodyAct {
  return text !== undefined && Object.hasOwn(CUSTODY_ACTS, text)
}

type Standing = { readonly balance: MoneyAmount; readonly lastOn?: IsoDay }

/**
 * Reads rights and money format once and returns a plain function, which a list can call for each
 * of its rows; a hook could not be called inside such a loop.
 */
export function useCustodyActions(): (custody: StaffCustody, standing: Standing) => RowRecord {
  const { manageExpenses } = useCapabilities()
  // Both are needed: the right to manage expenses, and not viewing as someone else.
  const mayWrite = useViewAs() === null && manageExpenses
  const written = useMoneyText()

  return (custody, { balance, lastOn }) => {
    const { id, holderName, title, limit, closedAt } = custody
    const act = (key: CustodyAct): RowAction => ({
      key,
      ...CUSTODY_ACTS[key],
      // Records nothing here. The key travels as `act`, which the custody page reads when it
      // mounts to open the matching form.
      onPress: () => router.push({ pathname: '/staff-custody/[id]', params: { id, act: key } }),
    })
    // Empty for a closed custody or a user who may not write, and the menu below is then empty
    // too. Otherwise feed and spend are the leading actions, and the menu adds return and edit to
    // them.
    const moves = closedAt || !mayWrite ? [] : [act('feed'), act('spend')]
    return {
      title: holderName,
      href: { pathname: '/staff-custody/[id]', params: { id } },
      ...preview({
        icon: 'wallet-money',
        tone: balance < 0 ? 'debt' : 'accent',
        kicker: title ? `عهدة · ${title}` : 'عهدة موظف',
        title: holderName,
        amount: {
          word: custodyBalanceWord(balance),
          value: balance,
          tone: balance < 0 ? 'debt' : 'ink',
        },
        facts: limit ? [{ label: 'حد العهدة', value: written(limit) }] : undefined,
        date: lastOn,
        status: closedAt ? { text: 'مقفلة' } : undefined,
      }),
      menu: moves.length > 0 ? [...moves, act('return'), act('edit')] : [],
      leading: moves,
    }
  }
}
