/*
 * Tests what an older price list may change once products have been traded. Every test starts from
 * the stock, bill and sales that beforeEach sets up. planned turns rows of text into an import
 * plan, imported also writes that plan, and shelf reads the catalogue back. Some tests look at the
 * remarks in the plan, others at the stock and prices after writing.
 */
import { importProducts } from '@/books/imports/importProducts'
import { savePurchase } from '@/books/purchases/savePurchase'
import { saveInvoice } from '@/books/sales/saveInvoice'
import { anInvoiceInput } from '@/books/sales/testing/fixtures'
import { autoMapping } from '@/core/imports/kinds'
import { newImportMark } from '@/core/records/marks'
import { anInvoiceLine, aSupplier } from '@/core/sales/testing/fixtures'
import { aPurchase, aPurchaseItem, aSerialUnit } from '@/core/stock/testing/fixtures'
import { isoDay } from '@/core/values/days'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, seed, writesAnswered } from '@/store/testing/testBusiness'
import { useJournal } from '@/store/views/statements'
import { asksAbout, FIRST_CHOICES, type PlanChoices, planFile } from './plannedFile'

const HEADER = ['الصنف', 'الكمية', 'سعر الشراء', 'سعر البيع']

/**
 * A row is written as name, quantity, cost and selling price with bars between them, in the order
 * of HEADER. The answers given replace the first choices one by one, and the rest stay as they
 * are.
 */
async function planned(rows: readonly string[], answers: Partial<PlanChoices> = {}) {
  const sheet = { name: '', rows: [HEADER, ...rows.map((row) => row.split('|'))] }
  const file = await planFile('products', sheet, autoMapping('products', HEADER), {
    ...FIRST_CHOICES,
    ...answers,
  })
  // The check fails the test early if the file was taken for another kind, and lets TypeScript
  // know that the plan has product rows.
  if (file.kind !== 'products') throw new Error('No products')
  return file
}

async function imported(...given: Parameters<typeof planned>): Promise<void> {
  await importProducts((await planned(...given)).plan.rows, undefined, { mark: newImportMark('قائمة') })
  await writesAnswered()
}

const idOf = (name: string) => getData().catalog?.find((product) => product.name === name)?.id ?? ''

/**
 * Stock, cost and selling price in one string per product. Lists give prices in whole units and
 * the catalogue holds thousandths, so a row of 10, 2 and 3 reads "10 2000 3000".
 */
const shelf = () =>
  Object.fromEntries(
    (getData().catalog ?? []).map(({ name, stock, costPrice, salePrice }) => [
      name,
      [stock, costPrice, salePrice].join(' '),
    ]),
  )

const FIRST_LIST = ['أرز|10|2|3', 'زيت|10|2|3', 'ملح|10|2|3', 'هاتف|4|500|600']

/** Two days of trade after a first list: rice is sold, oil is bought and sold, nobody touches the salt. */
beforeEach(async () => {
  await openTestBusiness({ suppliers: [aSupplier({ id: 'supplier' })] })
  await imported(FIRST_LIST)
  const date = isoDay()
  // Ten more of oil at 4,000 on top of ten at 2,000 make 60,000 for twenty, an average cost of
  // 3,000. That is the cost the tests expect to be kept.
  const items = [aPurchaseItem({ productId: idOf('زيت'), name: 'زيت', qty: 10, unitCost: 4_000 })]
  await savePurchase(aPurchase({ serial: undefined, date, items, goodsTotal: 40_000 }))
  // Three of each are sold, which leaves 7 of rice and 17 of oil.
  for (const name of ['أرز', 'زيت']) {
    const sold = [anInvoiceLine({ productId: idOf(name), name, qty: 3 })]
    await saveInvoice(anInvoiceInput({ date, items: sold }))
  }
  // The phone becomes a product with numbered devices, whose quantity a list may not set. The
  // other products are not passed, and the tests below still find them in the catalogue.
  await seed({
    catalog: (getData().catalog ?? []).flatMap((product) =>
      product.name === 'هاتف' ? { ...product, serialized: true } : [],
    ),
    serialUnits: [aSerialUnit({ productId: idOf('هاتف') })],
  })
})

it('leaves with a corrected price list what was sold and bought since the first, and says so', async () => {
  // Taken before the import, to show at the end that correcting selling prices moves nothing in
  // the accounts.
  const journal = useJournal.read()
  const corrected = ['أرز|10|2|5', 'زيت|10|2|5', 'ملح|10|2|5', 'هاتف|0|500|650']
  const file = await planned(corrected)
  // Rice differs in quantity, oil in quantity and cost. Salt has no remark since nobody traded it,
  // and the phone answers to its devices.
  expect(file.plan.rows.map(({ issues }) => issues?.map(({ level, text }) => `${level}: ${text}`))).toEqual([
    ['problem: كميته عندك 7، وفي الملف 10: تُركت كما هي'],
    [
      'problem: كميته عندك 17، وفي الملف 10: تُركت كما هي',
      'problem: تكلفته من فواتيرك 3، وفي الملف 2: تُركت كما هي',
    ],
    undefined,
    ['problem: كميته بعدد أجهزته 4، وفي الملف 0: تُركت كما هي'],
  ])
  expect([asksAbout(file, 'hasOtherStock'), asksAbout(file, 'hasOtherCost')]).toEqual([true, true])

  await imported(corrected)
  expect(shelf()).toEqual({
    أرز: '7 2000 5000',
    زيت: '17 3000 5000',
    ملح: '10 2000 5000',
    هاتف: '4 500000 650000',
  })
  expect(useJournal.read()).toEqual(journal)
})

it('compares the selling price with the cost that is taken', async () => {
  const below = 'سعر البيع أقل من سعر الشراء'
  const notesOf = async (answers?: Partial<PlanChoices>) => {
    // Oil keeps its cost of 3 from the bill, so a price of 5 is fine until the list's cost of 9 is
    // chosen. Salt has no bill and takes the 9 at once. Where existing products are skipped, no
    // cost is taken and neither row is remarked on.
    const { plan } = await planned(['زيت|17|9|5', 'ملح|10|9|5'], answers)
    return plan.rows.map(({ issues }) => issues?.some(({ text }) => text === below) ?? false)
  }
  expect(await notesOf()).toEqual([false, true])
  expect(await notesOf({ costsOf: 'list' })).toEqual([true, true])
  expect(await notesOf({ onExisting: 'skip' })).toEqual([false, false])
})

it('writes what was counted today, but for numbered devices, and leaves the cost of bills until it is told', async () => {
  // The last row has the last word, also where it says what the books say.
  const counted = ['أرز|6|2|3', 'أرز|7|2|3', 'زيت|16|2|3', 'ملح|9|2|3', 'هاتف|0|500|600']
  await imported(counted, { quantitiesOf: 'today' })
  // Oil was counted as 16 instead of 17, so nine remain of the first ten: 9 at 2,000 and 10 at
  // 4,000 make 58,000, divided by 19 about 3,053.
  expect(shelf()).toEqual({
    أرز: '7 2000 3000',
    // One of the first was never there, and had cost 2. No sale has taken a part of it.
    زيت: '16 3053 3000',
    ملح: '9 2000 3000',
    هاتف: '4 500000 600000',
  })
  // Now the list is allowed to set the cost, and the 2 for oil replaces the average. The
  // quantities already match the books.
  await imported(counted, { costsOf: 'list' })
  expect(shelf()).toMatchObject({ زيت: '16 2000 3000' })
})

it('asks nothing where a list that nobody has traded on is corrected again and again', async () => {
  // The second round differs from what the first one wrote. A quantity that came from a list, with
  // no trade since, may be replaced without a question.
  for (const stock of ['12', '8']) {
    const file = await planned([`ملح|${stock}|2|3`])
    expect([file.plan.problems, asksAbout(file, 'hasOtherStock')]).toEqual([0, false])
    await imported([`ملح|${stock}|2|3`])
    expect(shelf()).toMatchObject({ ملح: `${stock} 2000 3000` })
  }
})

it('says which cost that was typed in a list changes', async () => {
  // The cost of salt came from a list and not from a bill, so the change is a note and still goes
  // through. Rice matches the books with 7 and 2 and gets no remark.
  const { plan } = await planned(['ملح|10|1.5|3', 'أرز|7|2|3'])
  expect(plan.rows.map(({ issues }) => issues)).toEqual([
    [{ level: 'note', text: 'تكلفته عندك 2، وتصير 1.5' }],
    undefined,
  ])
  await importProducts(plan.rows)
  expect(shelf()).toMatchObject({ ملح: '10 1500 3000' })
})

it('counts what is sold while somebody looks through the plan, also where it is written a second time', async () => {
  const { plan } = await planned(['ملح|12|2|3'])
  const items = [anInvoiceLine({ productId: idOf('ملح'), name: 'ملح', qty: 3 })]
  // The sale falls between planning and writing. The plan was made for 12, so after three are sold
  // 9 must be left, and not the 12 of the list.
  await saveInvoice(anInvoiceInput({ date: isoDay(), items }))
  // Writing the same plan again must give 9 once more. If it added the difference between 10 and
  // 12 a second time, the stock would grow.
  for (const label of ['first', 'again']) {
    await importProducts(plan.rows, undefined, { mark: newImportMark(label) })
    expect(shelf()).toMatchObject({ ملح: '9 2000 3000' })
  }
})
