/*
 * Runs the settings operations against a test business and checks what the store, the database
 * read and the audit hold afterwards. Taking the settings out of the store forces the slower path
 * through the database, which is also where a switch of business can come in between. The closing
 * date matters only to the cases about opening balances.
 */
import { DEFAULT_PAYMENT_METHODS } from '@/core/money/paymentMethods'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData, publishData } from '@/store/state/snapshot'
import { auditEvents, openTestBusiness } from '@/store/testing/testBusiness'
import { setActiveShop } from '@/store/writes/paths'
import { getSettings, saveSettings } from './settings'

const opening = {
  date: '2024-01-01',
  cash: 5_000,
  bank: 0,
  stock: 0,
  wallets: { a: 1, b: 2 },
  banks: { main: 9 },
}

it('reads the settings from the database while the store lacks them', async () => {
  await openTestBusiness({ settings: { decimals: 2 } })
  // With nothing in the store, `getSettings` must go on to the stored document and merge it.
  publishData({ settings: undefined })

  expect(await getSettings()).toMatchObject({ decimals: 2, currencySymbol: 'د.ل' })
})

describe('saveSettings', () => {
  it('deletes what is given without a value, at any depth, and keeps what is not given', async () => {
    await openTestBusiness({ settings: { merchantCity: 'طرابلس', merchantAddress: 'السوق', opening } })
    // Inside `wallets`, `a` is deleted, `b` stays because it is not named, and `c` is added. The
    // date, cash and banks stay as well. The strict comparison below would fail if `a` were left
    // as a key without a value.
    await saveSettings({ merchantCity: undefined, opening: { wallets: { a: undefined, c: 3 } } })

    const settings = await getSettings()
    expect(settings).not.toHaveProperty('merchantCity')
    expect(settings.merchantAddress).toBe('السوق')
    expect(settings.opening).toStrictEqual({ ...opening, wallets: { b: 2, c: 3 } })
  })

  it('changes nothing once another business has been opened', async () => {
    const { shop } = await openTestBusiness()
    // Keeping app-made methods needs the current settings, so without them in the store the save
    // has to wait for a read.
    publishData({ settings: undefined })
    // Not awaited: the call has already pinned the first business when it stops at that read, so
    // the switch on the next line falls before the write.
    const saving = saveSettings({ paymentMethods: DEFAULT_PAYMENT_METHODS })
    setActiveShop('other')
    await expect(saving).rejects.toThrow(/^فُتح نشاط آخر/)
    setActiveShop(shop)
  })

  it('audits only what the books depend on', async () => {
    await openTestBusiness()
    await saveSettings({ merchantName: 'بقالة النور', decimals: 3 })
    await saveSettings({ merchantName: 'بقالة الأمل', decimals: 2 })

    // The name changes in both saves but appears nowhere, and the first save leaves no event at
    // all.
    expect((await auditEvents()).map(({ action, before, after }) => ({ action, before, after }))).toEqual([
      { action: 'settings', before: { decimals: 3 }, after: { decimals: 2 } },
    ])
  })

  // The old balances are dated 2024-01-01, within the period closed through 2024-03-31. Both the
  // old and the new day are checked, so moving them to June or removing them is refused too.
  // Reordered wallets are no change and never reach that check.
  it.each([
    { edit: 'another figure', edited: { ...opening, cash: 1 }, isRefused: true },
    { edit: 'another bank', edited: { ...opening, banks: { main: 1 } }, isRefused: true },
    { edit: 'a move out of the closed period', edited: { ...opening, date: '2024-06-01' }, isRefused: true },
    { edit: 'their removal', edited: undefined, isRefused: true },
    {
      edit: 'the same wallets in another order',
      edited: { ...opening, wallets: { b: 2, a: 1 } },
      isRefused: false,
    },
  ])('guards closed opening balances against $edit', async ({ edited, isRefused }) => {
    await openTestBusiness({ settings: { opening, booksClosedThrough: '2024-03-31' } })
    const outcome = await saveSettings({ opening: edited }).catch((error) => error)

    expect(outcome instanceof LedgerRefusal).toBe(isRefused)
    expect(getData().settings?.opening).toEqual(opening)
  })

  it('keeps the methods of custodies and deposits that a list leaves out', async () => {
    const appMade = [
      { id: 'custody-1', label: 'عهدة علي', hidden: true },
      { id: 'lease-deposit', label: 'مبلغ التأمين', hidden: true },
    ]
    const paymentMethods = [...DEFAULT_PAYMENT_METHODS, { id: 'wallet', label: 'محفظة' }, ...appMade]
    await openTestBusiness({ settings: { paymentMethods } })
    // The list given leaves out three methods. `wallet` goes, while the other two are put back at
    // its end.
    await saveSettings({ paymentMethods: DEFAULT_PAYMENT_METHODS })

    expect(getData().settings?.paymentMethods).toEqual([...DEFAULT_PAYMENT_METHODS, ...appMade])
  })
})
