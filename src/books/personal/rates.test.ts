/*
 * Checks how rates and currency settings are stored and which input is refused. A rate is
 * identified by its currency, the home currency at the time and the day, so the tests save the
 * same day repeatedly and switch the home in between.
 */
import { getData } from '@/store/state/snapshot'
import { savePfBudget } from './budgets'
import { savePersonalSettings, savePfRate } from './rates'
import { openPersonalSpace } from './testing/openSpace'

const on = '2024-05-10'

beforeEach(async () => {
  await openPersonalSpace()
})

it('keeps one rate for a currency and day, against the home of its time', async () => {
  await savePfRate({ currency: 'USD', rate: 7, on, note: 'السوق' })
  await savePfRate({ currency: 'USD', rate: 7.1, on })
  await savePersonalSettings({ home: 'EUR' })
  await savePfRate({ currency: 'USD', rate: 0.9, on })
  // 7.1 replaced 7, since the id was the same. 0.9 was saved against EUR and stands beside it.
  expect(getData().pfRates).toMatchObject([
    { id: 'USD-EUR-2024-05-10', rate: 0.9, base: 'EUR' },
    { id: 'USD-LYD-2024-05-10', rate: 7.1, base: 'LYD' },
  ])
  // The second save had no note, and that clears the first one's.
  expect(getData().pfRates?.[1]).not.toHaveProperty('note')
})

it.each([
  ['the home currency', () => savePfRate({ currency: 'LYD', rate: 7 }), 'اختر العملة.'],
  ['an unknown one', () => savePfRate({ currency: 'XOF', rate: 7 }), 'اختر العملة.'],
  ['no rate', () => savePfRate({ currency: 'USD', rate: 0 }), 'اكتب سعر الصرف.'],
  // Both become part of an address in the database.
  ['a day that is a path', () => savePfRate({ currency: 'USD', rate: 7, on: '../../x' }), 'اختر التاريخ.'],
  [
    'a month that is one',
    () => savePfBudget({ categoryId: 'food', amount: 5, month: '2024/05' }),
    'اختر الشهر.',
  ],
  ['an unknown home', () => savePersonalSettings({ home: 'XOF' }), 'اختر العملة.'],
])('refuses %s', async (_, write, sentence) => {
  const before = getData()
  await expect(write()).rejects.toThrow(sentence)
  // The very same snapshot object, so the refusal came before a write.
  expect(getData()).toBe(before)
})

it('changes only the settings that the patch names, and keeps each known currency once', async () => {
  await savePersonalSettings({ home: 'USD' })
  await savePersonalSettings({ currencies: ['GBP', 'XOF', 'GBP'] })
  // The unknown XOF and the repeated GBP are dropped, while home stays from the save before.
  expect(getData().settings?.personal).toEqual({ home: 'USD', currencies: ['GBP'] })
})
