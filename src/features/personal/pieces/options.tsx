/** The lists from which the forms of the space choose. */
import { useMemo } from 'react'

import { accountKindLabel, liveAccounts } from '@/core/personal/accounts'
import type { PfCategoryKind } from '@/core/personal/categories'
import { accountIcon, categoryIcon, pfIcon } from '@/core/personal/icons'
import { pfMoneyText } from '@/core/personal/moneyText'
import { NO_ROWS } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { useAccountBalances, usePersonalBooks } from '@/store/views/personal'
import type { PickerOption } from '@/ui/pickers/OptionSheet'
import { PfTile } from './PfTile'

/**
 * Smaller than the default tile of 38. `PfTile` derives the rest from it: the icon is round(32 *
 * 0.56) = 18 and the corner round(32 * 0.32) = 10.
 */
const OPTION_TILE = 32

/**
 * `except` is applied last, so an id given as both `except` and `keep` is not offered.
 */
type Kept = {
  readonly except?: RecordId
  /** Offered though it is archived: a record still names it. */
  readonly keep?: RecordId
}

/**
 * Offers the live accounts first and the kept archived one after them, each with its kind and
 * balance. An account without a known balance shows zero.
 */
export function useAccountOptions({ except, keep }: Kept = {}): readonly PickerOption[] {
  // The books may be absent, in which case the list is empty.
  const accounts = usePersonalBooks()?.pfAccounts
  const balances = useAccountBalances()
  // The memo depends on the unpacked ids and not on the options object, so a caller may pass a
  // fresh literal on each render without rebuilding the list.
  return useMemo(() => {
    const live = liveAccounts(accounts)
    const kept = (accounts ?? NO_ROWS).filter(({ id, archived }) => archived && id === keep)
    return [...live, ...kept]
      .filter(({ id }) => id !== except)
      .map((account) => ({
        value: account.id,
        label: account.name,
        detail: `${accountKindLabel(account.kind)} · ${pfMoneyText(balances?.get(account.id) ?? 0, account.currency)}`,
        leading: <PfTile icon={accountIcon(account)} size={OPTION_TILE} />,
      }))
  }, [accounts, balances, except, keep])
}

/** For a debt that stood before the first record. */
export const NO_ACCOUNT: PickerOption = {
  value: '',
  label: 'دين قائم من قبل',
  detail: 'لم يتحرك مال في حساباتك',
}

/**
 * Placed first by `useCategoryOptions`, so that list has an entry even before the books are there.
 */
const NO_CATEGORY: PickerOption = {
  value: '',
  label: 'بلا تصنيف',
  leading: <PfTile icon={pfIcon('box')} size={OPTION_TILE} />,
}

/** `keepId` is offered though it is archived. */
export function useCategoryOptions(kind: PfCategoryKind, keepId?: RecordId): readonly PickerOption[] {
  // The kind must match even for `keepId`. Unlike a kept account, a kept category stays at its
  // stored place in the list, because a single filter decides on both.
  const categories = usePersonalBooks()?.pfCategories
  return useMemo(
    () => [
      NO_CATEGORY,
      ...(categories ?? NO_ROWS)
        .filter((category) => category.kind === kind && (!category.archived || category.id === keepId))
        .map((category) => ({
          value: category.id,
          label: category.name,
          leading: <PfTile icon={categoryIcon(category)} size={OPTION_TILE} />,
        })),
    ],
    [categories, kind, keepId],
  )
}
