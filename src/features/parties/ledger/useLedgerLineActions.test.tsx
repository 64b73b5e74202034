/*
 * Checks which actions, preview and link a ledger line gets, according to the record behind it and
 * the rights of the member. Each test starts from the business seeded in `beforeEach`, adds
 * records where it needs them, and asks `recordOf` for the row record of a made-up line. Labels,
 * stored entries and open alerts are then compared. Printing is mocked, so a test sets the outcome
 * itself, while the store and the deletions are the real ones.
 */
import {
  act,
  fireEvent,
  render,
  renderAsync,
  renderHook,
  screen,
  waitFor,
} from '@testing-library/react-native'
import { View } from 'react-native'

import { addCredit } from '@/books/parties/entries'
import { voidMoneyRecord } from '@/books/trash/voidMoneyRecord'
import { anExpense } from '@/core/money/testing/fixtures'
import type { PartyKind } from '@/core/parties/partyEntry'
import { aBillFor, anEquipmentDay, aSubClaim } from '@/core/projects/testing/fixtures'
import { recordLinks } from '@/core/records/links'
import { aCustomer, anInvoice, aPartyEntry, aPayment } from '@/core/sales/testing/fixtures'
import { aPurchase } from '@/core/stock/testing/fixtures'
import { type PrintOutcome, printJobNative } from '@/features/print/printing'
import { openAlerts } from '@/platform/device/alerts'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { useCustomerLedger } from '@/store/views/parties'
import { RowMenuHost } from '@/ui/rows/menu'
import type { RowRecord } from '@/ui/rows/rowRecord'
import { useLedgerLineActions } from './useLedgerLineActions'

// The factory gives a bare mock without a result, so a test that prints has to set the outcome
// first.
jest.mock('@/features/print/printing', () => ({ printJobNative: jest.fn() }))

const printer = jest.mocked(printJobNative)

/**
 * Runs the hook for one line and unmounts it again, so each call reads the store and the member as
 * they are at that moment. The line's date and amounts are fixed; just the link or the entry id
 * tells the lines apart.
 */
function recordOf(party: PartyKind, link: string | { entryId: string }): RowRecord | undefined {
  const { result, unmount } = renderHook(() => useLedgerLineActions(party))
  const to = typeof link === 'string' ? { href: link } : link
  const line = { key: '1', date: '2024-05-07', label: 'الحركة', ...to, debit: 0, credit: 5_000, balance: 0 }
  const record = result.current(line)
  unmount()
  return record
}

/**
 * Missing actions stay `undefined` and do not become an empty list, so the expectations can tell
 * the two apart.
 */
const labelsOf = (actions: RowRecord['menu']) => actions?.map(({ label }) => label)

// The records behind the links below: a payment on account, which is an entry of -5_000 with a
// group id, a payment for a sale, an expense, and a purchase of 90_000 with 30_000 paid.
beforeEach(() =>
  openTestBusiness({
    customers: [aCustomer()],
    invoices: [anInvoice()],
    payments: [aPayment({ id: 'paid' })],
    entries: [aPartyEntry({ amount: -5_000, groupId: 'on account' })],
    expenses: [anExpense({ id: 'spent' })],
    purchases: [aPurchase({ goodsTotal: 90_000, paid: 30_000 })],
  }),
)

const ON_ACCOUNT = recordLinks.groupVoucher('on account')
const RECEIPT = ['مشاركة الإيصال', 'طباعة الإيصال']
const MOVE = 'انقلها إلى زبون آخر'

// Money on account has no deletion on its line, neither in the menu nor by swiping, while the
// other two have it in both places.
it.each([
  { money: 'paid on account', party: 'customer', href: ON_ACCOUNT, more: [MOVE], trailing: [] },
  {
    money: 'paid for a sale',
    party: 'customer',
    href: recordLinks.paymentVoucher('paid'),
    more: [MOVE, 'حذف'],
    trailing: ['حذف'],
  },
  {
    money: 'paid to a supplier',
    party: 'supplier',
    href: recordLinks.expenseVoucher('spent'),
    more: ['تعديل المصروف', 'حذف'],
    trailing: ['حذف'],
  },
] as const)('offers the receipt of money $money', ({ party, href, more, trailing }) => {
  const record = recordOf(party, href)
  expect(labelsOf(record?.menu)).toEqual([...RECEIPT, ...more])
  expect(labelsOf(record?.leading)).toEqual(['مشاركة الإيصال'])
  expect(labelsOf(record?.trailing)).toEqual(trailing)
})

it('leads from money that was typed as kept for a customer to its receipt, where it is deleted', async () => {
  const before = getData().entries
  const id = (await addCredit('customer', 'customer-1', -500_000)) ?? ''
  // The lines stand with the oldest first, so the last one is the credit just added.
  const href = useCustomerLedger.read('customer-1')?.lines.at(-1)?.href ?? ''
  expect(href).toBe(recordLinks.groupVoucher(id))
  expect(labelsOf(recordOf('customer', href)?.menu)).toEqual([...RECEIPT, MOVE])
  // Voiding the group has to leave the entries just as they were before the credit, with no trace
  // of it.
  await voidMoneyRecord({ kind: 'group', groupId: id })
  expect(getData().entries).toEqual(before)
})

it.each<{ outcome: PrintOutcome; alerts: object[] }>([
  { outcome: { kind: 'cancelled' }, alerts: [] },
  { outcome: { kind: 'failed', reason: 'no paper' }, alerts: [{ title: 'تعذّر تجهيز الإيصال' }] },
])('numbers and prints what was paid on account: $outcome.kind', async ({ outcome, alerts }) => {
  // Keeps a logged warning out of the test's output.
  jest.spyOn(console, 'warn').mockImplementation()
  printer.mockResolvedValueOnce(outcome)
  // Found by key, so a change of its label does not matter here.
  const print = recordOf('customer', ON_ACCOUNT)?.menu?.find(({ key }) => key === 'print')
  await act(async () => print?.onPress())
  await waitFor(() => expect(printer).toHaveBeenCalled())
  // The entry holds -5_000, but the receipt states the amount without its sign, and its serial is
  // a text.
  expect(printer.mock.lastCall?.[0].doc).toMatchObject({ vouchers: [{ amount: 5_000, serial: '1' }] })
  // Expected for both outcomes: the receipt's number is kept on the entry even when printing was
  // cancelled or failed.
  expect(getData().entries).toMatchObject([{ receiptNumber: 1 }])
  expect(openAlerts()).toMatchObject(alerts)
})

it('tells of a purchase what its goods cost and what was paid with it', async () => {
  const record = recordOf('supplier', recordLinks.purchase('purchase'))
  expect(labelsOf(record?.leading)).toEqual(['تعديل فاتورة الشراء'])
  // The preview is an element inside the record, so it has to be rendered by itself before its
  // texts can be looked for.
  await renderAsync(<View>{record?.preview}</View>)
  expect(screen.getByText('قيمة البضاعة')).toBeOnTheScreen()
  expect(screen.getByText(/90/)).toBeOnTheScreen()
  expect(screen.getByText('مدفوع معها')).toBeOnTheScreen()
  // The 30_000 paid with the purchase, written with three decimals.
  expect(screen.getByText('30 د.ل')).toBeOnTheScreen()
})

it('leaves what another record wrote on an account to that record, and the rest to whoever may delete it', async () => {
  const claim = aSubClaim()
  const bill = { party: 'supplier', kind: 'bill', amount: 5_000 } as const
  // The first five entries belong to something else: a claim, an equipment day that names the
  // entry, a release, a return, and an exchange difference tied to a batch. The last three stand
  // by themselves and are the ones that may be deleted.
  await seed({
    subClaims: [claim],
    equipmentDays: [anEquipmentDay({ entryId: 'rent' })],
    entries: [
      aBillFor(claim),
      aPartyEntry({ ...bill, id: 'rent' }),
      aPartyEntry({ ...bill, id: 'released', hold: 'release' }),
      aPartyEntry({ ...bill, id: 'sent back', returnId: 'return' }),
      aPartyEntry({ ...bill, id: 'difference', kind: 'fx', batchId: 'spent' }),
      aPartyEntry({ ...bill, id: 'typed' }),
      aPartyEntry({ id: 'corrected', kind: 'adjustment' }),
      aPartyEntry({ id: 'bounced', amount: 5_000, bounces: ['paid'] }),
    ],
  })
  // An entry without a menu and one with an empty menu both drop out, so what remains are the ids
  // that offer some action.
  const deletable = () =>
    getData().entries?.flatMap(({ id, party }) => (recordOf(party, { entryId: id })?.menu?.length ? id : []))
  expect(deletable()?.sort()).toEqual(['bounced', 'corrected', 'typed'])
  await continueAs('accountant', { grants: { adjustAccounts: false } })
  // Without the right to adjust accounts only the correction is lost; the bounced cheque and the
  // typed bill stay deletable.
  expect(deletable()).toEqual(['bounced', 'typed'])
})

it('shows by a tap what can be done with a bill that was typed as an amount', async () => {
  await seed({ entries: [aPartyEntry({ party: 'supplier', kind: 'bill', amount: 5_000, id: 'typed' })] })
  const record = recordOf('supplier', { entryId: 'typed' })
  // The menu opens in this host, so it must be mounted before the row is tapped.
  render(<RowMenuHost />)
  act(() => record?.onPress?.())
  fireEvent.press(screen.getByRole('button', { name: 'حذف' }))
  // The press just asks: the question for a bill is open and nothing has been confirmed yet.
  expect(openAlerts()).toMatchObject([{ title: 'حذف هذه الفاتورة؟' }])
})

it('leads from goods that went back to a supplier to the list of them, for whoever may see it', async () => {
  const sentBack = { party: 'supplier', kind: 'bill', amount: -5_000, returnId: 'return' } as const
  await seed({
    settings: { modules: ['purchaseReturns'] },
    entries: [
      aPartyEntry({ ...sentBack, id: 'sent back' }),
      aPartyEntry({ id: 'corrected', kind: 'adjustment' }),
    ],
  })
  const leadsTo = (entryId: string) => recordOf('supplier', { entryId })?.href
  const params = { id: 'supplier-1', face: 'details' }
  // The link goes to the supplier's own page with its details face chosen, not to a page of the
  // return.
  expect(leadsTo('sent back')).toEqual({ pathname: '/supplier/[id]', params })
  expect(leadsTo('corrected')).toBeUndefined()
  await continueAs('accountant', { grants: { seeCost: false } })
  // The same entry loses its link once the member may not see costs.
  expect(leadsTo('sent back')).toBeUndefined()
})
