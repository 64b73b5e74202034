import { saveExpense } from '@/books/expenses/saveExpense'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { journalOfLedger } from '@/core/accounting/journal/journalOfLedger'
import { balancesOf } from '@/core/accounting/testing/laws'
import { anInvoiceLine } from '@/core/sales/testing/fixtures'
import { getData, storedRow } from '@/store/state/snapshot'
import { auditEvents, continueAs, continueAsUser, openTestBusiness } from '@/store/testing/testBusiness'
import { closeShift, openShift, recordDrawerOpen } from './shifts'

let shiftId: string

beforeEach(async () => {
  await openTestBusiness()
  const { uid } = await continueAs('cashier')
  shiftId = await openShift({ by: uid, byName: 'علي', float: 50_000, note: 'صباحية' })
})

it('gives a cashier the one shift that he has open, and a new one after it', async () => {
  const by = getData().shifts?.[0]?.openedBy ?? ''
  expect(await Promise.all([openShift({ by, float: 0 }), openShift({ by, float: 0 })])).toEqual([
    shiftId,
    shiftId,
  ])
  await closeShift(shiftId, 0, 0)
  expect(await openShift({ by, float: 0 })).not.toBe(shiftId)
  expect(getData().shifts).toHaveLength(2)
})

it('closes once, and audits the shortfall with its approval', async () => {
  const approval = { id: 'approval', by: 'manager', byName: 'سالم' }
  await closeShift(shiftId, 950_000, 1_000_000, undefined, approval)
  await closeShift(shiftId, 1_000_000, 1_000_000)
  expect(storedRow('shifts', shiftId)).toMatchObject({ counted: 950_000, variance: -50_000, note: 'صباحية' })
  expect(await auditEvents()).toMatchObject([
    { action: 'shift.close', label: 'وردية علي', amount: -50_000, after: { counted: 950_000 }, approval },
  ])
})

const sellBags = (qty: number) => {
  const paid = qty * 18_000
  const items = [anInvoiceLine({ qty, unitPrice: 18_000 })]
  return saveInvoice(anInvoiceInput({ id: 'bags', items, initialPaid: paid, paidInAll: paid }))
}

const spend = (tens: number) =>
  saveExpense({ id: 'milk', date: '2024-05-07', amount: tens * 10_000, method: 'cash' })

it.each([
  { what: 'sale', write: sellBags, moved: 54_000 },
  { what: 'expense', write: spend, moved: -30_000 },
])(
  'holds what was counted, and misses nothing once a mistyped $what is corrected',
  async ({ write, moved }) => {
    const money = () => {
      const balances = balancesOf(journalOfLedger(getData()))
      return { cash: balances.get('cash'), missing: balances.get('cashVariance') }
    }
    const { uid } = await continueAsUser()
    const id = await openShift({ by: uid, float: 1_000_000 })
    await write(30)
    await closeShift(id, 1_000_000 + moved, 1_000_000 + 10 * moved)
    expect(money()).toEqual({ cash: moved, missing: 9 * moved })
    await write(3)
    expect(money()).toEqual({ cash: moved, missing: undefined })
  },
)

it('audits every opening of the drawer, and counts those of a shift', async () => {
  await recordDrawerOpen({ shiftId })
  await recordDrawerOpen({ shiftId })
  await recordDrawerOpen()
  expect(getData().shifts).toMatchObject([{ drawerOpens: 2 }])
  expect((await auditEvents()).map(({ docId }) => docId).sort()).toEqual([shiftId, shiftId, 'drawer'].sort())
})
