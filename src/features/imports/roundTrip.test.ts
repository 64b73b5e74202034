/*
 * Exports a shop's books to a workbook, imports that workbook into the same books, and expects the
 * records and the journal to be as they were. importAll reads the bytes, then plans and writes one
 * kind after another, while books() takes the picture compared before and after. The shop is a
 * demo one with added records that are easy to confuse or to round wrongly.
 */
import { importParties } from '@/books/imports/importParties'
import { importProducts } from '@/books/imports/importProducts'
import { BUSINESS_COLLECTIONS } from '@/core/books'
import { autoMapping, likeliestSheet } from '@/core/imports/kinds'
import { newImportMark } from '@/core/records/marks'
import { aCustomer, anInvoice, aPartyEntry, aSupplier } from '@/core/sales/testing/fixtures'
import { aProduct } from '@/core/stock/testing/fixtures'
import { capabilitiesOf } from '@/core/team/capabilities'
import { isoDay } from '@/core/values/days'
import { demoLedger } from '@/features/demo/demoLedger'
import { groceryDemo } from '@/features/demo/kits/grocery'
import { currentContext } from '@/features/reports/currentContext'
import { exportFile } from '@/features/reports/workbook/exportFile'
import { getData } from '@/store/state/snapshot'
import { openTestBusiness, writesAnswered } from '@/store/testing/testBusiness'
import { useJournal } from '@/store/views/statements'
import { parseWorkbook } from './file/parseWorkbook'
import { FIRST_CHOICES, planFile } from './plannedFile'

/** What any save adds to a record, changed or not. */
const ADDED_BY_SAVING = /^(created|updated)(At|By|ByName)$|^costAnchor$/

/**
 * Lists the collections with their records in order, so a changed order fails as well. A missing
 * collection counts as an empty one, and the fields that any save touches are left out.
 */
function books() {
  const data = getData()
  const stated = (record: object) =>
    Object.fromEntries(Object.entries(record).filter(([field]) => !ADDED_BY_SAVING.test(field)))
  return BUSINESS_COLLECTIONS.map((name) => [name, (data[name] ?? []).map(stated)])
}

/**
 * Each kind is planned only after the one before it has been written, so its plan is made against
 * the books as they then stand.
 */
async function importAll(file: Uint8Array): Promise<void> {
  const sheets = await parseWorkbook(file, 'دفاتري.xlsx', { withLines: true })
  const mark = newImportMark('دفاتري.xlsx')
  for (const kind of ['customers', 'suppliers', 'products'] as const) {
    const sheet = likeliestSheet(kind, sheets)
    // Without this a sheet that wasn't found would be passed over, and the test could succeed with
    // nothing imported.
    if (!sheet) throw new Error(`No sheet of ${kind}`)
    const planned = await planFile(kind, sheet, autoMapping(kind, sheet.rows[0] ?? []), FIRST_CHOICES)
    // A line planned as new would double a record that is already in the books. The kind is
    // compared too, so that a failure tells which sheet it came from.
    expect([kind, planned.plan.added]).toEqual([kind, 0])
    if (planned.kind === 'products') await importProducts(planned.plan.rows, undefined, { mark })
    else if ('party' in planned) {
      await importParties(kind === 'customers' ? kind : 'suppliers', planned.plan.rows, undefined, { mark })
    }
  }
  // Waited for here so that the caller compares the books only afterwards.
  await writesAnswered()
}

// The added records try the matching: two customers share a phone, two share a name, and pairs of
// goods share the barcodes '628' and '0'. Others try the figures: a negative balance, a stock of
// -3, a cost of 1_333.333, and goods whose stock isn't tracked.
it('changes nothing when the exported books of a shop come back', async () => {
  const shop = groceryDemo(demoLedger())
  const phone = '0915550000'
  // These openings fall inside the closed period, which runs through 2020-12-31, so the import
  // meets balances that are dated before the books were closed.
  const opening = { kind: 'opening', date: '2020-01-01', note: 'من الدفتر القديم' } as const
  await openTestBusiness({
    ...shop,
    settings: { ...shop.settings, booksClosedThrough: '2020-12-31' },
    customers: [
      ...(shop.customers ?? []),
      aCustomer({ id: 'z-1', name: 'سالم محمد', phone, city: 'غات', note: 'يدفع آخر الشهر' }),
      aCustomer({ id: 'z-2', name: 'علي محمد', phone }),
      aCustomer({ id: 'z-3', name: 'منى' }),
      aCustomer({ id: 'z-4', name: 'منى' }),
    ],
    suppliers: [...(shop.suppliers ?? []), aSupplier({ id: 'z-s', name: 'مصنع الواحة' })],
    entries: [
      ...(shop.entries ?? []),
      aPartyEntry({ id: 'z-1', partyId: 'z-1', amount: 500_000, ...opening }),
      aPartyEntry({ id: 'z-2', partyId: 'z-2', amount: -5_000, ...opening }),
      aPartyEntry({ id: 'z-4', partyId: 'z-4', amount: 20_000, ...opening }),
      aPartyEntry({ id: 'z-s', party: 'supplier', partyId: 'z-s', amount: 70_000, ...opening }),
    ],
    invoices: [...(shop.invoices ?? []), anInvoice({ id: 'z-3', customerId: 'z-3', date: isoDay() })],
    catalog: [
      ...(shop.catalog ?? []),
      aProduct({ id: 'z-1', name: 'قميص صغير', barcode: '628', stock: 0 }),
      aProduct({ id: 'z-2', name: 'قميص كبير', barcode: '628', stock: -3 }),
      aProduct({ id: 'z-3', name: 'مسمار', barcode: '0', costPrice: 1_333.333, stock: 900 }),
      aProduct({ id: 'z-4', name: 'برغي', barcode: '0', stock: 7 }),
      aProduct({ id: 'z-5', name: 'توصيل', trackStock: false, stock: 0 }),
    ],
  })
  // Taken before the export, so that a change made by either the export or the import would show.
  const before = { books: books(), journal: useJournal.read() }
  const sheets = ['customers', 'suppliers', 'products']
  const made = await exportFile({ sheets }, currentContext(capabilitiesOf('owner')))
  if ('error' in made) throw new Error(made.error)

  await importAll(made.bytes)

  expect(books()).toEqual(before.books)
  expect(useJournal.read()).toEqual(before.journal)
})
