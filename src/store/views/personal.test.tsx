/*
 * Checks the views of personal money by publishing records into the shared snapshot and reading
 * the result straight from each hook's `read`, without rendering. Only the last test renders,
 * because `useInPersonalSpace` is a plain hook over two stores. Both stores outlive a test, so
 * they are reset before each one.
 */
import { act, renderHook } from '@testing-library/react-native'

import {
  aPersonalAccount,
  aPersonalBill,
  aPersonalRate,
  aPersonalTxn,
} from '@/core/personal/testing/fixtures'
import { DEFAULT_SETTINGS, mergeSettings } from '@/core/settings/settings'
import { markPersonalSpace } from '@/store/live/personalSpace'
import { publishShopState } from '@/store/state/shopState'
import { publishData, replaceData } from '@/store/state/snapshot'
import {
  useAccountBalances,
  useBillViews,
  useInPersonalSpace,
  useNetWorth,
  usePersonalBooks,
  usePersonalCurrencies,
  usePfAccounts,
} from './personal'

const EMPTY = {
  pfAccounts: [],
  pfTxns: [],
  pfCategories: [],
  pfBudgets: [],
  pfBills: [],
  pfGoals: [],
  pfRates: [],
}

beforeEach(() => {
  replaceData({})
  publishShopState({ activeShopUid: undefined })
})

it('gives nothing until the last of the seven lists is there, and empty books in a business', () => {
  const { pfRates, ...others } = EMPTY
  // Publishing merges into what is there, so the account of 500 still counts once `pfRates`
  // follows on its own.
  publishData({ ...others, pfAccounts: [aPersonalAccount({ opening: 500 })] })
  for (const view of [usePersonalBooks, useNetWorth, usePfAccounts]) expect(view.read()).toBeUndefined()
  // This view reads the settings alone, so it answers while a list is missing.
  expect(usePersonalCurrencies.read().home).toBe('LYD')
  publishData({ pfRates })
  expect(useNetWorth.read()).toMatchObject({ total: 500 })

  // Replacing drops the account too. Empty lists count as loaded, unlike absent ones.
  replaceData(EMPTY)
  expect([usePersonalBooks.read(), useAccountBalances.read()]).toEqual([EMPTY, new Map()])
})

it('values the accounts in the home currency of the settings, and names what has no rate', () => {
  const pfAccounts = [
    aPersonalAccount({ id: 'dollars', currency: 'USD', opening: 100 }),
    aPersonalAccount({ id: 'old', archived: true }),
  ]
  // 100 dollars at a rate of 7 make 700.
  publishData({ ...EMPTY, pfAccounts, pfRates: [aPersonalRate({ rate: 7 })] })
  expect(useNetWorth.read()).toMatchObject({ total: 700, missing: [] })

  publishData({ settings: mergeSettings({ personal: { home: 'EUR' } }) })
  // Without a rate to the new home currency the 100 dollars are left out of the total, not counted
  // at face value.
  expect(useNetWorth.read()).toMatchObject({ total: 0, missing: ['USD'] })
  expect(usePfAccounts.read()).toMatchObject([{ account: { id: 'dollars' }, balance: 100 }])
})

it('puts the bills to pay first, and the stopped ones last', () => {
  const pfBills = [
    aPersonalBill({ id: 'stopped', active: false }),
    aPersonalBill({ id: 'ended', endOn: '2024-05-10' }),
    aPersonalBill({ id: 'later', startOn: '2024-06-20' }),
    aPersonalBill({ id: 'late', startOn: '2024-05-11' }),
  ]
  // The payment covers the due day on which the bill also ends.
  publishData({ ...EMPTY, pfBills, pfTxns: [aPersonalTxn({ billId: 'ended', billDue: '2024-05-10' })] })
  // `late` and `later` share rank 0, so their next due days decide; `ended` ranks 2 and `stopped`
  // 3.
  expect(useBillViews.read('2024-06-01')?.map(({ bill }) => bill.id)).toEqual([
    'late',
    'later',
    'ended',
    'stopped',
  ])
})

it('knows the personal space by its mark, until its own settings speak', () => {
  markPersonalSpace('wallet')
  const { result } = renderHook(() => useInPersonalSpace())
  const shown = [result.current]
  const look = (change: () => void) => {
    // `act` lets the hook render again before its result is noted.
    act(change)
    shown.push(result.current)
  }
  look(() => publishShopState({ activeShopUid: 'wallet' }))
  // A phone that has not received them yet publishes the defaults.
  look(() => publishData({ settings: DEFAULT_SETTINGS, hasStoredSettings: false }))
  // The same default settings now count as the shop's own, and they overrule the mark.
  look(() => publishData({ hasStoredSettings: true }))
  expect(shown).toEqual([false, true, true, false])
})
