/**
 * What the work on two projects costs, in any order: every dinar that was spent or is still owed for it stands once on
 * one of them. The test reads the money off the raw records.
 */
import fc from 'fast-check'

import { deleteExpense } from '@/books/expenses/deleteExpense'
import { saveExpense } from '@/books/expenses/saveExpense'
import { deleteEntry } from '@/books/parties/deleteEntry'
import { trashItems } from '@/books/testing/play'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { expectBooksToAgree } from '@/core/accounting/testing/laws'
import { EQUIPMENT_CATEGORY } from '@/core/projects/machines/equipment'
import { projectFigures, projectInputsOf } from '@/core/projects/projectFigures'
import { aCustody, aMachine, aProject, aSubcontract } from '@/core/projects/testing/fixtures'
import { byId } from '@/core/records/lists'
import type { RecordId } from '@/core/records/record'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { sumOf } from '@/core/values/numbers'
import { LedgerRefusal } from '@/core/values/refusal'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness } from '@/store/testing/testBusiness'
import { markLabourDay, unmarkLabourDay } from './labour/labourDays'
import { payLabour } from './labour/wages'
import { markEquipmentDay, unmarkEquipmentDay } from './machines/machineDays'
import { billEquipment, payEquipment } from './machines/rent'
import { saveSubClaim } from './subcontracts/subClaims'
import { paySubAdvance, releaseSubRetention } from './subcontracts/subPayments'

const villa = aProject({ id: 'villa' })
const school = aProject({ id: 'school' })
const machine = aMachine({ supplierId: 'supplier-1' })
const ali = { id: 'ali', name: 'علي' }
/**
 * The subcontract belongs to villa, so its claims and payments ignore the project that was drawn.
 */
const contract = aSubcontract({ projectId: villa.id })

const BOOKS = {
  projects: [villa, school],
  suppliers: [aSupplier()],
  equipment: [machine],
  staffCustodies: [aCustody()],
  subcontracts: [contract],
}

type Choice = { readonly pick: number; readonly much: number; readonly project: typeof villa }

/**
 * Wraps round the list, so pick 5 of four rows gives row 1. An empty list gives undefined.
 */
const picked = <Row>(rows: readonly Row[] = [], { pick }: Choice) => rows[pick % rows.length]

/**
 * Six picks fall on four days: pick 5 gives 2024-05-02, the same as pick 1. Histories thus come
 * back to days that were already marked, paid or billed.
 */
const dayOf = ({ pick }: Choice) => `2024-05-0${(pick % 4) + 1}`

/**
 * The days are read from the store when the step runs, so that rent is worked out from what the
 * steps before it left.
 */
const rented = ({ project }: Choice) => ({ machine, project, days: getData().equipmentDays ?? [] })

const STEPS = {
  work: (choice: Choice) =>
    markLabourDay({
      worker: ali,
      projectId: choice.project.id,
      date: dayOf(choice),
      rate: choice.much * 10_000,
    }),
  // A day's id is its date and the worker, such as 2024-05-02_ali. The project is not part of it,
  // so the step can take away a day that was marked on either project.
  stayAway: (choice: Choice) => unmarkLabourDay(`${dayOf(choice)}_${ali.id}`),
  // With much 4 or 5 the wages come out of the staff custody. The cost to the project must be the
  // same whichever pocket paid.
  payWages: ({ project, much }: Choice) =>
    payLabour({
      workerName: ali.name,
      days: getData().labourDays ?? [],
      project,
      custody: much > 3 ? { id: '1' } : undefined,
    }),
  dig: (choice: Choice) =>
    markEquipmentDay({
      machine,
      projectId: choice.project.id,
      date: dayOf(choice),
      rate: choice.much * 100_000,
    }),
  standStill: (choice: Choice) => unmarkEquipmentDay(`${dayOf(choice)}_${machine.id}`),
  billRent: (choice: Choice) => billEquipment(rented(choice)),
  payRent: (choice: Choice) => payEquipment({ ...rented(choice), method: 'cash' }),
  claim: ({ much }: Choice) =>
    saveSubClaim(contract, { gross: much * 100_000, retentionPct: 10, date: '2024-05-07' }),
  payAhead: ({ much }: Choice) => paySubAdvance(contract, { amount: much * 20_000, method: 'cash' }),
  release: ({ much }: Choice) => releaseSubRetention(contract, { amount: much * 5_000 }),
  spend: ({ project, much }: Choice) =>
    saveExpense({ amount: much * 1_000, date: '2024-05-03', method: 'cash', projectId: project.id }),
  // Picks among all stored expenses, so it may also change one that another step wrote, such as a
  // payment of wages.
  async correct(choice: Choice) {
    const expense = picked(getData().expenses, choice)
    return expense && saveExpense({ ...expense, amount: choice.much * 7_000 })
  },
  // Moves a cost from one project to the other. The check adds up both projects, so the total must
  // not change.
  async fileElsewhere(choice: Choice) {
    const expense = picked(getData().expenses, choice)
    return expense && saveExpense({ ...expense, projectId: choice.project.id })
  },
  deleteExpense: async (choice: Choice) => deleteExpense(picked(getData().expenses, choice)?.id ?? ''),
  deleteEntry: async (choice: Choice) => deleteEntry(picked(getData().entries, choice)?.id ?? ''),
  async restore(choice: Choice) {
    const item = picked(await trashItems(), choice)
    return item && restoreTrash([item])
  },
}

type Settled = { readonly rate: number; readonly expenseId?: RecordId; readonly entryId?: RecordId }

function expectEachDinarOnce() {
  const books = getData()
  const { expenses, entries, labourDays = [], equipmentDays = [], subClaims } = books
  // A day is owed again once neither the expense nor the entry it names is stored, as after a
  // deletion. Its leftover id alone doesn't count as payment.
  const isOpen = ({ expenseId = '', entryId = '' }: Settled) =>
    !byId(expenses).has(expenseId) && !byId(entries).has(entryId)
  // An expense with a supplier is left out, because what suppliers are due is counted below from
  // the rent entries and the claims. Adding the payment as well would count that money twice.
  const spent = sumOf(expenses, ({ supplierId, amount }) => (supplierId ? 0 : amount))
  const rentBilled = sumOf(entries, ({ categoryId, amount }) =>
    categoryId === EQUIPMENT_CATEGORY.id ? amount : 0,
  )
  // A claim costs its full gross, with the retention not taken off: 300,000 counts as 300,000
  // although 30,000 is held back. Once its entry is deleted it counts nothing.
  const claimed = sumOf(subClaims, ({ entryId, gross }) => (byId(entries).has(entryId) ? gross : 0))
  const owedForDays = sumOf([...labourDays, ...equipmentDays].filter(isOpen), ({ rate }) => rate)

  const costs = sumOf(
    BOOKS.projects,
    (project) => projectFigures(project, projectInputsOf(books, project.id)).costs,
  )
  // A day at 30,000 stands in owedForDays until its payment is stored and in spent afterwards, so
  // the sum holds it once at both moments.
  expect(costs).toBe(spent + rentBilled + claimed + owedForDays)
  expectBooksToAgree(books, books.settings)
}

/**
 * The project is drawn together with the other choices, so paying, billing and moving costs mix
 * the two projects within one history.
 */
const aStep = fc.tuple(
  fc.constantFrom(...Object.values(STEPS)),
  fc.record({
    pick: fc.nat(5),
    much: fc.integer({ min: 1, max: 5 }),
    project: fc.constantFrom(villa, school),
  }),
)

it('counts what was spent and what is owed once', () =>
  fc.assert(
    fc.asyncProperty(fc.array(aStep, { maxLength: 25, size: 'max' }), async (steps) => {
      await openTestBusiness(BOOKS)
      for (const [step, choice] of steps) {
        // Steps may be refused, for instance when there is nothing to pay or delete, but they may
        // fail in no other way. The sum is checked after a refusal as well.
        await Promise.resolve(step(choice)).catch((error) => expect(error).toBeInstanceOf(LedgerRefusal))
        expectEachDinarOnce()
      }
    }),
    { numRuns: 40 },
  ))
