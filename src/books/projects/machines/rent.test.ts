/** What a hired machine costs is owed or paid once, and borne once by its project. */
import { deleteExpense } from '@/books/expenses/deleteExpense'
import { closeBooks } from '@/books/frame/periodLock'
import { deleteEntry } from '@/books/parties/deleteEntry'
import { restoreTrash } from '@/books/trash/restoreTrash'
import { storedTrash } from '@/books/trash/testing/testTrash'
import { expectBooksToAgree } from '@/core/accounting/testing/laws'
import { supplierBalancesOf } from '@/core/parties/balances'
import { projectFigures, projectInputsOf } from '@/core/projects/projectFigures'
import { aMachine, anEquipmentDay, aProject } from '@/core/projects/testing/fixtures'
import { aSupplier } from '@/core/sales/testing/fixtures'
import { sumOf } from '@/core/values/numbers'
import { getData } from '@/store/state/snapshot'
import { continueAs, openTestBusiness, seed } from '@/store/testing/testBusiness'
import { useMachineWeek } from '@/store/views/machines'
import { markEquipmentDay } from './machineDays'
import { billEquipment, payEquipment, unbillEquipment } from './rent'

const villa = aProject({ id: 'villa', name: 'الفيلا' })
const machine = aMachine({ supplierId: 'supplier-1' })
/**
 * Each day stands on the villa unless `fields` says otherwise.
 */
const dayOn = (date: string, fields = {}) => anEquipmentDay({ date, projectId: villa.id, ...fields })
/**
 * At 300,000 a day these come to 300,000, 150,000 for the half day and 300,000, which makes
 * `RENT`.
 */
const days = [dayOn('2024-05-04'), dayOn('2024-05-05', { share: 0.5 }), dayOn('2024-05-06')]
const RENT = 750_000
/**
 * Has no `method`, so it fits `billEquipment` as it is, and `payEquipment` once a method is added.
 */
const rented = { machine, days, project: villa, date: '2024-05-09' }

beforeEach(() =>
  openTestBusiness({
    suppliers: [aSupplier()],
    projects: [villa],
    equipment: [machine],
    equipmentDays: days,
  }),
)

/** What the lessor is owed, what was paid out, and what the project has cost and has yet to be billed. */
function standing() {
  // Every call also checks that the books agree, so each test that asks for the standing checks
  // that as well.
  const books = getData()
  expectBooksToAgree(books, books.settings)
  const { costs, equipmentUnbilled } = projectFigures(villa, projectInputsOf(books, villa.id))
  // Read from a later week, so that the May days count as earlier ones. What the view offers for
  // billing must equal what the project figures call unbilled.
  const offered = useMachineWeek.read(villa.id, '2024-06-01')?.earlier
  expect(sumOf(offered, ({ unbilled }) => unbilled)).toBe(equipmentUnbilled)
  // A lessor without any movement has no balance in the map, hence the zero.
  const owed = supplierBalancesOf(books.entries, books.expenses).get('supplier-1') ?? 0
  return { owed, paid: sumOf(books.expenses, ({ amount }) => amount), costs, open: equipmentUnbilled }
}

it('owes the lessor the days once, through the deletion of the bill and its return', async () => {
  // The project bears the rent as soon as the days are marked. Billing only moves it from `open`
  // to `owed`, and `costs` stays at 750,000 throughout.
  expect(standing()).toEqual({ owed: 0, paid: 0, costs: RENT, open: RENT })
  await continueAs('accountant')
  const id = await billEquipment(rented)
  expect(getData().entries).toMatchObject([
    { categoryId: 'x-eqrt', note: 'إيجار حفارة: 3 أيام من 04/05/2024 إلى 06/05/2024 · الفيلا' },
  ])
  const billed = { owed: RENT, paid: 0, costs: RENT, open: 0 }
  expect(standing()).toEqual(billed)
  // The days are settled now and are passed over, which leaves nothing to bill.
  await expect(billEquipment(rented)).rejects.toThrow('لا أيام غير مسجلة لهذه المعدة.')

  // The days still name the deleted entry but count as open, because settlement is judged against
  // the entries that exist. That is why restoring the entry settles them again without a write of
  // the test's own.
  await unbillEquipment({ entryId: id })
  expect(standing()).toEqual({ owed: 0, paid: 0, costs: RENT, open: RENT })
  expect((await restoreTrash(await storedTrash())).refused).toEqual([])
  expect(standing()).toEqual(billed)
})

it('pays the days of a machine with a lessor past his account', async () => {
  await payEquipment({ ...rented, method: 'cash' })
  expect(getData().expenses).toMatchObject([{ categoryId: 'x-eqrt', projectId: villa.id }])
  // Nothing is owed at any point: the payment is an expense and does not pass through the
  // supplier's balance.
  expect(standing()).toEqual({ owed: 0, paid: RENT, costs: RENT, open: 0 })
})

// In each case a settlement goes to the trash, the days change while it lies there, and its return
// is refused. Bringing it back would charge days twice or at an outdated price.
it.each([
  {
    what: 'a bill whose days were paid since',
    settle: () => billEquipment(rented).then((id) => deleteEntry(id)),
    meanwhile: () => payEquipment({ ...rented, method: 'cash' }),
    after: { owed: 0, paid: RENT, costs: RENT, open: 0 },
  },
  {
    what: 'a payment of which one day was billed since',
    settle: () => payEquipment({ ...rented, method: 'cash' }).then((id) => deleteExpense(id)),
    // One shared day is enough to refuse the whole payment. The first day is owed at 300,000, and
    // the other two stay open at 150,000 + 300,000 = 450,000.
    meanwhile: () => billEquipment({ ...rented, days: days.slice(0, 1) }),
    after: { owed: 300_000, paid: 0, costs: RENT, open: 450_000 },
  },
  {
    what: 'a bill of which one day has another price since',
    settle: () => billEquipment(rented).then((id) => deleteEntry(id)),
    // Marking the day again at 400,000 gives 400,000 + 150,000 + 300,000 = 850,000, no longer the
    // 750,000 of the deleted bill.
    meanwhile: () => markEquipmentDay({ machine, projectId: villa.id, date: '2024-05-04', rate: 400_000 }),
    after: { owed: 0, paid: 0, costs: 850_000, open: 850_000 },
  },
])('does not bring back $what', async ({ settle, meanwhile, after }) => {
  await settle()
  await meanwhile()
  expect((await restoreTrash(await storedTrash())).refused).toMatchObject([
    { message: expect.stringContaining('سُدّدت من جديد') },
  ])
  // The refusal must leave the books as `meanwhile` made them.
  expect(standing()).toEqual(after)
})

it('bills the days that are left on the project', async () => {
  // Pays the last two days, 450,000. The bill below is handed all three and takes only the first,
  // 300,000.
  await payEquipment({ ...rented, days: days.slice(1), method: 'cash' })
  const school = aProject({ id: 'school' })
  // Days on another project are passed over, so none are left for the school.
  await expect(billEquipment({ ...rented, project: school })).rejects.toThrow('لا أيام غير مسجلة')
  await billEquipment(rented)
  expect(standing()).toEqual({ owed: 300_000, paid: 450_000, costs: RENT, open: 0 })
})

it.each([
  {
    what: "the business's own machine",
    // One owned day among those given refuses the whole settlement, before any amount is worked
    // out.
    change: () => seed({ equipmentDays: [dayOn('2024-05-04', { owned: true })] }),
    sentence: 'معدات الشركة لا تُدفع',
  },
  {
    what: 'a machine that ran free',
    // The days exist and are unsettled, so the refusal comes from their sum of zero and not from
    // an empty list.
    change: () => seed({ equipmentDays: days.map((day) => ({ ...day, rate: 0 })) }),
    sentence: 'الإيجار صفر، فلا شيء يُسجَّل.',
  },
  { what: 'a closed day', change: () => closeBooks('2024-05-31', []), sentence: 'مقفلة' },
])('bills and pays nothing for $what', async ({ change, sentence }) => {
  await change()
  await expect(billEquipment(rented)).rejects.toThrow(sentence)
  await expect(payEquipment({ ...rented, method: 'cash' })).rejects.toThrow(sentence)
  // The built-in category is written in the same step as the rent, so an empty list of categories
  // shows that the step was never reached.
  expect(getData()).toMatchObject({ entries: [], expenses: [], categories: [] })
})

it('bills no lessor who is not there', async () => {
  // A machine may name no lessor, or one whose row is gone. The second can be told only once the
  // suppliers have loaded; before that, the id is taken as it is.
  for (const supplierId of [undefined, 'deleted']) {
    await expect(billEquipment({ ...rented, machine: { ...machine, supplierId } })).rejects.toThrow(
      'لم يُحدَّد مؤجر هذه المعدة.',
    )
  }
})
