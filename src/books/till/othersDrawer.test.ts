/** Cash that the owner takes out of a cashier's drawer, or puts into it, leaves or enters the books once. */
import { clearReceivedCheque } from '@/books/expenses/clearCheque'
import { postOccurrence } from '@/books/expenses/postRuns'
import { saveExpense } from '@/books/expenses/saveExpense'
import { saveMemberSub } from '@/books/memberships/terms'
import { refundCustomerCredit } from '@/books/parties/credit'
import { recordAdvance } from '@/books/projects/advances'
import { feedCustody, returnFromCustody } from '@/books/projects/custody/custodyMoney'
import { recordFundBatch } from '@/books/projects/fund/batches'
import { returnFundRemainder, spendFromFund } from '@/books/projects/fund/spending'
import { payLabour } from '@/books/projects/labour/wages'
import { payEquipment } from '@/books/projects/machines/rent'
import { logEquipmentCost } from '@/books/projects/machines/runningCosts'
import { paySubAdvance } from '@/books/projects/subcontracts/subPayments'
import { savePurchase } from '@/books/purchases/savePurchase'
import { receiveDeposit, returnDeposit } from '@/books/rentals/deposits'
import { deliverWorkOrder, takeWorkOrderDeposit } from '@/books/repairs/delivery'
import { addPayment, payCustomerAccount } from '@/books/sales/collect'
import { createCustomerReturn } from '@/books/sales/customerReturn'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { voidSale } from '@/books/sales/voidSale'
import { savePayroll } from '@/books/staff/payroll'
import { balancesOf } from '@/core/accounting/testing/laws'
import { anExpenseSchedule } from '@/core/expenses/testing/fixtures'
import { aCheque, aTransfer } from '@/core/money/testing/fixtures'
import { custodyAccount } from '@/core/projects/site/custody'
import {
  aCustody,
  aLabourDay,
  aMachine,
  anEquipmentDay,
  aProject,
  aSubcontract,
  fundedWith,
} from '@/core/projects/testing/fixtures'
import {
  aCustomer,
  anInvoice,
  anInvoiceLine,
  aPartyEntry,
  aPayment,
  aSupplier,
} from '@/core/sales/testing/fixtures'
import { anEmployee } from '@/core/staff/testing/fixtures'
import { aPurchase } from '@/core/stock/testing/fixtures'
import { drawerCount } from '@/core/till/drawer'
import { aLease, aMemberPlan, aWorkOrder } from '@/core/trade/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { setDatabaseLine } from '@/platform/local/database/builtInDatabase'
import { privilegedDb } from '@/platform/local/database/deviceServer'
import { getData, storedRow } from '@/store/state/snapshot'
import { continueAs, continueAsUser, openTestBusiness, takeRefusedWrites } from '@/store/testing/testBusiness'
import { keptJournal } from '@/store/views/kept/journal'
import { closeShift, openShift } from './shifts'

/**
 * The float is larger than what a case moves, so a drawer that pays out still holds 10,000 (50,000
 * − 40,000), and one that takes money in holds 90,000.
 */
const FLOAT = 50_000
const amount = 40_000
const paid = { amount, method: 'cash' }

const project = aProject({ funding: 'client' })
/**
 * Puts 1,000,000 behind the project, so that the cases which spend 40,000 from its fund or give it
 * back have something to take it from.
 */
const { holds: projectHolds, entries: funding } = fundedWith({ amount: 1_000_000 })
const machine = aMachine()
const employee = anEmployee()
const custody = aCustody()
const subcontract = aSubcontract()
const labourDay = aLabourDay({ rate: amount })
const machineDay = anEquipmentDay({ rate: amount })
const rent = anExpenseSchedule({ amount, method: 'cash', startsOn: '2024-05-07' })
/**
 * The custody is fed from the bank, not from cash, with 100,000: enough to give 40,000 back, and
 * no drawer has been touched by it.
 */
const fed = aTransfer({ from: 'bank', to: custodyAccount(custody.methodId), amount: 100_000 })
const ticket = aWorkOrder({ lines: [{ name: 'تركيب', qty: 1, unitPrice: amount, kind: 'labour' }] })
const plan = aMemberPlan({ price: amount })
/**
 * The tenant's deposit already lies on its own account, and the lease below points to this
 * transfer by its id. Returning the deposit needs both, with the same amount and date.
 */
const held = aTransfer({ id: 'held', from: 'bank', to: 'money:lease-deposit', amount })
const deposits = { held: { kind: 'in', amount, date: held.date, transferId: held.id } } as const
const lease = aLease({ deposits })
/**
 * Nothing is paid on this sale yet. As it is open for 90,000, a case can collect 40,000 on it, or
 * set that as paid in all, without settling it.
 */
const owed = anInvoice({ id: 'owed', customerId: 'late', total: 90_000 })
const cheque = aCheque()
const items = [anInvoiceLine({ unitPrice: amount })]

/**
 * Each case opens these books anew, so no case sees the money of another. The sale 'paid' has a
 * payment that voiding must give back, 'rich' has a credit of 40,000 that came in through the
 * bank, and 'small' owes less than the 40,000 he pays, so that the rest goes beyond his debt.
 */
const books = {
  customers: ['customer-1', 'late', 'small', 'rich'].map((id) => aCustomer({ id })),
  invoices: [owed, anInvoice({ id: 'paid', total: amount }), anInvoice({ id: 'less', customerId: 'small' })],
  payments: [aPayment({ invoiceId: 'paid', amount, createdBy: 'owner' })],
  suppliers: [aSupplier()],
  employees: [employee],
  projects: [project],
  projectHolds,
  entries: [...funding, aPartyEntry({ partyId: 'rich', amount: -amount, method: 'bank' })],
  equipment: [machine],
  equipmentDays: [machineDay],
  labourDays: [labourDay],
  subcontracts: [subcontract],
  staffCustodies: [custody],
  transfers: [fed, held],
  workOrders: [ticket],
  memberPlans: [plan],
  leases: [lease],
  expenseSchedules: [rent],
  cheques: [cheque],
}

/**
 * Payroll takes the way of payment as methodId, where the other inputs here call it method, so
 * `paid` cannot be spread into it.
 */
const salary = { employeeId: employee.id, kind: 'salary', amount, methodId: 'cash' } as const
const fuel = { machine, kind: 'fuel', date: isoDay(), ...paid } as const
const term = { customerId: 'customer-1', customerName: 'سالم', planId: plan.id, paid: true, method: 'cash' }
const wage = { workerName: labourDay.workerName, days: [labourDay], project, method: 'cash' }

/**
 * `what` completes the title of the test, and `write` is given the uid of the cashier whose drawer
 * is named. The two cases that go through saveInvoice pass it on as initialDrawerOf. Without
 * `comesIn` the money is expected to leave the drawer, so a new case that takes money in must set
 * it.
 */
type Case = { what: string; write: (drawerOf: string) => Promise<unknown>; comesIn?: true }

// biome-ignore format: a table reads better in rows
const CASES: readonly Case[] = [
  { what: 'buys goods with their carriage', write: (drawerOf) => savePurchase(aPurchase({ goodsTotal: 30_000, paid: 30_000, extrasTotal: 10_000, drawerOf })) },
  { what: 'takes goods back', write: (drawerOf) => createCustomerReturn(owed, { allocations: [{ invoiceId: 'owed', lineIndex: 0, qty: 1 }], refundCash: amount, drawerOf }) },
  { what: 'voids a sale', write: (drawerOf) => voidSale('paid', 'خطأ', { drawerOf }) },
  { what: 'gives back a customer’s credit', write: (drawerOf) => refundCustomerCredit('rich', amount, 'cash', isoDay(), undefined, { drawerOf }) },
  { what: 'collects on a sale', write: (drawerOf) => addPayment('owed', amount, 'cash', isoDay(), { drawerOf }), comesIn: true },
  { what: 'is paid more than an account owes', write: (drawerOf) => payCustomerAccount('small', amount, 'cash', isoDay(), { drawerOf }), comesIn: true },
  { what: 'cashes a cheque', write: (drawerOf) => clearReceivedCheque(cheque, { partyId: 'late', ...paid, drawerOf }), comesIn: true },
  { what: 'sells', write: (initialDrawerOf) => saveInvoice(anInvoiceInput({ items, initialPaid: amount, initialDrawerOf })), comesIn: true },
  { what: 'corrects what a sale was paid', write: (initialDrawerOf) => saveInvoice(anInvoiceInput({ ...owed, paidInAll: amount, initialDrawerOf })), comesIn: true },
  { what: 'pays a salary', write: (drawerOf) => savePayroll({ ...salary, drawerOf }) },
  { what: 'pays a day labourer', write: (drawerOf) => payLabour({ ...wage, drawerOf }) },
  { what: 'feeds a custody', write: (drawerOf) => feedCustody(custody.id, { ...paid, drawerOf }) },
  { what: 'takes back from a custody', write: (drawerOf) => returnFromCustody(custody.id, { ...paid, drawerOf }), comesIn: true },
  { what: 'fuels a machine', write: (drawerOf) => logEquipmentCost({ ...fuel, drawerOf }) },
  { what: 'pays the rent of a machine', write: (drawerOf) => payEquipment({ machine, days: [machineDay], method: 'cash', drawerOf }) },
  { what: 'pays a subcontractor ahead', write: (drawerOf) => paySubAdvance(subcontract, { ...paid, drawerOf }) },
  { what: 'spends a client’s fund', write: (drawerOf) => spendFromFund({ project, ...paid, drawerOf }) },
  { what: 'gives back what is left of a fund', write: (drawerOf) => returnFundRemainder({ project, ...paid, drawerOf }) },
  { what: 'is handed a fund', write: (drawerOf) => recordFundBatch({ project, ...paid, drawerOf }), comesIn: true },
  { what: 'is paid ahead for a project', write: (drawerOf) => recordAdvance({ project, ...paid, drawerOf }), comesIn: true },
  { what: 'pays a run of a recurring expense', write: (drawerOf) => postOccurrence(rent.id, rent.startsOn, { drawerOf }) },
  { what: 'takes a deposit for a repair', write: (drawerOf) => takeWorkOrderDeposit(ticket.id, { ...paid, drawerOf }), comesIn: true },
  { what: 'is paid for a repair at delivery', write: (drawerOf) => deliverWorkOrder(ticket.id, { paidNow: amount, method: 'cash', drawerOf }), comesIn: true },
  { what: 'sells a membership', write: (drawerOf) => saveMemberSub({ ...term, drawerOf }), comesIn: true },
  { what: 'takes the deposit of a tenant', write: (drawerOf) => receiveDeposit(lease.id, { ...paid, drawerOf }), comesIn: true },
  { what: 'gives a tenant his deposit back', write: (drawerOf) => returnDeposit(lease.id, { ...paid, drawerOf }) },
]

/**
 * Reads the cash of the whole business, not of one drawer. `missing` has no fallback to 0 on
 * purpose: it stays undefined as long as nothing was booked as a variance, and a booked one would
 * show.
 */
const money = () => {
  const balances = balancesOf(keptJournal(getData()))
  return { cash: balances.get('cash') ?? 0, missing: balances.get('cashVariance') }
}

// Checks every case from two sides: the count of the cashier's drawer must change by the amount,
// and the cash in the books must change by it just once, also after the shift is closed.
it.each(CASES)('counts it in the cashier’s drawer when the owner $what', async ({ write, comesIn }) => {
  await openTestBusiness(books)
  const { uid: cashier } = await continueAs('cashier')
  const shiftId = await openShift({ by: cashier, float: FLOAT })
  // The drawer is counted from the moment the shift opened, so the shift has to be open before the
  // case writes anything.
  const since = storedRow('shifts', shiftId)?.openedAt ?? ''
  const moved = comesIn ? amount : -amount

  // From here on the owner acts, while the shift stays the cashier's. Were the case written as the
  // cashier, the money would land in his drawer even if drawerOf were ignored.
  await continueAsUser()
  // Taken after the shift has opened and right before the write, so that the difference below
  // comes from the case and from closing the shift alone.
  const before = money()
  await write(cashier)
  // Counts for the cashier, though the owner wrote the entry. If drawerOf were lost on the way,
  // this would remain at the float of 50,000 instead of 10,000 or 90,000.
  const { expected } = drawerCount(keptJournal(getData()), FLOAT, since, undefined, cashier)
  expect(expected).toBe(FLOAT + moved)
  // The cashier's drawer is closed with just what should lie in it, so closing has no difference
  // to write down.
  await closeShift(shiftId, FLOAT + moved, expected)
  // A movement booked twice would change the cash by 80,000 here, and a drawer that did not match
  // would leave a balance on cashVariance.
  expect(money()).toEqual({ cash: before.cash + moved, missing: undefined })
})

// Two people change one expense: the cashier its amount while offline, the owner its drawer on the
// server. Neither change may undo or block the other.
it('lets a cashier correct his expense without a line, though the owner names a drawer for it meanwhile', async () => {
  const { shop } = await openTestBusiness()
  await continueAs('cashier')
  const expense = { id: 'expense', date: isoDay(), amount: 5_000, method: 'cash' }
  await saveExpense(expense)
  // Empties the list of refusals before the line is cut, so that the check at the end speaks of
  // the later correction.
  await takeRefusedWrites()
  await setDatabaseLine({ state: 'unreachable' })
  // The same id makes this a correction of the first expense. It is made offline, by a device that
  // has not heard of any drawer being named.
  await saveExpense({ ...expense, amount: 7_000 })
  // Writes straight to the stored document, past saveExpense, in place of the owner. The merge
  // adds the drawer and leaves the other fields as they are.
  await privilegedDb.transact((documents) =>
    documents.set(`users/${shop}/expenses/expense`, { drawerOf: 'khaled' }, { merge: true }),
  )
  // Only now can the waiting correction reach the server, where it meets an expense that has
  // gained a drawer since.
  await setDatabaseLine({ state: 'reachable' })
  expect(await takeRefusedWrites()).toEqual([])
  // Both changes must survive: 7,000 from the cashier and the drawer from the owner. A correction
  // that wrote the whole row from the cashier's old copy would lose the drawer.
  expect(storedRow('expenses', 'expense')).toMatchObject({ amount: 7_000, drawerOf: 'khaled' })
})
